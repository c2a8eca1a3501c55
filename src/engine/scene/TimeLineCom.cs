using VuVOD;

namespace Tovix3;

/// <summary>The timeline.</summary>
public sealed class TimeLineCom : ComSingleton<TimeLineCom>;
