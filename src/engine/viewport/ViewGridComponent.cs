using Tovix.Platform;

namespace Tovix3;

/// <summary>The guides for composing over a view.</summary>
public sealed class ViewGridComponent : Component
{
    public int gridDrawType { get; private set; }

    /// <summary>Bit 1: the inner safe frame; bit 2: the outer one; bit 3: grid and rulers.</summary>
    public void SetShowState(int state) => gridDrawType = state;

    /// <summary>The view has another size.</summary>
    public void UpdateSize() { }
}
