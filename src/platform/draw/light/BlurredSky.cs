using System.Numerics;

namespace Tovix.Platform;

/// <summary>What surfaces of each roughness reflect of an environment. It takes 10 ms to compute, on any thread.</summary>
sealed class BlurredSky
{
    /// <summary>The size of the downsampled equirectangular image that the cube map is built from.</summary>
    public const int SourceWidth = 128;
    public const int SourceHeight = 64;

    // The exponent of the cosine lobe for each mip level.
    static readonly float[] sharpness = [0, 120, 24, 6, 2];

    /// <summary>The faces of the cube map: six for each level.</summary>
    public Vector4[][] Faces { get; } = new Vector4[ReflectionCube.Levels * 6][];

    /// <summary>
    /// An approximation of the rougher levels, for each colour: the slope along the direction, and the mean. It costs a software renderer
    /// less than a look into the cube map.
    /// </summary>
    public Vector4[] Gradient { get; } = new Vector4[3];

    public BlurredSky(Pixels image) : this(DownsampleImage(image)) { }

    /// <param name="source">Linear colours of <see cref="SourceWidth"/> by <see cref="SourceHeight"/> cells.</param>
    public BlurredSky(Vector3[] source)
    {
        var (coarse, directions) = Downsample(source);
        FitGradient(coarse, directions);
        for (var i = 0; i < Faces.Length; i++)
        {
            var (level, side) = (i / 6, i % 6);
            var size = ReflectionCube.Size >> level;
            var face = Faces[i] = new Vector4[size * size];
            for (var k = 0; k < face.Length; k++)
            {
                var direction = FaceDirection(side, (k % size + 0.5f) / size * 2 - 1, (k / size + 0.5f) / size * 2 - 1);
                face[k] = new(level == 0 ? Sample(source, direction) : Blurred(coarse, directions, direction, sharpness[level]), 1);
            }
        }
    }

    /// <summary>The direction to the centre of a cell of the source image.</summary>
    public static Vector3 CellDirection(int cell) => CellDirection(cell % SourceWidth, cell / SourceWidth, SourceWidth, SourceHeight);

    static Vector3 CellDirection(int x, int y, int source, int rows)
    {
        var (sin, cos) = MathF.SinCos(((x + 0.5f) / source * 2 - 1) * MathF.PI);
        var (sinElevation, cosElevation) = MathF.SinCos(((y + 0.5f) / rows - 0.5f) * MathF.PI);
        return new(sin * cosElevation, sinElevation, cos * cosElevation);
    }

    /// <summary>Downsamples an equirectangular sRGB image to linear source cells.</summary>
    static Vector3[] DownsampleImage(Pixels image)
    {
        var cells = new Vector3[SourceWidth * SourceHeight];
        for (var y = 0; y < SourceHeight; y++)
            for (var x = 0; x < SourceWidth; x++)
            {
                // A 4x4 grid of samples per cell is accurate enough.
                var sum = Vector3.Zero;
                for (var i = 0; i < 16; i++)
                {
                    var color = image[(int)((x + (i % 4 + 0.5f) / 4) * image.Width / SourceWidth),
                        (int)((y + (i / 4 + 0.5f) / 4) * image.Height / SourceHeight)];
                    sum += ColorSpace.ToLinear(new Vector3(color.X, color.Y, color.Z));
                }
                cells[y * SourceWidth + x] = sum / 16;
            }
        return cells;
    }

    // The first two bands of the spherical harmonics, for the cosine lobe of the last level but one.
    void FitGradient(Vector4[] cells, Vector3[] directions)
    {
        var lobe = 3 * (sharpness[^2] + 1) / (sharpness[^2] + 2);
        var weights = 0f;
        Array.Clear(Gradient);
        for (var i = 0; i < cells.Length; i++)
        {
            var basis = new Vector4(directions[i] * lobe, 1) * cells[i].W;
            for (var color = 0; color < 3; color++) Gradient[color] += basis * cells[i][color];
            weights += cells[i].W;
        }
        for (var color = 0; color < 3; color++) Gradient[color] /= weights;
    }

    // OpenGL's cube map convention: the rows of each face run downward.
    static Vector3 FaceDirection(int side, float u, float v) => Vector3.Normalize(side switch
    {
        0 => new(1, -v, -u),
        1 => new(-1, -v, u),
        2 => new(u, 1, v),
        3 => new(u, -1, -v),
        4 => new(u, -v, 1),
        _ => new(-u, -v, -1),
    });

    static Vector3 Sample(Vector3[] cells, Vector3 direction)
    {
        var x = (MathF.Atan2(direction.X, direction.Z) / MathF.Tau + 0.5f) * SourceWidth - 0.5f;
        var y = Math.Clamp((MathF.Asin(Math.Clamp(direction.Y, -1, 1)) / MathF.PI + 0.5f) * SourceHeight - 0.5f, 0, SourceHeight - 1.001f);
        var (left, bottom) = ((int)MathF.Floor(x), (int)y);
        Vector3 Cell(int dx, int dy) => cells[(bottom + dy) * SourceWidth + (left + dx + SourceWidth) % SourceWidth];
        return Vector3.Lerp(Vector3.Lerp(Cell(0, 0), Cell(1, 0), x - left), Vector3.Lerp(Cell(0, 1), Cell(1, 1), x - left), y - bottom);
    }

    // A quarter-resolution copy, which is sufficient for the blurred levels. W is the cell's relative solid angle.
    static (Vector4[] Cells, Vector3[] Directions) Downsample(Vector3[] source)
    {
        const int Step = 4, W = SourceWidth / Step, H = SourceHeight / Step;
        var cells = new Vector4[W * H];
        var directions = new Vector3[W * H];
        for (var i = 0; i < cells.Length; i++)
        {
            var sum = Vector3.Zero;
            for (var j = 0; j < Step * Step; j++) sum += source[(i / W * Step + j / Step) * SourceWidth + i % W * Step + j % Step];
            directions[i] = CellDirection(i % W, i / W, W, H);
            cells[i] = new(sum / (Step * Step), MathF.Sqrt(1 - directions[i].Y * directions[i].Y));
        }
        return (cells, directions);
    }

    static Vector3 Blurred(Vector4[] cells, Vector3[] directions, Vector3 direction, float sharpness)
    {
        var sum = Vector3.Zero;
        var weights = 0f;
        var minCosine = MathF.Pow(0.01f, 1 / sharpness);
        for (var i = 0; i < cells.Length; i++)
        {
            var cosine = Vector3.Dot(directions[i], direction);
            if (cosine < minCosine) continue;
            var weight = MathF.Pow(cosine, sharpness) * cells[i].W;
            sum += new Vector3(cells[i].X, cells[i].Y, cells[i].Z) * weight;
            weights += weight;
        }
        return weights > 0 ? sum / weights : Vector3.Zero;
    }
}
