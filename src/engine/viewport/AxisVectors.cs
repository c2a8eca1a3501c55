using System.Numerics;

/// <summary>Vertices of the handles along the three axes.</summary>
public sealed class AxisVectors
{
    public readonly List<Vector3> x = [], y = [], z = [], all = [];

    public void Clear()
    {
        x.Clear();
        y.Clear();
        z.Clear();
        all.Clear();
    }
}

/// <summary>Vertices of the handles round the pivot.</summary>
public sealed class AxisCenterVectors
{
    public readonly List<Vector3> maxRing = [], minRing = [], circle = [], extRing = [];

    public void Clear()
    {
        maxRing.Clear();
        minRing.Clear();
        circle.Clear();
        extRing.Clear();
    }
}
