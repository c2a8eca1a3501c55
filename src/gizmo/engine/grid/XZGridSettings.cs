namespace Zarn;

public sealed class XZGridSettings : Settings
{
    public bool IsVisible { get; set => Set(ref field, value); } = true;
    public float CellSizeX { get; set => Set(ref field, value, least: 0.01f); } = 1;
    public float CellSizeZ { get; set => Set(ref field, value, least: 0.01f); } = 1;
    /// <summary>The grid's distance from the origin, along its normal.</summary>
    public float YOffset { get; set => Set(ref field, value); }
    /// <summary>Euler angles, in degrees.</summary>
    public Vector3 RotationAngles { get; set => Set(ref field, value); }
    public float UpDownStep { get; set => Set(ref field, value, least: 1e-4f); } = 1;
}
