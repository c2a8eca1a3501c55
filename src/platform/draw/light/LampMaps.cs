using System.Numerics;
using Silk.NET.OpenGL;

namespace Tovix.Platform;

/// <summary>
/// The shadow maps of all lights except the main one, as layers of an array texture. A spot light uses the left two thirds of its
/// layer; a point light fills it with six cube faces in three columns and two rows.
/// </summary>
sealed class LampMaps(int sunMapSize)
{
    const int Layers = 8;   // one camera uses up to four, and different cameras may need different ones

    struct Layer
    {
        public Light? Light;
        public int Casters;
        public long Version;
        public long LastUsedFrame;
        public Matrix4x4 ToMap;
        public float TexelMetres;
    }

    readonly int height = sunMapSize / 2;
    readonly int tile = sunMapSize / 4;
    readonly Layer[] layers = new Layer[Layers];
    uint framebuffer;

    public BufferTexture Texture =>
        field ??= new BufferTexture(tile * 3, height, SizedInternalFormat.DepthComponent24, "lamp shadows", Layers).AsShadowMap();

    public const float Near = 0.02f;
    /// <summary>Each cube face covers slightly more than 90 degrees, so that filtering at its edges has valid neighbours.</summary>
    public float Widening => 1 + 8f / tile;

    /// <summary>Returns the light's layer, rendering its shadow map first if it is out of date.</summary>
    public int Get(Light light, Casters casters, Vector3 cameraPosition, float distance, bool lowestLod, out Matrix4x4 toMap,
        out Vector4 parameters)
    {
        var version = Math.Max(casters.Version, light.Version);
        var index = FindLayer(light, casters) ?? LeastRecentlyUsed();
        ref var layer = ref layers[index];
        if (layer.Light != light || layer.Casters != casters.Identity || layer.Version < version)
        {
            Draw(ref layer, index, light, casters, cameraPosition, distance, lowestLod);
            layer.Light = light;
            layer.Casters = casters.Identity;
            layer.Version = version;
        }
        layer.LastUsedFrame = Loop.Frame;
        toMap = layer.ToMap;
        parameters = new(layer.TexelMetres, 1f / height, 1, 0);
        return index;
    }

    int? FindLayer(Light light, Casters casters)
    {
        for (var i = 0; i < Layers; i++)
            if (layers[i].Light == light && layers[i].Casters == casters.Identity) return i;
        return null;
    }

    int LeastRecentlyUsed()
    {
        var oldest = 0;
        for (var i = 1; i < Layers; i++)
            if (layers[i].LastUsedFrame < layers[oldest].LastUsedFrame) oldest = i;
        return oldest;
    }

    void Draw(ref Layer layer, int index, Light light, Casters casters, Vector3 cameraPosition, float distance, bool lowestLod)
    {
        Stages.Count("shadow map");
        using var group = Gpu.Group("shadow map");
        var gl = Gpu.Gl;
        if (framebuffer == 0) framebuffer = SunMaps.CreateDepthFramebuffer();
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, framebuffer);
        gl.FramebufferTextureLayer(FramebufferTarget.Framebuffer, FramebufferAttachment.DepthAttachment, Texture.Handle, 0, index);
        DepthDrawing.Begin();
        if (light.Kind == LightKind.Point) DrawCubeFaces(ref layer, light, casters, lowestLod);
        else DrawCone(ref layer, light, casters, cameraPosition, distance, lowestLod);
        DepthDrawing.End();
    }

    void DrawCone(ref Layer layer, Light light, Casters casters, Vector3 cameraPosition, float distance, bool lowestLod)
    {
        var inverseRotation = Quaternion.Conjugate(light.Transform.Rotation);
        var worldToLight = Matrix4x4.CreateFromQuaternion(inverseRotation);
        Matrix4x4 toClip;
        if (light.Kind == LightKind.Directional)
        {
            var square = ShadowSquare.Around(casters.Around(cameraPosition, distance, worldToLight));
            toClip = square.LightToClip;
            layer.TexelMetres = square.Side / height;
        }
        else
        {
            worldToLight.Translation = Vector3.Transform(-light.Transform.Position, inverseRotation);
            var tanHalfAngle = MathF.Tan(Math.Clamp(light.OuterAngle + 2, 1, 170) * Maths.Radians / 2);
            toClip = Perspective(tanHalfAngle, light.Range);
            layer.TexelMetres = 2 * tanHalfAngle / height;
        }
        Gpu.Gl.Viewport(0, 0, (uint)height, (uint)height);
        DepthDrawing.Draw(casters, worldToLight, toClip, light.Transform.Position, lowestLod);
        layer.ToMap = worldToLight * toClip * Matrix4x4.CreateScale(1 / 3f, 0.5f, 0.5f) * Matrix4x4.CreateTranslation(1 / 3f, 0.5f, 0.5f);
    }

    void DrawCubeFaces(ref Layer layer, Light light, Casters casters, bool lowestLod)
    {
        var position = light.Transform.Position;
        var toClip = Perspective(Widening, light.Range);
        layer.TexelMetres = 2 * Widening / tile;
        for (var face = 0; face < 6; face++)
        {
            // The axis order must match pointLight in light.glsl.
            var axis = face % 3;
            var (x, y, z) = (Axis(axis + 1), Axis(axis + 2), Axis(axis) * (face < 3 ? 1 : -1));
            var worldToFace = new Matrix4x4(x.X, y.X, z.X, 0, x.Y, y.Y, z.Y, 0, x.Z, y.Z, z.Z, 0,
                -Vector3.Dot(position, x), -Vector3.Dot(position, y), -Vector3.Dot(position, z), 1);
            Gpu.Gl.Viewport(axis * tile, face / 3 * tile, (uint)tile, (uint)tile);
            DepthDrawing.Draw(casters, worldToFace, toClip, position, lowestLod, light.Range);
        }
        static Vector3 Axis(int i) => (i % 3) switch { 0 => Vector3.UnitX, 1 => Vector3.UnitY, _ => Vector3.UnitZ };
    }

    /// <summary>A square perspective projection for the given tangent of half the field of view.</summary>
    static Matrix4x4 Perspective(float tanHalfAngle, float range)
    {
        var far = Math.Max(range, Near * 2);
        return new(
            1 / tanHalfAngle, 0, 0, 0,
            0, 1 / tanHalfAngle, 0, 0,
            0, 0, (far + Near) / (far - Near), 1,
            0, 0, -2 * far * Near / (far - Near), 0);
    }
}
