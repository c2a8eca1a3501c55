namespace Zarn;

public sealed class XZGridLookAndFeel : Settings
{
    public Vector4 LineColor { get; set => Set(ref field, value); } = ZarnSystemValues.GridLineColor;
    /// <summary>Whether the cells grow by powers of ten as the camera moves away.</summary>
    public bool UseCellFading { get; set => Set(ref field, value); } = true;
}
