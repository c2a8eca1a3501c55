using Silk.NET.OpenGL;

namespace Tovix.Platform;

/// <summary>A texture for shaders. Uploading a new image keeps the object, so existing references see the new contents.</summary>
public class Texture
{
    static Texture? white;
    static Texture? black;

    uint handle;
    private protected bool samplerDirty = true;
    int levels = 1;
    (Pixels[] Chain, bool Mips)? pendingUpload;   // set when uploading before the window is open or from another thread
    Filter filter;
    Wrap wrap;

    public Texture(string name = "") => Name = name;

    public Texture(Pixels picture, bool mips = false, string name = "") : this(name) => Upload(picture, mips);

    public static Texture White => white ??= Solid(255, "white");
    public static Texture Black => black ??= Solid(0, "black");

    public string Name { get; set; }
    public int Width { get; private protected set; } = 1;
    public int Height { get; private protected set; } = 1;
    public Format Format { get; private protected set; }

    /// <summary>The version of the last change to the contents or the sampler settings.</summary>
    public long Version { get; private set; } = Changes.Next();

    public Filter Filter
    {
        get => filter;
        set
        {
            if (filter != value)
            {
                filter = value;
                samplerDirty = true;
                Touch();
            }
        }
    }

    public Wrap Wrap
    {
        get => wrap;
        set
        {
            if (wrap != value)
            {
                wrap = value;
                samplerDirty = true;
                Touch();
            }
        }
    }

    internal virtual TextureTarget Target => TextureTarget.Texture2D;

    /// <summary>The GL handle, after completing any pending upload. Main thread only.</summary>
    internal virtual uint Handle
    {
        get
        {
            if (pendingUpload != null || samplerDirty || handle == 0) Prepare();
            return handle;
        }
    }

    /// <summary>The texture's pixels. Works without a window while the upload is still pending.</summary>
    internal Pixels Picture => pendingUpload is { } pending ? pending.Chain[0] : Read();

    /// <summary>Marks the contents as changed. Call it after drawing into the texture.</summary>
    internal virtual void Touch() => Version = Changes.Next();

    /// <summary>Replaces the image. <paramref name="mips"/> also generates mipmaps, which prevent aliasing at a distance.</summary>
    public virtual void Upload(Pixels picture, bool mips = false)
    {
        pendingUpload = (mips ? Mipmaps.Of(picture) : [picture], mips);
        Width = picture.Width;
        Height = picture.Height;
        Format = picture.Format;
        if (Gpu.IsAvailable) Prepare();
        Touch();
    }

    /// <summary>Reads the pixels back, bottom row first. Blocks until the GPU has finished.</summary>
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
    /// Updates a region from rows that are <paramref name="rowLength"/> pixels apart in memory, resizing the texture first if
    /// necessary. Used for the UI's sheets.
    /// </summary>
    internal unsafe void Write(int width, int height, int x, int y, int partWidth, int partHeight, byte* rgba, int rowLength)
    {
        var gl = Gpu.Gl;
        if (handle == 0 || Width != width || Height != height || Format != Format.Byte)
        {
            pendingUpload = null;
            Width = width;
            Height = height;
            Format = Format.Byte;
            levels = 1;
            samplerDirty = true;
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
        var isNew = handle == 0;
        if (isNew) handle = Gpu.Gl.GenTexture();
        Gpu.Gl.BindTexture(Target, handle);
        if (isNew) Gpu.Label(ObjectIdentifier.Texture, handle, Name);
    }

    void Prepare()
    {
        Create();
        if (pendingUpload is { } pending)
        {
            pendingUpload = null;
            for (var i = 0; i < pending.Chain.Length; i++) UploadLevel(pending.Chain[i], i);
            levels = pending.Chain.Length;
            samplerDirty = true;
        }
        if (samplerDirty) SetSampler(Gpu.Gl, Target, filter, wrap, levels);
        samplerDirty = false;
    }

    unsafe void UploadLevel(Pixels p, int level)
    {
        if (p.OpaqueHdr is { } hdr)
            fixed (uint* from = hdr)
                Gpu.Gl.TexImage2D(Target, level, InternalFormat.Rgb9E5, (uint)p.Width, (uint)p.Height, 0, PixelFormat.Rgb,
                    PixelType.UnsignedInt5999RevExt, from);
        else if (p.Halves is { } halves)
            fixed (Half* from = halves)
                Gpu.Gl.TexImage2D(Target, level, InternalFormat.Rgba16f, (uint)p.Width, (uint)p.Height, 0, PixelFormat.Rgba,
                    PixelType.HalfFloat, from);
        else
            fixed (byte* from = p.Bytes)
                Gpu.Gl.TexImage2D(Target, level, InternalFormat.Rgba8, (uint)p.Width, (uint)p.Height, 0, PixelFormat.Rgba,
                    PixelType.UnsignedByte, from);
    }

    /// <summary>Sets the filter and wrap modes of the texture that is bound to the target.</summary>
    internal static void SetSampler(GL gl, TextureTarget target, Filter filter, Wrap wrap, int levels)
    {
        var sharp = filter == Filter.Sharp;
        var minFilter = sharp ? TextureMinFilter.Nearest : levels > 1 ? TextureMinFilter.LinearMipmapLinear : TextureMinFilter.Linear;
        var wrapMode = wrap switch
        {
            Wrap.Clamp => TextureWrapMode.ClampToEdge,
            Wrap.Mirror => TextureWrapMode.MirroredRepeat,
            _ => TextureWrapMode.Repeat,
        };
        gl.TexParameter(target, TextureParameterName.TextureMinFilter, (int)minFilter);
        gl.TexParameter(target, TextureParameterName.TextureMagFilter, (int)(sharp ? TextureMagFilter.Nearest : TextureMagFilter.Linear));
        gl.TexParameter(target, TextureParameterName.TextureWrapS, (int)wrapMode);
        gl.TexParameter(target, TextureParameterName.TextureWrapT, (int)wrapMode);
        gl.TexParameter(target, TextureParameterName.TextureMaxLevel, levels - 1);
    }

    // Unfiltered, which is cheaper; most materials leave some texture unset.
    static Texture Solid(byte value, string name) =>
        new(new Pixels(1, 1, [value, value, value, 255]), name: name) { Filter = Filter.Sharp };

    ~Texture() => Gpu.Free(Gpu.Kind.Texture, handle);

    public override string ToString() => $"{Name} {Width} x {Height}";
}
