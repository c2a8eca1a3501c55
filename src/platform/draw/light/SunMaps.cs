using System.Numerics;
using Silk.NET.OpenGL;

namespace Tovix.Platform;

/// <summary>
/// Caches the main light's shadow maps, one for each set of casters and area. A map is valid until a caster changes. While something moves,
/// the casters at rest have a map of their own, and each frame adds the others to a copy of it.
/// </summary>
sealed class SunMaps
{
    const int MaxMaps = 6;
    // A map is about as deep as wide, so its depths are still finer than its texels.
    const SizedInternalFormat DepthFormat = SizedInternalFormat.DepthComponent16;

    public sealed class Map(int size)
    {
        public readonly int Size = size;
        public readonly BufferTexture Texture = new BufferTexture(size, size, DepthFormat, "sun shadow").AsShadowMap();
        public uint Framebuffer;
        public ShadowSquare Square;
        /// <summary>The part of the square that holds shadows, in light space.</summary>
        public Rect Shadowed;
        public Quaternion Rotation;
        public int Casters;
        public long Version;
        public long LastUsedFrame;
        /// <summary>Changes with the contents.</summary>
        public long Drawn;
        /// <summary>The map and version of which this is a copy, and the part where they differ, in light space.</summary>
        public (Map? Map, long Drawn) Original;
        public Rect Difference;
    }

    readonly List<Map> maps = [];   // the most recently used one last
    readonly Casters resting = new();
    readonly Casters moving = new();
    long drawings;
    long frame;
    long drawnVersion;     // the newest change that this frame's maps show
    long previousVersion;  // the same of the frame before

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
        // A larger map is as good, but cannot be copied into one of this size.
        var maxSize = casters == resting ? quality.ShadowMap : int.MaxValue;
        var map = Find(casters, square, rotation, quality.ShadowMap, maxSize);
        if (map == null)
        {
            var restingMap = quality.Draft && casters != resting ? DrawResting(sun, casters, square, worldToLight, quality) : null;
            map = Acquire(quality.ShadowMap);
            map.Drawn = ++drawings;
            map.Square = square;
            map.Shadowed = square.PartWith(casters.Whole(worldToLight));
            map.Rotation = rotation;
            map.Casters = casters.Identity;
            map.Version = casters.Version;
            if (restingMap != null)
            {
                Copy(restingMap, map);
                map.Difference = square.PartWith(moving.Whole(worldToLight));
            }
            else map.Original = default;
            Draw(map, restingMap == null ? casters : moving, worldToLight, quality, clear: restingMap == null);
        }
        map.LastUsedFrame = Loop.Frame;
        maps.Remove(map);
        maps.Add(map);
        return map;
    }

    /// <summary>Returns a map without those casters that have moved since the last frame, or null if it is not worth it.</summary>
    Map? DrawResting(Light sun, Casters casters, ShadowSquare square, in Matrix4x4 worldToLight, Quality quality)
    {
        if (frame != Loop.Frame)
        {
            frame = Loop.Frame;
            previousVersion = drawnVersion;
            drawnVersion = Changes.Latest;
        }
        moving.GatherChanged(casters, previousVersion, changed: true);
        if (moving.Items.Count == 0 || moving.Items.Count > casters.Items.Count / 2) return null;
        resting.GatherChanged(casters, previousVersion, changed: false);
        return Get(sun, resting, square, worldToLight, quality);
    }

    /// <summary>Copies a map, or only the part where an earlier copy differs.</summary>
    static void Copy(Map from, Map to)
    {
        var part = to.Original == (from, from.Drawn) ? to.Difference : new(from.Square.Min, new(from.Square.Side));
        to.Original = (from, from.Drawn);
        var texelsPerMetre = from.Size / from.Square.Side;
        // Objects that are restored come from so far away that the part need not lie inside the map.
        var min = Vector2.Clamp((part.Min - from.Square.Min) * texelsPerMetre, Vector2.Zero, new(from.Size));
        var max = Vector2.Clamp((part.Max - from.Square.Min) * texelsPerMetre, Vector2.Zero, new(from.Size));
        var (x, y) = ((int)min.X, (int)min.Y);
        var (width, height) = (Math.Min((int)max.X + 1, from.Size) - x, Math.Min((int)max.Y + 1, from.Size) - y);
        if (width <= 0 || height <= 0) return;
        Gpu.Gl.CopyImageSubData(from.Texture.Handle, CopyImageSubDataTarget.Texture2D, 0, x, y, 0,
            to.Texture.Handle, CopyImageSubDataTarget.Texture2D, 0, x, y, 0, (uint)width, (uint)height, 1);
    }

    // The most recently used one comes first. Maps of two sizes may fit, and taking turns would make the edges of shadows flicker.
    Map? Find(Casters casters, in ShadowSquare square, Quaternion rotation, int minSize, int maxSize)
    {
        for (var i = maps.Count - 1; i >= 0; i--)
        {
            var map = maps[i];
            if (map.Size >= minSize && map.Size <= maxSize && map.Casters == casters.Identity && map.Version >= casters.Version
                && map.Square == square && map.Rotation == rotation) return map;
        }
        return null;
    }

    static void Draw(Map map, Casters casters, in Matrix4x4 worldToLight, Quality quality, bool clear = true)
    {
        Stages.Count("shadow map");
        using var group = Gpu.Group("shadow map");
        Gpu.Gl.BindFramebuffer(FramebufferTarget.Framebuffer, map.Framebuffer);
        Gpu.Gl.Viewport(0, 0, (uint)map.Size, (uint)map.Size);
        DepthDrawing.Begin(clear);
        // The outermost texels stay lit, and with them everything beyond the map.
        Gpu.Gl.Enable(EnableCap.ScissorTest);
        Gpu.Gl.Scissor(1, 1, (uint)map.Size - 2, (uint)map.Size - 2);
        var center = Vector3.Transform(new(map.Square.Min + new Vector2(map.Square.Side / 2), map.Square.Near), map.Rotation);
        DepthDrawing.Draw(casters, worldToLight, map.Square.LightToClip, center, lowestLod: quality.AllAbove > 0);
        Gpu.Gl.Disable(EnableCap.ScissorTest);
        DepthDrawing.End();
    }

    // Reuses a map that no camera has used in this frame, or creates one.
    Map Acquire(int size)
    {
        foreach (var unused in maps)
            if (unused.Size == size && unused.LastUsedFrame < Loop.Frame) return unused;
        if (maps.Count == MaxMaps) Evict(maps[0]);
        var map = new Map(size) { Framebuffer = CreateDepthFramebuffer() };
        Gpu.Gl.FramebufferTexture2D(FramebufferTarget.Framebuffer, FramebufferAttachment.DepthAttachment, TextureTarget.Texture2D,
            map.Texture.Handle, 0);
        maps.Add(map);
        return map;
    }

    /// <summary>Frees the maps that the last picture did not use.</summary>
    public void ReleaseUnused()
    {
        if (maps.Count == 0) return;
        var lastFrame = maps.Max(static m => m.LastUsedFrame);
        foreach (var map in maps.FindAll(m => m.LastUsedFrame < lastFrame)) Evict(map);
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
        var texture = new BufferTexture(1, 1, DepthFormat, "lit").AsShadowMap();
        var frame = CreateDepthFramebuffer();
        Gpu.Gl.FramebufferTexture2D(FramebufferTarget.Framebuffer, FramebufferAttachment.DepthAttachment, TextureTarget.Texture2D,
            texture.Handle, 0);
        DepthDrawing.Begin();
        DepthDrawing.End();
        Gpu.Free(Gpu.Kind.Framebuffer, frame);
        return texture;
    }
}
