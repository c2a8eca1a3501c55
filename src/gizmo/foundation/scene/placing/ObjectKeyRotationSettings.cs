namespace Zarn;

/// <summary>The degrees by which one key press turns an object.</summary>
public sealed class ObjectKeyRotationSettings : Settings
{
    public float XRotationStep { get; set => Set(ref field, value, least: 1e-4f); } = 90;
    public float YRotationStep { get; set => Set(ref field, value, least: 1e-4f); } = 90;
    public float ZRotationStep { get; set => Set(ref field, value, least: 1e-4f); } = 90;
}
