using System.Numerics;

namespace Tovix.Platform;

/// <summary>A ribbon through world points that always turns its flat side to the camera.</summary>
public sealed class LineRenderer : Renderer
{
    const int MeshesKept = 4;   // cameras and shadow maps draw the same line in turn

    sealed class Ribbon(Mesh mesh)
    {
        public readonly Mesh Mesh = mesh;
        public ViewPoint From;
        public long Version;
    }

    readonly List<Ribbon> ribbons = [];
    Vector3[] points = [];
    float startWidth = 0.01f, endWidth = 0.01f;
    Vector4 startColor = Vector4.One, endColor = Vector4.One;
    bool closed;

    [Template] public Vector3[] Points { get => points; set { points = value; Touch(); } }
    /// <summary>Metres.</summary>
    [Template] public float StartWidth { get => startWidth; set { if (startWidth != value) { startWidth = value; Touch(); } } }
    [Template] public float EndWidth { get => endWidth; set { if (endWidth != value) { endWidth = value; Touch(); } } }
    [Template] public Vector4 StartColor { get => startColor; set { if (startColor != value) { startColor = value; Touch(); } } }
    [Template] public Vector4 EndColor { get => endColor; set { if (endColor != value) { endColor = value; Touch(); } } }
    /// <summary>The last point joins the first.</summary>
    [Template] public bool Closed { get => closed; set { if (closed != value) { closed = value; Touch(); } } }

    public float Width { set => (StartWidth, EndWidth) = (value, value); }
    public Vector4 Color { set => (StartColor, EndColor) = (value, value); }

    public override Bounds WorldBounds
    {
        get
        {
            if (points.Length == 0) return Bounds.Empty;
            var (bounds, half) = (Bounds.Of(points), new Vector3(Math.Max(startWidth, endWidth) / 2));
            return new(bounds.Min - half, bounds.Max + half);
        }
    }

    /// <summary>The ribbon as that camera sees it, in the world.</summary>
    public Mesh Bake(Camera camera)
    {
        var mesh = new Mesh("line");
        Shape(mesh, ViewPoint.Of(camera));
        return mesh;
    }

    internal override void Collect(in ViewPoint from, List<DrawItem> to)
    {
        if (points.Length < 2) return;
        Collect(RibbonFor(from), Matrix4x4.Identity, level: 0, mirrored: false, to);
    }

    Mesh RibbonFor(in ViewPoint from)
    {
        var version = PlaceVersion;
        foreach (var known in ribbons)
            if (known.Version == version && known.From.Position == from.Position && known.From.Forward == from.Forward && known.From.Orthographic == from.Orthographic)
                return known.Mesh;
        Ribbon ribbon;
        if (ribbons.Count < MeshesKept) ribbon = new(new("line"));
        else (ribbon, _) = (ribbons[0], ribbons.Remove(ribbons[0]));
        ribbons.Add(ribbon);
        (ribbon.From, ribbon.Version) = (from, version);
        Shape(ribbon.Mesh, from);
        return ribbon.Mesh;
    }

    void Shape(Mesh mesh, in ViewPoint from)
    {
        var rings = points.Length + (closed ? 1 : 0);
        if (mesh.Positions.Length != rings * 2) Lay(mesh, rings);
        for (var i = 0; i < rings; i++)
        {
            var at = points[i % points.Length];
            var back = i > 0 ? points[i - 1] : closed ? points[^1] : at;
            var ahead = i + 1 < rings ? points[(i + 1) % points.Length] : closed ? points[1] : at;
            var toLine = from.Orthographic ? from.Forward : at - from.Position;
            var (arriving, leaving) = (Maths.Normal(at - back), Maths.Normal(ahead - at));
            var along = leaving == Vector3.Zero ? arriving : leaving;
            var middle = Vector3.Dot(arriving, leaving) < -0.99f ? along : arriving + leaving;
            var side = Maths.Normal(Vector3.Cross(toLine, middle));
            // Cut aslant, corners have to be wider for the ribbon to keep its width; sharp ones stop at twice of it.
            var slant = Math.Max(0.5f, Vector3.Cross(side, along).Length());
            var t = (float)i / (rings - 1);
            var half = side * float.Lerp(startWidth, endWidth, t) / 2 / slant;
            (mesh.Positions[i * 2], mesh.Positions[i * 2 + 1]) = (at - half, at + half);
            mesh.Normals[i * 2] = mesh.Normals[i * 2 + 1] = -Maths.Normal(toLine);
            mesh.Colors[i * 2] = mesh.Colors[i * 2 + 1] = Vector4.Lerp(startColor, endColor, t);
        }
        (mesh.Positions, mesh.Normals, mesh.Colors) = (mesh.Positions, mesh.Normals, mesh.Colors);
    }

    static void Lay(Mesh mesh, int rings)
    {
        (mesh.Positions, mesh.Normals) = (new Vector3[rings * 2], new Vector3[rings * 2]);
        (mesh.Colors, mesh.Uv) = (new Vector4[rings * 2], new Vector2[rings * 2]);
        var indices = new int[Math.Max(0, rings - 1) * 6];
        for (var i = 0; i < rings; i++)
        {
            (mesh.Uv[i * 2], mesh.Uv[i * 2 + 1]) = (new((float)i / (rings - 1), 0), new((float)i / (rings - 1), 1));
            if (i == 0) continue;
            var (a, at) = (i * 2 - 2, i * 6 - 6);
            (indices[at], indices[at + 1], indices[at + 2]) = (a, a + 1, a + 3);
            (indices[at + 3], indices[at + 4], indices[at + 5]) = (a, a + 3, a + 2);
        }
        mesh.Parts = [new(indices)];
    }
}
