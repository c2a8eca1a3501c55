using Silk.NET.OpenGL;

namespace Tovix.Platform;

/// <summary>A picture that shaders read. Holders keep seeing the same object when a new picture is uploaded.</summary>
public class Texture
{
    static Texture? white, black;

    uint handle;
    private protected bool restyled = true;
    int levels = 1;
    (Pixels[] Chain, bool Mips)? waiting;   // uploaded before the window stood, or by another thread
    Filter filter;
    Wrap wrap;

    public Texture(string name = "") => Name = name;

    public Texture(Pixels picture, bool mips = false, string name = "") : this(name) => Upload(picture, mips);

    public static Texture White => white ??= Flat(255, "white");
    public static Texture Black => black ??= Flat(0, "black");

    public string Name { get; set; }
    public int Width { get; private protected set; } = 1;
    public int Height { get; private protected set; } = 1;
    public Format Format { get; private protected set; }

    /// <summary>The change number of the last write of any kind.</summary>
    public long Version { get; private set; } = Changes.Next();

    public Filter Filter
    {
        get => filter;
        set { if (filter != value) { (filter, restyled) = (value, true); Touch(); } }
    }

    public Wrap Wrap
    {
        get => wrap;
        set { if (wrap != value) { (wrap, restyled) = (value, true); Touch(); } }
    }

    internal virtual TextureTarget Target => TextureTarget.Texture2D;

    /// <summary>Ready to be read by a shader; on the frame's thread.</summary>
    internal virtual uint Handle
    {
        get
        {
            if (waiting != null || restyled || handle == 0) Prepare();
            return handle;
        }
    }

    /// <summary>Without a window too, as long as the picture waits for one.</summary>
    internal Pixels Picture => waiting is { } fresh ? fresh.Chain[0] : Read();

    /// <summary>Whoever draws into the texture says so afterwards.</summary>
    internal void Touch() => Version = Changes.Next();

    /// <summary>With <paramref name="mips"/> also the smaller copies, which keep far away pictures calm.</summary>
    public virtual void Upload(Pixels picture, bool mips = false)
    {
        waiting = (mips ? Mipmaps.Of(picture) : [picture], mips);
        (Width, Height, Format) = (picture.Width, picture.Height, picture.Format);
        if (Gpu.Here) Prepare();
        Touch();
    }

    /// <summary>Waits for the graphics card. Bottom row first.</summary>
    public virtual unsafe Pixels Read()
    {
        var gl = Gpu.Gl;
        gl.BindTexture(Target, Handle);
        if (Format == Format.Half)
        {
            var halves = new Half[Width * Height * 4];
            fixed (Half* to = halves) gl.GetTexImage(Target, 0, PixelFormat.Rgba, PixelType.HalfFloat, to);
            return new(Width, Height, halves);
        }
        var bytes = new byte[Width * Height * 4];
        fixed (byte* to = bytes) gl.GetTexImage(Target, 0, PixelFormat.Rgba, PixelType.UnsignedByte, to);
        return new(Width, Height, bytes);
    }

    /// <summary>
    /// Replaces a part of the picture from rows that lie <paramref name="rowLength"/> pixels apart in memory;
    /// the texture first takes this size when it has another. For painted interface sheets.
    /// </summary>
    internal unsafe void Write(int width, int height, int x, int y, int partWidth, int partHeight, byte* rgba, int rowLength)
    {
        var gl = Gpu.Gl;
        if (handle == 0 || Width != width || Height != height || Format != Format.Byte)
        {
            waiting = null;
            (Width, Height, Format, levels, restyled) = (width, height, Format.Byte, 1, true);
            Create();
            gl.TexImage2D(Target, 0, InternalFormat.Rgba8, (uint)width, (uint)height, 0, PixelFormat.Rgba, PixelType.UnsignedByte, null);
        }
        else gl.BindTexture(Target, handle);
        gl.PixelStore(PixelStoreParameter.UnpackRowLength, rowLength);
        gl.TexSubImage2D(Target, 0, x, y, (uint)partWidth, (uint)partHeight, PixelFormat.Rgba, PixelType.UnsignedByte, rgba);
        gl.PixelStore(PixelStoreParameter.UnpackRowLength, 0);
        Touch();
    }

    void Create()
    {
        if (handle == 0) handle = Gpu.Gl.GenTexture();
        Gpu.Gl.BindTexture(Target, handle);
    }

    void Prepare()
    {
        Create();
        if (waiting is { } fresh)
        {
            waiting = null;
            for (var i = 0; i < fresh.Chain.Length; i++) Send(fresh.Chain[i], i);
            (levels, restyled) = (fresh.Chain.Length, true);
        }
        if (restyled) Style(Gpu.Gl, Target, filter, wrap, levels);
        restyled = false;
    }

    unsafe void Send(Pixels p, int level)
    {
        if (p.Halves is { } halves)
            fixed (Half* from = halves)
                Gpu.Gl.TexImage2D(Target, level, InternalFormat.Rgba16f, (uint)p.Width, (uint)p.Height, 0, PixelFormat.Rgba, PixelType.HalfFloat, from);
        else
            fixed (byte* from = p.Bytes)
                Gpu.Gl.TexImage2D(Target, level, InternalFormat.Rgba8, (uint)p.Width, (uint)p.Height, 0, PixelFormat.Rgba, PixelType.UnsignedByte, from);
    }

    /// <summary>For the texture that is bound to the target.</summary>
    internal static void Style(GL gl, TextureTarget target, Filter filter, Wrap wrap, int levels)
    {
        var sharp = filter == Filter.Sharp;
        var far = sharp ? TextureMinFilter.Nearest : levels > 1 ? TextureMinFilter.LinearMipmapLinear : TextureMinFilter.Linear;
        var edge = wrap switch { Wrap.Clamp => TextureWrapMode.ClampToEdge, Wrap.Mirror => TextureWrapMode.MirroredRepeat, _ => TextureWrapMode.Repeat };
        gl.TexParameter(target, TextureParameterName.TextureMinFilter, (int)far);
        gl.TexParameter(target, TextureParameterName.TextureMagFilter, (int)(sharp ? TextureMagFilter.Nearest : TextureMagFilter.Linear));
        gl.TexParameter(target, TextureParameterName.TextureWrapS, (int)edge);
        gl.TexParameter(target, TextureParameterName.TextureWrapT, (int)edge);
        gl.TexParameter(target, TextureParameterName.TextureMaxLevel, levels - 1);
    }

    static Texture Flat(byte value, string name) => new(new Pixels(1, 1, [value, value, value, 255]), name: name);

    ~Texture() => Gpu.Free(Gpu.Kind.Texture, handle);

    public override string ToString() => $"{Name} {Width} x {Height}";
}
