using VuVOD;

namespace Tovix3;

/// <summary>Touch gestures, who claims them, and how long nothing happened.</summary>
public sealed class InputCom : ComSingleton<InputCom>
{
    /// <summary>Something happened: the idle counter begins anew.</summary>
    public void SetTickCounting() { }
}
