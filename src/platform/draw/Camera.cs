using System.Numerics;

namespace Tovix.Platform;

/// <summary>Draws the scene, or with <see cref="Interface"/> the sheets of its canvases, into a texture or the window.</summary>
public sealed class Camera : Component
{
    static readonly List<Camera> all = [];
    long version = Changes.Next();

    /// <summary>Upright, in degrees.</summary>
    [Template] public float FieldOfView { get; set => Changes.Set(ref field, value, ref version); } = 60;
    [Template] public float Near { get; set => Changes.Set(ref field, value, ref version); } = 0.3f;
    [Template] public float Far { get; set => Changes.Set(ref field, value, ref version); } = 1000;
    [Template] public bool Orthographic { get; set => Changes.Set(ref field, value, ref version); }
    /// <summary>Of an orthographic picture, in metres.</summary>
    [Template] public float HalfHeight { get; set => Changes.Set(ref field, value, ref version); } = 5;
    /// <summary>Bit n shows layer n.</summary>
    [Template] public uint Mask { get; set => Changes.Set(ref field, value, ref version); } = ~0u;
    /// <summary>Where nothing stands and there is no sky. One with alpha 0 stays clear and hides the sky.</summary>
    [Template] public Vector4 Background { get; set => Changes.Set(ref field, value, ref version); } = new(0, 0, 0, 1);
    /// <summary>Null: the window, under everything else.</summary>
    [Template] public RenderTexture? Target { get; set => Changes.Set(ref field, value, ref version); }
    /// <summary>Among the scene cameras; the older draws first when equal.</summary>
    [Template] public int Order { get; set { Changes.Set(ref field, value, ref version); all.Sort(ByOrder); } }
    /// <summary>Effects and the features that come after them.</summary>
    [Template] public bool Post { get; set => Changes.Set(ref field, value, ref version); }
    /// <summary>Off for view cubes and gizmo views: no features, no <see cref="Drawing.SceneDrawn"/>.</summary>
    [Template] public bool Hooks { get; set => Changes.Set(ref field, value, ref version); } = true;
    [Template] public bool Interface { get; set { Changes.Set(ref field, value, ref version); all.Sort(ByOrder); } }

    /// <summary>Those switched on, in the order in which they draw.</summary>
    internal static IReadOnlyList<Camera> All => all;

    /// <summary>The change number of the last thing about the camera itself that alters its picture.</summary>
    internal long Version => Math.Max(version, Transform.Version);

    /// <summary>For whatever moves by itself: the picture is drawn anew in this frame's drawing step, or in the next when it is called in a hook.</summary>
    public void Redraw()
    {
        Wanted = true;
        Changes.Next();
    }

    internal bool Wanted { get; set; }

    /// <summary>Of the picture. Also what the shape of the view comes from.</summary>
    public Vector2 SizePx => Target is { } target ? new(target.Width, target.Height) : Window.SizePx;

    public Matrix4x4 WorldToView
    {
        get
        {
            var worldToEye = Quaternion.Conjugate(Transform.Rotation);
            var matrix = Matrix4x4.CreateFromQuaternion(worldToEye);
            matrix.Translation = Vector3.Transform(-Transform.Position, worldToEye);
            return matrix;
        }
    }

    /// <summary>Depth from -1 to 1: the projections of System.Numerics give 0 to 1.</summary>
    public Matrix4x4 ViewToClip
    {
        get
        {
            var (size, near, far) = (SizePx, Near, Math.Max(Far, Near + 1e-3f));
            var aspect = Math.Max(size.X, 1) / Math.Max(size.Y, 1);
            var up = Orthographic ? 1 / Math.Max(HalfHeight, 1e-5f) : 1 / MathF.Tan(Math.Clamp(FieldOfView, 0.01f, 179) * Maths.Radians / 2);
            return Orthographic
                ? new(up / aspect, 0, 0, 0, 0, up, 0, 0, 0, 0, 2 / (far - near), 0, 0, 0, -(far + near) / (far - near), 1)
                : new(up / aspect, 0, 0, 0, 0, up, 0, 0, 0, 0, (far + near) / (far - near), 1, 0, 0, -2 * far * near / (far - near), 0);
        }
    }

    public Matrix4x4 WorldToClip => WorldToView * ViewToClip;

    /// <summary>Pixels from the lower left; z is the distance along the view axis in metres, negative behind.</summary>
    public Vector3 ToPixel(Vector3 world)
    {
        var clip = Vector4.Transform(world, WorldToClip);
        var z = Vector3.Transform(world, WorldToView).Z;
        var w = Math.Abs(clip.W) < 1e-7f ? 1e-7f : clip.W;
        var size = SizePx;
        return new((clip.X / w + 1) / 2 * size.X, (clip.Y / w + 1) / 2 * size.Y, z);
    }

    /// <summary>The point under a pixel at a distance along the view axis.</summary>
    public Vector3 ToWorld(Vector2 pixel, float z)
    {
        var (toClip, spot) = (ViewToClip, pixel / SizePx * 2 - Vector2.One);
        var reach = Orthographic ? 1 : z;
        var view = new Vector3(spot.X / toClip.M11 * reach, spot.Y / toClip.M22 * reach, z);
        return Transform.Position + Vector3.Transform(view, Transform.Rotation);
    }

    /// <summary>Begins where the picture begins, at the near plane.</summary>
    public Ray RayAt(Vector2 pixel)
    {
        var start = ToWorld(pixel, Near);
        return new(start, Vector3.Normalize(ToWorld(pixel, Near + 1) - start));
    }

    /// <summary>Left, right, bottom, top, near, far; normals point inward.</summary>
    public Plane[] Planes
    {
        get
        {
            var planes = new Plane[6];
            FillPlanes(WorldToClip, planes);
            return planes;
        }
    }

    internal static void FillPlanes(in Matrix4x4 m, Span<Plane> planes)
    {
        var w = new Vector4(m.M14, m.M24, m.M34, m.M44);
        Span<Vector4> axes = [new(m.M11, m.M21, m.M31, m.M41), new(m.M12, m.M22, m.M32, m.M42), new(m.M13, m.M23, m.M33, m.M43)];
        for (var i = 0; i < 6; i++)
            planes[i] = Plane.Normalize(new(i % 2 == 0 ? w + axes[i / 2] : w - axes[i / 2]));
    }

    protected override void TurnedOn()
    {
        all.Add(this);
        all.Sort(ByOrder);
        Redraw();
    }

    protected override void TurnedOff() => all.Remove(this);

    // Interface cameras last: they show this frame's pictures. Ids fall with age.
    static readonly Comparison<Camera> ByOrder = static (a, b) =>
        a.Interface != b.Interface ? a.Interface.CompareTo(b.Interface) :
        a.Order != b.Order ? a.Order.CompareTo(b.Order) : b.Id.CompareTo(a.Id);
}
