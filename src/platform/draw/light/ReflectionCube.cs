using System.Numerics;
using Silk.NET.OpenGL;

namespace Tovix.Platform;

/// <summary>A small cube of what lies around, each further level blurred for a rougher surface.</summary>
sealed class ReflectionCube : Texture
{
    /// <summary>Cells of the coarse picture that it is made from.</summary>
    public const int Around = 128, Up = 64;
    public const int Levels = 5;
    const int Size = 32;

    // How fast the mirrored light falls off beside its middle: the cosine to this power.
    static readonly float[] sharpness = [0, 120, 24, 6, 2];

    uint handle;

    public ReflectionCube() : base("reflections") { }

    internal override TextureTarget Target => TextureTarget.TextureCubeMap;
    internal override uint Handle => handle;

    /// <summary>Toward the middle of a cell.</summary>
    public static Vector3 Way(int cell) => Way(cell % Around, cell / Around, Around, Up);

    static Vector3 Way(int x, int y, int around, int up)
    {
        var (sin, cos) = MathF.SinCos(((x + 0.5f) / around * 2 - 1) * MathF.PI);
        var (high, flat) = MathF.SinCos(((y + 0.5f) / up - 0.5f) * MathF.PI);
        return new(sin * flat, high, cos * flat);
    }

    /// <summary>Light, from an equirectangular picture of display values.</summary>
    public static Vector3[] Shrink(Pixels picture)
    {
        var cells = new Vector3[Around * Up];
        for (var y = 0; y < Up; y++)
            for (var x = 0; x < Around; x++)
            {
                // A few pixels of each cell tell enough.
                var sum = Vector3.Zero;
                for (var i = 0; i < 16; i++)
                {
                    var color = picture[(int)((x + (i % 4 + 0.5f) / 4) * picture.Width / Around), (int)((y + (i / 4 + 0.5f) / 4) * picture.Height / Up)];
                    sum += ColorSpace.ToLight(new Vector3(color.X, color.Y, color.Z));
                }
                cells[y * Around + x] = sum / 16;
            }
        return cells;
    }

    public unsafe void Fill(Vector3[] around)
    {
        var gl = Gpu.Gl;
        if (handle == 0)
        {
            handle = gl.GenTexture();
            gl.BindTexture(Target, handle);
            gl.TexStorage2D(Target, Levels, SizedInternalFormat.Rgba16f, Size, Size);
            Style(gl, Target, Filter.Smooth, Wrap.Clamp, Levels);
            gl.Enable(EnableCap.TextureCubeMapSeamless);
        }
        else gl.BindTexture(Target, handle);

        var (coarse, ways) = Coarse(around);
        for (var level = 0; level < Levels; level++)
        {
            var size = Size >> level;
            var face = new Vector4[size * size];
            for (var side = 0; side < 6; side++)
            {
                for (var i = 0; i < face.Length; i++)
                {
                    var way = Toward(side, (i % size + 0.5f) / size * 2 - 1, (i / size + 0.5f) / size * 2 - 1);
                    face[i] = new(level == 0 ? At(around, way) : Blurred(coarse, ways, way, sharpness[level]), 1);
                }
                fixed (Vector4* from = face)
                    gl.TexSubImage2D(TextureTarget.TextureCubeMapPositiveX + side, level, 0, 0, (uint)size, (uint)size, PixelFormat.Rgba, PixelType.Float, from);
            }
        }
        Touch();
    }

    // The faces of a cube map are laid out for hands that point the other way: their rows run down.
    static Vector3 Toward(int side, float u, float v) => Vector3.Normalize(side switch
    {
        0 => new(1, -v, -u),
        1 => new(-1, -v, u),
        2 => new(u, 1, v),
        3 => new(u, -1, -v),
        4 => new(u, -v, 1),
        _ => new(-u, -v, -1),
    });

    static Vector3 At(Vector3[] cells, Vector3 way)
    {
        var x = (MathF.Atan2(way.X, way.Z) / MathF.Tau + 0.5f) * Around - 0.5f;
        var y = Math.Clamp((MathF.Asin(Math.Clamp(way.Y, -1, 1)) / MathF.PI + 0.5f) * Up - 0.5f, 0, Up - 1.001f);
        var (left, low) = ((int)MathF.Floor(x), (int)y);
        Vector3 Cell(int dx, int dy) => cells[(low + dy) * Around + (left + dx + Around) % Around];
        return Vector3.Lerp(Vector3.Lerp(Cell(0, 0), Cell(1, 0), x - left), Vector3.Lerp(Cell(0, 1), Cell(1, 1), x - left), y - low);
    }

    // A quarter of the sides: with blurred levels nobody sees the difference. W: how much of the sphere a cell takes.
    static (Vector4[] Cells, Vector3[] Ways) Coarse(Vector3[] around)
    {
        const int Step = 4, W = Around / Step, H = Up / Step;
        var (cells, ways) = (new Vector4[W * H], new Vector3[W * H]);
        for (var i = 0; i < cells.Length; i++)
        {
            var sum = Vector3.Zero;
            for (var j = 0; j < Step * Step; j++) sum += around[(i / W * Step + j / Step) * Around + i % W * Step + j % Step];
            ways[i] = Way(i % W, i / W, W, H);
            cells[i] = new(sum / (Step * Step), MathF.Sqrt(1 - ways[i].Y * ways[i].Y));
        }
        return (cells, ways);
    }

    static Vector3 Blurred(Vector4[] cells, Vector3[] ways, Vector3 way, float sharpness)
    {
        var (sum, weights) = (Vector3.Zero, 0f);
        var least = MathF.Pow(0.01f, 1 / sharpness);
        for (var i = 0; i < cells.Length; i++)
        {
            var along = Vector3.Dot(ways[i], way);
            if (along < least) continue;
            var weight = MathF.Pow(along, sharpness) * cells[i].W;
            sum += new Vector3(cells[i].X, cells[i].Y, cells[i].Z) * weight;
            weights += weight;
        }
        return weights > 0 ? sum / weights : Vector3.Zero;
    }

    ~ReflectionCube() => Gpu.Free(Gpu.Kind.Texture, handle);
}
