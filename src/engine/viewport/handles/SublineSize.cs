namespace Tovix3;

/// <summary>How large the handles are: 1 is as long as a perspective view is far away, so that they look the same from everywhere.</summary>
public sealed class SublineSize
{
    public SublineSizeType sizeType { get; private set; } = SublineSizeType.Centre;
    public float sizeScale { get; private set; } = 1;

    /// <summary>Of the axes, and the radius of the rings.</summary>
    public float lineLength => 0.1f * sizeScale;
    /// <summary>Half of it, in fact.</summary>
    public float lineWidth => 0.0006f * sizeScale;
    public float triangleSize => 0.007f * sizeScale;
    public float boxSize => 0.01f * sizeScale;
    /// <summary>So far beside a handle one may press.</summary>
    public float minSelectedDistanceCheck => 0.008f * sizeScale;
    /// <summary>The ring in the middle. The axes begin at its edge.</summary>
    public float maxRingRadius => 0.02f * sizeScale;
    /// <summary>The dot in the middle.</summary>
    public float minRingRadius => 0.006f * sizeScale;
    /// <summary>The ball that turns freely.</summary>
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
