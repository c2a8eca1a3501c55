using Tovix3;

namespace RuruzAdi;

/// <summary>The curves of one bone. A saved animation is a JSON array of these records.</summary>
public sealed class AnimationDataNode
{
    /// <summary>Stands for the figure as a whole, which moves through the scene.</summary>
    public const BonePath WholeFigure = (BonePath)(-1);

    /// <summary>None stands for the figure's model.</summary>
    public BonePath bonePath;
    /// <summary>With the hips, their height in the rest pose of the figure that was animated; 0 if it is unknown.</summary>
    public float hipsHeight;
    public Dictionary<string, List<TovixFrame>> curves = [];
}

/// <summary>A key. Its time is in seconds; the frame number is for information only.</summary>
public sealed class TovixFrame
{
    public float time;
    public float value;
    public int index;
}

/// <summary>A clip whose curves are addressed by path instead of by bone.</summary>
public sealed class TovixClip
{
    public List<TovixCurve> curves = [];
}

/// <summary>A curve with its relative path, property name and component type.</summary>
public sealed class TovixCurve
{
    public string rp = "";
    public string pn = "";
    public string ty = "";
    public List<TovixKeyFrame> keys = [];
}

/// <summary>A time and a value.</summary>
public sealed class TovixKeyFrame
{
    public float t;
    public float v;
}
