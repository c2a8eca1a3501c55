using VuVOD;

namespace Tovix3;

/// <summary>Locators.</summary>
public sealed class LocatorCom : ComSingleton<LocatorCom>;
