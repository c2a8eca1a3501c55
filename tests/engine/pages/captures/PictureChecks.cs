using System.Numerics;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Xunit;

namespace Tovix.Tests;

/// <summary>Reads and compares the pictures of captures.</summary>
static class PictureChecks
{
    static readonly string folder = Directory.CreateTempSubdirectory("tovix-captures-").FullName;

    public static string NewPath() => Path.Combine(folder, Path.GetRandomFileName() + ".png");

    /// <summary>A path that cannot be written, because its folder is a file. Declares the error that the attempt logs.</summary>
    public static string UnwritablePath()
    {
        var file = NewPath();
        File.WriteAllText(file, "");
        LoggedErrors.Expect("could not be written");
        return Path.Combine(file, "picture.png");
    }

    public static string WriteSolid(Vector4 color)
    {
        var path = NewPath();
        File.WriteAllBytes(path, new Pixels(1, 1) { [0, 0] = color }.ToPng());
        return path;
    }

    public static Pixels Open(string path) => Pixels.Decode(File.ReadAllBytes(path))!;

    public static Pixels WindowPicture()
    {
        Stage.Frames(2);
        return Drawing.ReadWindow();
    }

    public static Vector2 Size(this Pixels picture) => new(picture.Width, picture.Height);

    public static int Count(this Pixels picture, Func<Vector4, bool> matches) =>
        Enumerable.Range(0, picture.Width * picture.Height).Count(i => matches(picture[i % picture.Width, i / picture.Width]));

    /// <summary>The number of channels that differ by more than dithering can explain.</summary>
    public static int Differences(Pixels a, Pixels b)
    {
        Assert.Equal(a.Size(), b.Size());
        return a.Bytes.Zip(b.Bytes).Count(static pair => Math.Abs(pair.First - pair.Second) > 1);
    }

    public static bool IsNear(this Vector4 color, Vector4 other) => Vector4.Distance(color, other) < 0.02f;
}
