using VuVOD;

namespace Tovix3;

/// <summary>The pictures that the cameras of the view draw into.</summary>
public sealed class ResCom : ComSingleton<ResCom>;
