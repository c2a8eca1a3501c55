using System.Numerics;
using Silk.NET.OpenGL;

namespace Tovix.Platform;

/// <summary>Shadow maps of the main light: one for each mask and area that cameras ask for, kept until a caster changes.</summary>
sealed class SunMaps
{
    const int Most = 6;

    sealed class Map(int size)
    {
        public readonly int Size = size;
        public readonly BufferTexture Texture = new BufferTexture(size, size, SizedInternalFormat.DepthComponent24, "sun shadow").AsShadowMap();
        public uint Frame;
        public ShadowSquare Square;
        public Quaternion Turn;
        public int Casters;
        public long Version, Used;
    }

    readonly List<Map> maps = [];

    /// <summary>What shaders read when nothing throws a shadow: light everywhere.</summary>
    public Texture Lit => field ??= MakeLit();

    /// <summary>Around what stands near the camera.</summary>
    public (Texture Map, ShadowSquare Square, int Size) Near(Light sun, Casters casters, Vector3 eye, float distance, Quality quality)
    {
        var worldToLight = WorldTo(sun);
        return Get(sun, casters, ShadowSquare.Around(casters.Around(eye, distance, worldToLight)), worldToLight, quality);
    }

    /// <summary>Around houses and walls. They rarely move, so this one mostly stays.</summary>
    public (Texture Map, ShadowSquare Square, int Size) Far(Light sun, Casters wide, Quality quality)
    {
        var worldToLight = WorldTo(sun);
        return Get(sun, wide, ShadowSquare.Around(wide.Whole(worldToLight)), worldToLight, quality);
    }

    static Matrix4x4 WorldTo(Light sun) => Matrix4x4.CreateFromQuaternion(Quaternion.Conjugate(sun.Transform.Rotation));

    (Texture Map, ShadowSquare Square, int Size) Get(Light sun, Casters casters, ShadowSquare square, in Matrix4x4 worldToLight, Quality quality)
    {
        var turn = sun.Transform.Rotation;
        var map = maps.Find(m => m.Size >= quality.ShadowMap && m.Casters == casters.Identity && m.Version >= casters.Version && m.Square == square && m.Turn == turn);
        if (map == null)
        {
            map = Free(quality.ShadowMap);
            (map.Square, map.Turn, map.Casters, map.Version) = (square, turn, casters.Identity, casters.Version);
            Draw(map, casters, worldToLight, quality);
        }
        map.Used = Loop.Frame;
        return (map.Texture, square, map.Size);
    }

    static void Draw(Map map, Casters casters, in Matrix4x4 worldToLight, Quality quality)
    {
        Stages.Count("shadow map");
        Gpu.Gl.BindFramebuffer(FramebufferTarget.Framebuffer, map.Frame);
        Gpu.Gl.Viewport(0, 0, (uint)map.Size, (uint)map.Size);
        DepthDrawing.Begin();
        var middle = Vector3.Transform(new(map.Square.Min + new Vector2(map.Square.Side / 2), map.Square.Near), map.Turn);
        DepthDrawing.Draw(casters, worldToLight, map.Square.LightToClip, middle, light: quality.AllAbove > 0);
        DepthDrawing.End();
    }

    // One that no camera used in this frame; cameras take turns with the same few.
    Map Free(int size)
    {
        var map = maps.Find(m => m.Size == size && m.Used < Loop.Frame);
        if (map != null) return map;
        if (maps.Count == Most) Drop(maps.MinBy(m => m.Used)!);
        map = new(size) { Frame = DepthFrame() };
        Gpu.Gl.FramebufferTexture2D(FramebufferTarget.Framebuffer, FramebufferAttachment.DepthAttachment, TextureTarget.Texture2D, map.Texture.Handle, 0);
        maps.Add(map);
        return map;
    }

    void Drop(Map map)
    {
        maps.Remove(map);
        Gpu.Free(Gpu.Kind.Framebuffer, map.Frame);
        map.Texture.Dispose();
    }

    /// <summary>A frame buffer without colours, bound.</summary>
    public static uint DepthFrame()
    {
        var gl = Gpu.Gl;
        var frame = gl.GenFramebuffer();
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, frame);
        gl.DrawBuffer(DrawBufferMode.None);
        gl.ReadBuffer(ReadBufferMode.None);
        return frame;
    }

    static Texture MakeLit()
    {
        var texture = new BufferTexture(1, 1, SizedInternalFormat.DepthComponent24, "lit").AsShadowMap();
        var frame = DepthFrame();
        Gpu.Gl.FramebufferTexture2D(FramebufferTarget.Framebuffer, FramebufferAttachment.DepthAttachment, TextureTarget.Texture2D, texture.Handle, 0);
        DepthDrawing.Begin();
        DepthDrawing.End();
        Gpu.Free(Gpu.Kind.Framebuffer, frame);
        return texture;
    }
}
