using System.Numerics;

namespace Tovix.Platform;

/// <summary>Renders the scene, or its UI canvases if <see cref="Interface"/> is set, into a texture or the window.</summary>
public sealed class Camera : Component
{
    static readonly List<Camera> all = [];
    long version = Changes.Next();

    /// <summary>The vertical field of view, in degrees.</summary>
    [Template] public float FieldOfView { get; set => Changes.Set(ref field, value, ref version); } = 60;
    [Template] public float Near { get; set => Changes.Set(ref field, value, ref version); } = 0.3f;
    [Template] public float Far { get; set => Changes.Set(ref field, value, ref version); } = 1000;
    [Template] public bool Orthographic { get; set => Changes.Set(ref field, value, ref version); }
    /// <summary>Half the height of an orthographic view, in metres.</summary>
    [Template] public float HalfHeight { get; set => Changes.Set(ref field, value, ref version); } = 5;
    /// <summary>The culling mask: bit n makes layer n visible.</summary>
    [Template] public uint Mask { get; set => Changes.Set(ref field, value, ref version); } = ~0u;
    /// <summary>The clear colour. With alpha 0 the background stays transparent and the sky is not drawn.</summary>
    [Template] public Vector4 Background { get; set => Changes.Set(ref field, value, ref version); } = new(0, 0, 0, 1);
    /// <summary>The render target. If null, the camera renders to the window, below the UI.</summary>
    [Template] public RenderTexture? Target { get; set => Changes.Set(ref field, value, ref version); }
    /// <summary>The part of the window that a scene camera without a target covers, from 0 to 1 on both axes.</summary>
    [Template] public Rect Viewport { get; set => Changes.Set(ref field, value, ref version); } = new(0, 0, 1, 1);
    /// <summary>The render order among scene cameras. On a tie the older camera renders first.</summary>
    [Template]
    public int Order
    {
        get;
        set
        {
            Changes.Set(ref field, value, ref version);
            all.Sort(byOrder);
        }
    }

    /// <summary>Enables post-processing effects and the render features that run after them.</summary>
    [Template] public bool Post { get; set => Changes.Set(ref field, value, ref version); }
    /// <summary>Whether <see cref="DepthOfField"/> may blur the picture.</summary>
    [Template] public bool Blurs { get; set => Changes.Set(ref field, value, ref version); } = true;
    /// <summary>Enables render features and <see cref="Drawing.SceneDrawn"/>. Off for view cubes and gizmo views.</summary>
    [Template] public bool Hooks { get; set => Changes.Set(ref field, value, ref version); } = true;
    [Template]
    public bool Interface
    {
        get;
        set
        {
            Changes.Set(ref field, value, ref version);
            all.Sort(byOrder);
        }
    }

    /// <summary>Like <see cref="Drawing.SceneDrawn"/>, but for this camera only, and raised regardless of <see cref="Hooks"/>.</summary>
    public event Action<Camera>? Guides;

    internal bool HasOverlays => Hooks || Guides != null;

    /// <summary>The camera that is rendering now, or null.</summary>
    public static Camera? Current { get; internal set; }

    /// <summary>The enabled cameras, in render order.</summary>
    internal static List<Camera> All => all;

    /// <summary>The version of the last change to the camera's own settings or transform.</summary>
    internal long Version => Math.Max(version, Transform.Version);

    /// <summary>
    /// Forces a redraw, for content that animates without changing the scene. It happens in this frame, or in the next one if called
    /// from a render callback.
    /// </summary>
    public void Redraw()
    {
        RedrawRequested = true;
        Changes.Next();
    }

    internal bool RedrawRequested { get; set; }

    /// <summary>The latest change that a UI camera's <see cref="Target"/> shows.</summary>
    internal long RenderedUiVersion { get; set; }

    internal void RaiseGuides() => Guard.Raise(Guides, this);

    /// <summary>The pixels that the camera fills: its whole target, or its <see cref="Viewport"/> in the window.</summary>
    public Rect PixelRect => Target is { } target
        ? new(0, 0, target.Width, target.Height)
        : Rect.Between(Vector2.Round(Viewport.Min * Window.SizePx), Vector2.Round(Viewport.Max * Window.SizePx));

    /// <summary>The size of the image, which also determines the aspect ratio.</summary>
    public Vector2 SizePx => PixelRect.Size;

    public Matrix4x4 WorldToView
    {
        get
        {
            var inverseRotation = Quaternion.Conjugate(Transform.Rotation);
            var matrix = Matrix4x4.CreateFromQuaternion(inverseRotation);
            matrix.Translation = Vector3.Transform(-Transform.Position, inverseRotation);
            return matrix;
        }
    }

    /// <summary>The projection matrix. Built by hand because OpenGL needs depth from -1 to 1 and System.Numerics gives 0 to 1.</summary>
    public Matrix4x4 ViewToClip
    {
        get
        {
            var size = SizePx;
            var near = Near;
            var far = Math.Max(Far, Near + 1e-3f);
            var aspect = Math.Max(size.X, 1) / Math.Max(size.Y, 1);
            var scaleY = Orthographic
                ? 1 / Math.Max(HalfHeight, 1e-5f)
                : 1 / MathF.Tan(Math.Clamp(FieldOfView, 0.01f, 179) * Maths.Radians / 2);
            return Orthographic
                ? new(scaleY / aspect, 0, 0, 0, 0, scaleY, 0, 0, 0, 0, 2 / (far - near), 0, 0, 0, -(far + near) / (far - near), 1)
                : new(scaleY / aspect, 0, 0, 0, 0, scaleY, 0, 0, 0, 0, (far + near) / (far - near), 1, 0, 0,
                    -2 * far * near / (far - near), 0);
        }
    }

    public Matrix4x4 WorldToClip => WorldToView * ViewToClip;

    /// <summary>
    /// Returns the pixel from the lower left at which a point is seen, through the lens if effects bend the picture. Z is the depth along
    /// the view axis in metres, negative behind the camera.
    /// </summary>
    public Vector3 ToPixel(Vector3 world)
    {
        var clip = Vector4.Transform(world, WorldToClip);
        var z = Vector3.Transform(world, WorldToView).Z;
        var w = Math.Abs(clip.W) < 1e-7f ? 1e-7f : clip.W;
        var (corner, size) = PixelRect;
        var place = (new Vector2(clip.X, clip.Y) / w + Vector2.One) / 2;
        if (Post && Lens.Bends) place = Lens.ToSeen(place, size);
        return new(corner + place * size, z);
    }

    /// <summary>Returns the world position under a pixel at the given depth along the view axis.</summary>
    public Vector3 ToWorld(Vector2 pixel, float z)
    {
        var toClip = ViewToClip;
        var (corner, size) = PixelRect;
        var place = (pixel - corner) / size;
        if (Post && Lens.Bends) place = Lens.ToDrawn(place, size);
        var ndc = place * 2 - Vector2.One;
        var depthScale = Orthographic ? 1 : z;
        var view = new Vector3(ndc.X / toClip.M11 * depthScale, ndc.Y / toClip.M22 * depthScale, z);
        return Transform.Position + Vector3.Transform(view, Transform.Rotation);
    }

    /// <summary>Returns the ray through a pixel, starting at the near plane.</summary>
    public Ray RayAt(Vector2 pixel)
    {
        var start = ToWorld(pixel, Near);
        return new(start, Vector3.Normalize(ToWorld(pixel, Near + 1) - start));
    }

    /// <summary>The frustum planes: left, right, bottom, top, near, far. Normals point inward.</summary>
    public Plane[] Planes
    {
        get
        {
            var planes = new Plane[6];
            FillPlanes(WorldToClip, planes);
            return planes;
        }
    }

    /// <summary>Computes <see cref="Planes"/> from a world-to-clip matrix, without allocating.</summary>
    public static void FillPlanes(in Matrix4x4 m, Span<Plane> planes)
    {
        var w = new Vector4(m.M14, m.M24, m.M34, m.M44);
        Span<Vector4> axes = [new(m.M11, m.M21, m.M31, m.M41), new(m.M12, m.M22, m.M32, m.M42), new(m.M13, m.M23, m.M33, m.M43)];
        for (var i = 0; i < 6; i++)
            planes[i] = Plane.Normalize(new(i % 2 == 0 ? w + axes[i / 2] : w - axes[i / 2]));
    }

    protected override void TurnedOn()
    {
        all.Add(this);
        all.Sort(byOrder);
        Redraw();
    }

    protected override void TurnedOff() => all.Remove(this);

    // UI cameras come last because they show this frame's scene images. Older cameras have higher ids.
    static readonly Comparison<Camera> byOrder = static (a, b) =>
        a.Interface != b.Interface ? a.Interface.CompareTo(b.Interface) :
        a.Order != b.Order ? a.Order.CompareTo(b.Order) : b.Id.CompareTo(a.Id);
}
