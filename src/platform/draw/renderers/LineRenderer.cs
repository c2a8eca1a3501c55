/*
 * Turns a list of world-space points into a flat strip of triangles, with two vertices per
 * section, that is rebuilt for each view it is seen from. The setters advance the geometry
 * version, which makes the cached ribbons outdated. When a view collects draw items, it gets a
 * cached ribbon that matches its version and view, or one whose vertices are computed anew. Baking
 * runs the same computation on a mesh of its own.
 */
using System.Numerics;

namespace Tovix.Platform;

/// <summary>Draws a polyline in world space as a ribbon that faces the camera.</summary>
public sealed class LineRenderer : Renderer
{
    const int MaxCachedRibbons = 4;   // cameras and shadow maps each need their own ribbon

    sealed class Ribbon(Mesh mesh)
    {
        public readonly Mesh Mesh = mesh;
        public ViewPoint From;
        public long Version;
    }

    /// <summary>
    /// Oldest first. A hit doesn't move its entry, so the ribbon that was filled longest ago is
    /// replaced first.
    /// </summary>
    readonly List<Ribbon> ribbons = [];
    Vector3[] points = [];
    float startWidth = 0.01f;
    float endWidth = 0.01f;
    Vector4 startColor = Vector4.One;
    Vector4 endColor = Vector4.One;
    bool closed;

    [Template]
    public Vector3[] Points
    {
        get => points;
        set
        {
            // The array is kept, not copied. Writing to an element doesn't advance the version, so
            // cached ribbons stay as they are until the property is assigned again; the same array
            // will do.
            points = value;
            Touch();
        }
    }

    /// <summary>In metres.</summary>
    [Template] public float StartWidth { get => startWidth; set => SetField(ref startWidth, value); }
    [Template] public float EndWidth { get => endWidth; set => SetField(ref endWidth, value); }
    [Template] public Vector4 StartColor { get => startColor; set => SetField(ref startColor, value); }
    [Template] public Vector4 EndColor { get => endColor; set => SetField(ref endColor, value); }
    /// <summary>Connects the last point to the first.</summary>
    [Template] public bool Closed { get => closed; set => SetField(ref closed, value); }

    public float Width
    {
        set
        {
            StartWidth = value;
            EndWidth = value;
        }
    }

    public Vector4 Color
    {
        set
        {
            StartColor = value;
            EndColor = value;
        }
    }

    public override Bounds WorldBounds
    {
        get
        {
            if (points.Length == 0) return Bounds.Empty;
            return Bounds.Of(points).Grown(new(Math.Max(startWidth, endWidth) / 2));
        }
    }

    /// <summary>Returns the world-space ribbon as it appears to the camera.</summary>
    public Mesh Bake(Camera camera)
    {
        var mesh = new Mesh("line");
        UpdateVertices(mesh, ViewPoint.Of(camera));
        return mesh;
    }

    internal override void Collect(in ViewPoint from, List<DrawItem> to)
    {
        // One point has no direction, and UpdateVertices would divide by sections - 1 = 0 for an
        // open line or read a missing points[1] for a closed one.
        if (points.Length < 2) return;
        Collect(RibbonFor(from), Matrix4x4.Identity, level: 0, mirrored: false, to);
    }

    Mesh RibbonFor(in ViewPoint from)
    {
        // Leaves out materials, so a new material keeps the ribbons.
        var version = GeometryVersion;
        foreach (var cached in ribbons)
            if (cached.Version == version && cached.From.Position == from.Position && cached.From.Forward == from.Forward
                && cached.From.Orthographic == from.Orthographic)
                return cached.Mesh;
        Ribbon ribbon;
        if (ribbons.Count < MaxCachedRibbons) ribbon = new(new("line"));
        else
        {
            // The oldest mesh is rewritten in place, which saves new arrays if the number of
            // sections is the same.
            ribbon = ribbons[0];
            ribbons.RemoveAt(0);
        }
        ribbons.Add(ribbon);
        ribbon.From = from;
        ribbon.Version = version;
        UpdateVertices(ribbon.Mesh, from);
        return ribbon.Mesh;
    }

    void UpdateVertices(Mesh mesh, in ViewPoint from)
    {
        // A closed line repeats its first point: 4 points give 5 sections, 10 vertices and 4
        // quads.
        var sections = points.Length + (closed ? 1 : 0);
        if (mesh.Positions.Length != sections * 2) Allocate(mesh, sections);
        for (var i = 0; i < sections; i++)
        {
            var at = points[i % points.Length];
            var previous = i > 0 ? points[i - 1] : closed ? points[^1] : at;
            // The last section of a closed line continues to points[1], as the first does, so both
            // get the same corner and the seam meets.
            var next = i + 1 < sections ? points[(i + 1) % points.Length] : closed ? points[1] : at;
            var toLine = from.Orthographic ? from.Forward : at - from.Position;
            var arriving = Maths.Normal(at - previous);
            var leaving = Maths.Normal(next - at);
            var along = leaving == Vector3.Zero ? arriving : leaving;
            // At a near reversal the two directions almost cancel out, and their sum would point
            // anywhere.
            var bisector = Vector3.Dot(arriving, leaving) < -0.99f ? along : arriving + leaving;
            var side = Maths.Normal(Vector3.Cross(toLine, bisector));
            // Mitred corners are widened to keep the ribbon's width, by a factor of at most 2.
            var miterScale = Math.Max(0.5f, Vector3.Cross(side, along).Length());
            // Width and colour advance by section, not by distance: with 5 sections, the second
            // has t = 0.25 however far away it is.
            var t = (float)i / (sections - 1);
            var half = side * float.Lerp(startWidth, endWidth, t) / 2 / miterScale;
            mesh.Positions[i * 2] = at - half;
            mesh.Positions[i * 2 + 1] = at + half;
            mesh.Normals[i * 2] = mesh.Normals[i * 2 + 1] = -Maths.Normal(toLine);
            mesh.Colors[i * 2] = mesh.Colors[i * 2 + 1] = Vector4.Lerp(startColor, endColor, t);
        }
        mesh.MarkGeometryChanged();
        mesh.MarkColorsChanged();
    }

    static void Allocate(Mesh mesh, int sections)
    {
        mesh.Positions = new Vector3[sections * 2];
        mesh.Normals = new Vector3[sections * 2];
        mesh.Colors = new Vector4[sections * 2];
        mesh.Uv = new Vector2[sections * 2];
        var indices = new int[Math.Max(0, sections - 1) * 6];
        for (var i = 0; i < sections; i++)
        {
            mesh.Uv[i * 2] = new((float)i / (sections - 1), 0);
            mesh.Uv[i * 2 + 1] = new((float)i / (sections - 1), 1);
            if (i == 0) continue;
            // The first vertex of the previous section. For i = 1 the quad consists of the
            // triangles 0, 1, 3 and 0, 3, 2.
            var a = i * 2 - 2;
            var at = i * 6 - 6;
            indices[at] = a;
            indices[at + 1] = a + 1;
            indices[at + 2] = a + 3;
            indices[at + 3] = a;
            indices[at + 4] = a + 3;
            indices[at + 5] = a + 2;
        }
        mesh.Parts = [new(indices)];
    }
}
