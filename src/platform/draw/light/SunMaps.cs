using System.Numerics;
using Silk.NET.OpenGL;

namespace Tovix.Platform;

/// <summary>Caches the main light's shadow maps, one for each set of casters and area. A map is valid until a caster changes.</summary>
sealed class SunMaps
{
    const int MaxMaps = 6;

    public sealed class Map(int size)
    {
        public readonly int Size = size;
        public readonly BufferTexture Texture =
            new BufferTexture(size, size, SizedInternalFormat.DepthComponent24, "sun shadow").AsShadowMap();
        public uint Framebuffer;
        public ShadowSquare Square;
        /// <summary>The part of the square that holds shadows, in light space.</summary>
        public Rect Shadowed;
        public Quaternion Rotation;
        public int Casters;
        public long Version;
        public long LastUsedFrame;
    }

    readonly List<Map> maps = [];

    /// <summary>A shadow map without any shadow, bound when nothing casts one.</summary>
    public BufferTexture Unshadowed => field ??= CreateUnshadowed();

    /// <summary>Returns the map that covers the casters near the camera.</summary>
    public Map Near(Light sun, Casters casters, Vector3 cameraPosition, float distance, Quality quality)
    {
        var worldToLight = WorldTo(sun);
        return Get(sun, casters, ShadowSquare.Around(casters.Around(cameraPosition, distance, worldToLight)), worldToLight, quality);
    }

    /// <summary>Returns the map that covers large casters. They rarely move, so it is seldom rendered again.</summary>
    public Map Far(Light sun, Casters wide, Quality quality)
    {
        var worldToLight = WorldTo(sun);
        return Get(sun, wide, ShadowSquare.Around(wide.Whole(worldToLight)), worldToLight, quality);
    }

    static Matrix4x4 WorldTo(Light sun) => Matrix4x4.CreateFromQuaternion(Quaternion.Conjugate(sun.Transform.Rotation));

    Map Get(Light sun, Casters casters, ShadowSquare square, in Matrix4x4 worldToLight, Quality quality)
    {
        var rotation = sun.Transform.Rotation;
        var map = Find(casters, square, rotation, quality.ShadowMap);
        if (map == null)
        {
            map = Acquire(quality.ShadowMap);
            map.Square = square;
            map.Shadowed = square.PartWith(casters.Whole(worldToLight));
            map.Rotation = rotation;
            map.Casters = casters.Identity;
            map.Version = casters.Version;
            Draw(map, casters, worldToLight, quality);
        }
        map.LastUsedFrame = Loop.Frame;
        return map;
    }

    Map? Find(Casters casters, in ShadowSquare square, Quaternion rotation, int minSize)
    {
        foreach (var map in maps)
            if (map.Size >= minSize && map.Casters == casters.Identity && map.Version >= casters.Version && map.Square == square
                && map.Rotation == rotation) return map;
        return null;
    }

    static void Draw(Map map, Casters casters, in Matrix4x4 worldToLight, Quality quality)
    {
        Stages.Count("shadow map");
        using var group = Gpu.Group("shadow map");
        Gpu.Gl.BindFramebuffer(FramebufferTarget.Framebuffer, map.Framebuffer);
        Gpu.Gl.Viewport(0, 0, (uint)map.Size, (uint)map.Size);
        DepthDrawing.Begin();
        var center = Vector3.Transform(new(map.Square.Min + new Vector2(map.Square.Side / 2), map.Square.Near), map.Rotation);
        DepthDrawing.Draw(casters, worldToLight, map.Square.LightToClip, center, lowestLod: quality.AllAbove > 0);
        DepthDrawing.End();
    }

    // Reuses a map that no camera has used in this frame, or creates one.
    Map Acquire(int size)
    {
        foreach (var unused in maps)
            if (unused.Size == size && unused.LastUsedFrame < Loop.Frame) return unused;
        if (maps.Count == MaxMaps) Evict(maps.MinBy(static m => m.LastUsedFrame)!);
        var map = new Map(size) { Framebuffer = CreateDepthFramebuffer() };
        Gpu.Gl.FramebufferTexture2D(FramebufferTarget.Framebuffer, FramebufferAttachment.DepthAttachment, TextureTarget.Texture2D,
            map.Texture.Handle, 0);
        maps.Add(map);
        return map;
    }

    void Evict(Map map)
    {
        maps.Remove(map);
        Gpu.Free(Gpu.Kind.Framebuffer, map.Framebuffer);
        map.Texture.Dispose();
    }

    /// <summary>Creates and binds a depth-only framebuffer.</summary>
    public static uint CreateDepthFramebuffer()
    {
        var gl = Gpu.Gl;
        var frame = gl.GenFramebuffer();
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, frame);
        gl.DrawBuffer(DrawBufferMode.None);
        gl.ReadBuffer(ReadBufferMode.None);
        return frame;
    }

    static BufferTexture CreateUnshadowed()
    {
        var texture = new BufferTexture(1, 1, SizedInternalFormat.DepthComponent24, "lit").AsShadowMap();
        var frame = CreateDepthFramebuffer();
        Gpu.Gl.FramebufferTexture2D(FramebufferTarget.Framebuffer, FramebufferAttachment.DepthAttachment, TextureTarget.Texture2D,
            texture.Handle, 0);
        DepthDrawing.Begin();
        DepthDrawing.End();
        Gpu.Free(Gpu.Kind.Framebuffer, frame);
        return texture;
    }
}
