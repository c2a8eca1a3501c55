using System.Numerics;
using Silk.NET.OpenGL;

namespace Tovix.Platform;

/// <summary>
/// Shadow maps of all lights but the main one, as layers of one texture. A spot light takes the left two thirds of its
/// layer; a point light fills it with six square views, three columns and two rows.
/// </summary>
sealed class LampMaps(int sunMapSize)
{
    const int Layers = 8;   // a camera shows four, and cameras may differ

    struct Layer
    {
        public Light? Light;
        public int Casters;
        public long Version, Used;
        public Matrix4x4 ToMap;
        public float TexelMetres;
    }

    readonly int height = sunMapSize / 2, tile = sunMapSize / 4;
    readonly Layer[] layers = new Layer[Layers];
    uint frame;

    public BufferTexture Texture => field ??= new BufferTexture(tile * 3, height, SizedInternalFormat.DepthComponent24, "lamp shadows", Layers).AsShadowMap();

    public const float Near = 0.02f;
    /// <summary>Each side of a point light sees a little more than its quarter, so that soft edges find their neighbours.</summary>
    public float Widening => 1 + 8f / tile;

    /// <summary>The layer, with its map up to date for these casters.</summary>
    public int Get(Light light, Casters casters, Vector3 eye, float distance, bool coarse, out Matrix4x4 toMap, out Vector4 look)
    {
        var version = Math.Max(casters.Version, light.Version);
        var index = Array.FindIndex(layers, l => l.Light == light && l.Casters == casters.Identity);
        if (index < 0) index = Oldest();
        ref var layer = ref layers[index];
        if (layer.Light != light || layer.Casters != casters.Identity || layer.Version < version)
        {
            Draw(ref layer, index, light, casters, eye, distance, coarse);
            (layer.Light, layer.Casters, layer.Version) = (light, casters.Identity, version);
        }
        layer.Used = Loop.Frame;
        toMap = layer.ToMap;
        look = new(layer.TexelMetres, 1f / height, 1, 0);
        return index;
    }

    int Oldest()
    {
        var oldest = 0;
        for (var i = 1; i < Layers; i++)
            if (layers[i].Used < layers[oldest].Used) oldest = i;
        return oldest;
    }

    void Draw(ref Layer layer, int index, Light light, Casters casters, Vector3 eye, float distance, bool coarse)
    {
        Stages.Count("shadow map");
        var gl = Gpu.Gl;
        if (frame == 0) frame = SunMaps.DepthFrame();
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, frame);
        gl.FramebufferTextureLayer(FramebufferTarget.Framebuffer, FramebufferAttachment.DepthAttachment, Texture.Handle, 0, index);
        DepthDrawing.Begin();
        if (light.Kind == LightKind.Point) DrawSides(ref layer, light, casters, coarse);
        else DrawCone(ref layer, light, casters, eye, distance, coarse);
        DepthDrawing.End();
    }

    void DrawCone(ref Layer layer, Light light, Casters casters, Vector3 eye, float distance, bool coarse)
    {
        var turn = Quaternion.Conjugate(light.Transform.Rotation);
        var worldToLight = Matrix4x4.CreateFromQuaternion(turn);
        Matrix4x4 toClip;
        if (light.Kind == LightKind.Directional)
        {
            var square = ShadowSquare.Around(casters.Around(eye, distance, worldToLight));
            (toClip, layer.TexelMetres) = (square.LightToClip, square.Side / height);
        }
        else
        {
            worldToLight.Translation = Vector3.Transform(-light.Transform.Position, turn);
            var reach = MathF.Tan(Math.Clamp(light.OuterAngle + 2, 1, 170) * Maths.Radians / 2);
            (toClip, layer.TexelMetres) = (Lens(reach, light.Range), 2 * reach / height);
        }
        Gpu.Gl.Viewport(0, 0, (uint)height, (uint)height);
        DepthDrawing.Draw(casters, worldToLight, toClip, light.Transform.Position, coarse);
        layer.ToMap = worldToLight * toClip * Matrix4x4.CreateScale(1 / 3f, 0.5f, 0.5f) * Matrix4x4.CreateTranslation(1 / 3f, 0.5f, 0.5f);
    }

    void DrawSides(ref Layer layer, Light light, Casters casters, bool coarse)
    {
        var (place, toClip) = (light.Transform.Position, Lens(Widening, light.Range));
        layer.TexelMetres = 2 * Widening / tile;
        for (var side = 0; side < 6; side++)
        {
            // The order of the axes is that of pointLight in light.glsl.
            var axis = side % 3;
            var (x, y, z) = (Axis(axis + 1), Axis(axis + 2), Axis(axis) * (side < 3 ? 1 : -1));
            var worldToSide = new Matrix4x4(x.X, y.X, z.X, 0, x.Y, y.Y, z.Y, 0, x.Z, y.Z, z.Z, 0,
                -Vector3.Dot(place, x), -Vector3.Dot(place, y), -Vector3.Dot(place, z), 1);
            Gpu.Gl.Viewport(axis * tile, side / 3 * tile, (uint)tile, (uint)tile);
            DepthDrawing.Draw(casters, worldToSide, toClip, place, coarse, light.Range);
        }
        static Vector3 Axis(int i) => (i % 3) switch { 0 => Vector3.UnitX, 1 => Vector3.UnitY, _ => Vector3.UnitZ };
    }

    /// <summary>A square view that reaches that far to the side at one metre.</summary>
    static Matrix4x4 Lens(float reach, float range)
    {
        var far = Math.Max(range, Near * 2);
        return new(1 / reach, 0, 0, 0, 0, 1 / reach, 0, 0, 0, 0, (far + Near) / (far - Near), 1, 0, 0, -2 * far * Near / (far - Near), 0);
    }
}
