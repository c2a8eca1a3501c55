using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>
/// Replaces the image of its camera, which needs a render target, with a wide-angle projection of what its grabbers see. The grabbers
/// are ordinary cameras that render just before it, so nothing is redrawn while the scene is at rest.
/// </summary>
public sealed class PanoramaProjecter : Component, ISettle
{
    public sealed record Options
    {
        /// <summary>Shown where the projection has no image. Without it, that area is black.</summary>
        public Texture? background { get; init; }
        public bool keepRatio { get; init; } = true;
        /// <summary>The offset and the scale of the visible part of the projection.</summary>
        public Rect rect { get; init; } = new(0, 0, 1, 1);
        public AntiAliasValue antiAliasing { get; init; } = AntiAliasValue.Off;
        public Filter filtering { get; init; } = Filter.Smooth;
        /// <summary>If false, the grabbers get the settings only when the projecter is enabled.</summary>
        public bool alwaysUpdateCameras { get; init; } = true;
        /// <summary>Uses one grabber with six world-aligned faces instead of the others.</summary>
        public bool cubemapRendering { get; init; }
        /// <summary>Renders half of the faces in each frame.</summary>
        public bool halfRendering { get; init; }
        public GrabberBehaviour horizontalCamera { get; init; }
        public GrabberBehaviour verticalCamera { get; init; }
        public GrabberBehaviour forwardCamera { get; init; }
        public GrabberBehaviour backCamera { get; init; }

        public GrabberBehaviour GetBehaviour(CubeFace face) => face switch
        {
            CubeFace.PositiveX or CubeFace.NegativeX => horizontalCamera,
            CubeFace.PositiveY or CubeFace.NegativeY => verticalCamera,
            CubeFace.PositiveZ => forwardCamera,
            CubeFace.NegativeZ => backCamera,
            _ => GrabberBehaviour.Discarded,
        };

        public int GetResolution(CubeFace face, int resolution) => GetBehaviour(face) switch
        {
            GrabberBehaviour.HalfRes => resolution >> 1,
            GrabberBehaviour.DoubleRes => resolution * 2,
            _ => resolution,
        };

        /// <summary>Whether the grabber of that face is part of the image.</summary>
        public bool IsUsed(CubeFace face) => cubemapRendering ? face == CubeFace.None : GetBehaviour(face) != GrabberBehaviour.Discarded;

        /// <summary>Whether it is a face's turn to render. A cube map alternates between its positive and negative faces.</summary>
        public bool IsDue(CubeFace face, long frame) =>
            !halfRendering || (cubemapRendering ? (int)face % 2 == 0 : (int)face < 3) == (frame % 2 == 0);
    }

    uint savedMask;
    bool areGrabbersStale;

    public ProjecterMode projection { get; set => SetAndRedraw(ref field, value); }
    /// <summary>The side of a face's image, in pixels.</summary>
    public int resolution { get; set => SetAndRedraw(ref field, value); } = 512;
    /// <summary>The angle that the height of the image covers, in degrees.</summary>
    public float fieldOfView { get; set => SetAndRedraw(ref field, value); } = 180;
    public Options options { get; set => SetAndRedraw(ref field, value); } = new();

    /// <summary>Set this to have the next image copied to <see cref="screenshotTexture"/>.</summary>
    public bool screenshot { get; set => SetAndRedraw(ref field, value); }
    public Texture? screenshotTexture { get; private set; }

    public Camera camera => field ??= Get<Camera>() ?? throw new InvalidOperationException($"{Object} has no camera");
    /// <summary>Those below this object, also hidden ones.</summary>
    public List<PanoramaGrabber> grabbers { get; private set; } = [];

    public void SetupCubic() => Setup(ProjecterShape.Cube);
    public void SetupTetrahedric() => Setup(ProjecterShape.Tethahedron);

    void Setup(ProjecterShape shape)
    {
        PanoramaSetup.Clear(this);
        PanoramaSetup.Setup(this, shape);
        areGrabbersStale = true;
    }

    public float GetAspect() => camera.SizePx.X / Math.Max(camera.SizePx.Y, 1);

    void SetAndRedraw<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value)) return;
        field = value;
        if (IsOn) camera.Redraw();
    }

    protected override void TurnedOn()
    {
        Drawing.BeginCamera += HideScene;
        Drawing.EndCamera += Project;
        areGrabbersStale = true;
    }

    protected override void TurnedOff()
    {
        Drawing.BeginCamera -= HideScene;
        Drawing.EndCamera -= Project;
        foreach (var grabber in grabbers)
            if (grabber.Alive()) grabber.Enabled = false;
        if (Get<Camera>() is { } own) own.Redraw();
    }

    protected override void Destroyed() => PanoramaSetup.Clear(this);

    void ISettle.Settle(in Tick frame)
    {
        var found = Object.AllBelow<PanoramaGrabber>(hidden: true);
        areGrabbersStale |= !grabbers.SequenceEqual(found);
        grabbers = found;
        foreach (var grabber in grabbers)
        {
            if (areGrabbersStale || options.alwaysUpdateCameras) grabber.HookAndCopy(this);
            grabber.Enabled = options.IsUsed(grabber.direction);
            if (grabber.Enabled) grabber.Schedule(options, frame.Number);
        }
        if (areGrabbersStale || options.halfRendering) camera.Redraw();
        areGrabbersStale = false;
    }

    // Whatever the camera drew itself would be covered.
    void HideScene(Camera rendering)
    {
        if (rendering != camera) return;
        savedMask = camera.Mask;
        camera.Mask = 0;
    }

    void Project(Camera rendered)
    {
        if (rendered != camera) return;
        camera.Mask = savedMask;
        if (camera.Target is not { Released: false } output) return;
        if (options.background is { } background) Drawing.Blit(background, output);
        else output.Clear(Vector4.UnitW);
        // Backwards, so that the first grabbers lie on top where faces overlap.
        for (var i = grabbers.Count - 1; i >= 0; i--)
            if (grabbers[i].IsOn) grabbers[i].Draw(output);
        if (!screenshot) return;
        screenshotTexture = new(output.Read(), name: "panorama") { Wrap = Wrap.Clamp };
        screenshot = false;
    }
}
