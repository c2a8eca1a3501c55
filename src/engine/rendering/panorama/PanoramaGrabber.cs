using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>
/// Renders one face of a panorama, or all six of a cube map, and draws its share of the projection. It holds its textures only while
/// it is enabled.
/// </summary>
public sealed class PanoramaGrabber : Component
{
    readonly Material material = new(shader: (Shader?)null, "PanoramaProjecter Blitter");
    Camera[] cameras = [];

    public CubeFace direction { get; set; } = CubeFace.PositiveZ;
    /// <summary>The factor by which the image's edge is stretched to close gaps between the faces.</summary>
    public float overscan { get; set; } = 1.0001f;

    public int resolution { get; private set; } = 512;
    public AntiAliasValue antiAlias { get; private set; } = AntiAliasValue.Off;
    public Filter filtering { get; private set; }
    public ProjecterMode projection { get; private set; }
    public float fieldOfView { get; private set; } = 180;
    public Rect rect { get; private set; } = new(0, 0, 1, 1);
    public float aspect { get; private set; } = 1;

    bool IsCubemap => direction == CubeFace.None;

    /// <summary>A cube map's cameras are its children, in the order of their faces.</summary>
    protected override void Created() => cameras = [.. Object.AllBelow<Camera>(hidden: true)];

    protected override void TurnedOff()
    {
        foreach (var camera in cameras)
        {
            camera.Enabled = false;
            camera.Target?.Release();
            camera.Target = null;
        }
    }

    /// <summary>Takes over the settings of the projecter and its camera.</summary>
    public void HookAndCopy(PanoramaProjecter controller)
    {
        var options = controller.options;
        if (material.Shader == null || projection != controller.projection)
            material.Shader = PanoramaUtility.GetShader(controller.projection, IsCubemap);
        projection = controller.projection;
        fieldOfView = controller.fieldOfView;
        resolution = Math.Clamp(options.GetResolution(direction, controller.resolution), 1, RenderTexture.MaxSize);
        aspect = options.keepRatio ? controller.GetAspect() : 1;
        antiAlias = options.antiAliasing;
        filtering = options.filtering;
        rect = options.rect;
        foreach (var camera in cameras)
        {
            camera.Mask = controller.camera.Mask;
            camera.Near = controller.camera.Near;
            camera.Far = controller.camera.Far;
            camera.Background = controller.camera.Background;
            if (camera.Order != controller.camera.Order - 1) camera.Order = controller.camera.Order - 1;
        }
    }

    /// <summary>Prepares the textures, and enables the cameras that are to render in this frame.</summary>
    public void Schedule(PanoramaProjecter.Options options, long frame)
    {
        for (var i = 0; i < cameras.Length; i++)
        {
            var camera = cameras[i];
            var face = IsCubemap ? (CubeFace)i : direction;
            var isNew = camera.Target?.Width != resolution;
            if (isNew)
            {
                camera.Target?.Release();
                camera.Target = RenderTexture.Take(resolution, resolution, Format.Byte, "PanoramaProjecter Screen Grabber");
            }
            camera.Target!.Filter = filtering;
            if (IsCubemap) PanoramaSetup.AlignWithWorld(camera.Transform, face);
            camera.Enabled = isNew || options.IsDue(face, frame);
        }
    }

    /// <summary>Draws the pixels that this grabber sees, and leaves the others as they are.</summary>
    public void Draw(RenderTexture output)
    {
        if (cameras[0].Target is not { } image) return;
        var toFace = IsCubemap ? Quaternion.Conjugate(Transform.Rotation) : Transform.LocalRotation;
        material.Set("_FaceMatrix", Matrix4x4.CreateFromQuaternion(toFace));
        material.Set("_FovRad", fieldOfView * Maths.Radians / 4);
        material.Set("_FovExpansion", MathF.Tan(cameras[0].FieldOfView * Maths.Radians / 2));
        material.Set("_Rect", new Vector4(rect.Size.X * aspect, rect.Size.Y, rect.Min.X, rect.Min.Y));
        material.Set("_Overscan", overscan);
        material.Set("_Samples", (float)antiAlias);
        if (IsCubemap)
            for (var i = 0; i < cameras.Length; i++) material.Set(PanoramaUtility.FaceTextures[i], cameras[i].Target);
        Drawing.Blit(image, output, material);
    }
}
