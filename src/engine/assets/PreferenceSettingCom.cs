using VuVOD;

namespace Tovix3;

/// <summary>How new objects are placed.</summary>
public sealed class PreferenceSettingCom : ComSingleton<PreferenceSettingCom>;
