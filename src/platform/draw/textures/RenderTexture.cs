using Silk.NET.OpenGL;

namespace Tovix.Platform;

/// <summary>A pooled render target. <see cref="Release"/> returns it to the pool.</summary>
public sealed class RenderTexture : Texture
{
    public const int MaxSize = 16384;
    internal const int MaxIdleFrames = 60;

    sealed record Surface(uint Texture, uint Framebuffer, int Width, int Height, Format Format)
    {
        public long ReleasedFrame;
        public RenderTexture? Scratch;
    }

    static readonly List<Surface> pool = [];
    Surface? surface;

    RenderTexture(Surface surface, string name) : base(name)
    {
        this.surface = surface;
        Width = surface.Width;
        Height = surface.Height;
        Format = surface.Format;
        Wrap = Wrap.Clamp;
        Gpu.Label(ObjectIdentifier.Texture, surface.Texture, name);
        Gpu.Label(ObjectIdentifier.Framebuffer, surface.Framebuffer, name);
    }

    /// <summary>Takes a render target from the pool. Its initial contents are undefined.</summary>
    public static RenderTexture Take(int width, int height, Format format, string name = "") =>
        new(TakeSurface(width, height, format), name);

    /// <summary>
    /// Like <see cref="Take"/>, for passes that run in every frame. It reuses the object too, so the caller must forget it on release.
    /// </summary>
    internal static RenderTexture TakeScratch(int width, int height, Format format)
    {
        var surface = TakeSurface(width, height, format);
        var scratch = surface.Scratch ??= new(surface, "scratch");
        scratch.surface = surface;
        scratch.samplerDirty = true;
        return scratch;
    }

    static Surface TakeSurface(int width, int height, Format format)
    {
        if (width is < 1 or > MaxSize || height is < 1 or > MaxSize)
            throw new ArgumentOutOfRangeException(nameof(width),
                $"Invalid render texture size {width} x {height}: each side must be from 1 to {MaxSize}");
        for (var i = 0; i < pool.Count; i++)
        {
            var surface = pool[i];
            if (surface.Width != width || surface.Height != height || surface.Format != format) continue;
            pool.RemoveAt(i);
            return surface;
        }
        return Make(width, height, format);
    }

    /// <summary>Returns the texture to the pool. Calling it again has no effect.</summary>
    public void Release()
    {
        if (surface == null) return;
        surface.ReleasedFrame = Loop.Frame;
        pool.Add(surface);
        surface = null;
        GC.SuppressFinalize(this);
    }

    public bool Released => surface == null;

    /// <summary>
    /// Set it if no pixel is transparent, so that the window need not draw what lies below. The background of a camera tells that, too.
    /// </summary>
    public bool IsOpaque { get; set; }

    /// <summary>The part that may differ from an earlier version; see <see cref="Texture.Version"/>.</summary>
    public (Rect Area, long Since) Change { get; private set; }

    internal Rect Whole => new(0, 0, Width, Height);

    internal override void Touch() => Touch(Whole);

    /// <summary>Marks a part of the contents as changed.</summary>
    internal void Touch(Rect area)
    {
        Change = (area, Version);
        base.Touch();
    }

    /// <summary>
    /// Set while the newest picture exists only in the window, and the texture holds an older one; see <see cref="WindowTarget"/>.
    /// </summary>
    internal bool IsInWindow { get; set; }

    internal override uint Handle
    {
        get
        {
            var handle = LiveSurface.Texture;
            if (!samplerDirty) return handle;
            Gpu.Gl.BindTexture(Target, handle);
            SetSampler(Gpu.Gl, Target, Filter, Wrap, 1);
            samplerDirty = false;
            return handle;
        }
    }

    /// <summary>The framebuffer, which has only a colour attachment; cameras have their own depth buffers.</summary>
    internal uint Framebuffer => LiveSurface.Framebuffer;

    Surface LiveSurface => surface ?? throw new ObjectDisposedException(Name, "The render texture was released");

    /// <summary>Binds the texture as the render target and sets the viewport to cover it.</summary>
    internal void Bind()
    {
        IsInWindow = false;
        Gpu.Gl.BindFramebuffer(FramebufferTarget.Framebuffer, Framebuffer);
        Gpu.Gl.Viewport(0, 0, (uint)Width, (uint)Height);
    }

    /// <summary>Adds a texture of the same size for the second result of shaders. This one must be bound.</summary>
    internal void Attach(RenderTexture second)
    {
        AttachSecond(second.Handle);
        Gpu.Gl.DrawBuffers([DrawBufferMode.ColorAttachment0, DrawBufferMode.ColorAttachment1]);
    }

    internal void Detach()
    {
        AttachSecond(0);
        Gpu.Gl.DrawBuffers([DrawBufferMode.ColorAttachment0]);
    }

    static void AttachSecond(uint texture) => Gpu.Gl.FramebufferTexture2D(FramebufferTarget.Framebuffer,
        FramebufferAttachment.ColorAttachment1, TextureTarget.Texture2D, texture, 0);

    /// <summary>Fills the texture with a colour that has straight alpha.</summary>
    public unsafe void Clear(System.Numerics.Vector4 color)
    {
        Bind();
        Gpu.Gl.ColorMask(true, true, true, true);
        Gpu.Gl.Disable(EnableCap.ScissorTest);
        Gpu.Gl.ClearBuffer(BufferKind.Color, 0, &color.X);
        Touch();
    }

    public override Pixels Read()
    {
        if (IsInWindow) Drawing.TakeFromWindow();
        Gpu.Finish();   // A software renderer may otherwise return what was there before the last clear.
        return base.Read();
    }

    public override unsafe void Upload(Pixels picture, bool mips = false)
    {
        if (picture.Width != Width || picture.Height != Height || picture.Format != Format)
            throw new ArgumentException($"{picture.Width} x {picture.Height} does not fit into {this}");
        Gpu.Gl.BindTexture(Target, Handle);
        if (picture.Halves is { } halves)
            fixed (Half* from = halves)
                Gpu.Gl.TexSubImage2D(Target, 0, 0, 0, (uint)Width, (uint)Height, PixelFormat.Rgba, PixelType.HalfFloat, from);
        else
            fixed (byte* from = picture.Bytes)
                Gpu.Gl.TexSubImage2D(Target, 0, 0, 0, (uint)Width, (uint)Height, PixelFormat.Rgba, PixelType.UnsignedByte, from);
        Touch();
    }

    static unsafe Surface Make(int width, int height, Format format)
    {
        var gl = Gpu.Gl;
        var texture = gl.GenTexture();
        gl.BindTexture(TextureTarget.Texture2D, texture);
        var storage = format switch
        {
            Format.Half => SizedInternalFormat.Rgba16f,
            Format.Red => SizedInternalFormat.R8,
            _ => SizedInternalFormat.Rgba8,
        };
        gl.TexStorage2D(TextureTarget.Texture2D, 1, storage, (uint)width, (uint)height);
        var framebuffer = gl.GenFramebuffer();
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, framebuffer);
        gl.FramebufferTexture2D(FramebufferTarget.Framebuffer, FramebufferAttachment.ColorAttachment0, TextureTarget.Texture2D, texture, 0);
        return new(texture, framebuffer, width, height, format);
    }

    internal static void DropUnused(int maxIdleFrames)
    {
        for (var i = pool.Count - 1; i >= 0; i--)
            if (Loop.Frame - pool[i].ReleasedFrame >= maxIdleFrames)
            {
                Drop(pool[i]);
                pool.RemoveAt(i);
            }
    }

    static void Drop(Surface surface)
    {
        Gpu.Free(Gpu.Kind.Framebuffer, surface.Framebuffer);
        Gpu.Free(Gpu.Kind.Texture, surface.Texture);
    }

    ~RenderTexture()
    {
        if (surface != null) Drop(surface);
    }
}
