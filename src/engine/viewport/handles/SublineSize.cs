namespace Tovix3;

/// <summary>The gizmo's dimensions, as fractions of its distance from a new camera. Its size on screen is constant.</summary>
public sealed class SublineSize
{
    public SublineSizeType sizeType { get; private set; } = SublineSizeType.Centre;
    public float sizeScale { get; private set; } = 1;

    /// <summary>The length of the axes and the radius of the rotation rings.</summary>
    public float lineLength => 0.1f * sizeScale;
    /// <summary>Half the width of a line.</summary>
    public float lineWidth => 0.0006f * sizeScale;
    public float triangleSize => 0.007f * sizeScale;
    public float boxSize => 0.01f * sizeScale;
    /// <summary>The picking tolerance around a handle.</summary>
    public float minSelectedDistanceCheck => 0.008f * sizeScale;
    /// <summary>The radius of the centre ring. The axes start at its edge.</summary>
    public float maxRingRadius => 0.02f * sizeScale;
    /// <summary>The radius of the centre dot.</summary>
    public float minRingRadius => 0.006f * sizeScale;
    /// <summary>The radius of the trackball.</summary>
    public float extRingRadius => 0.07f * sizeScale;

    public void SetScale(SublineSizeType type)
    {
        sizeType = type;
        sizeScale = type switch
        {
            SublineSizeType.Null or SublineSizeType.Centre => 1,
            SublineSizeType.Big => 1.5f,
            SublineSizeType.Little => 0.5f,
            _ => sizeScale,
        };
    }
}
