using System.Numerics;
using System.Text.Json;
using RuruzAdi.Vision;

namespace Tovix.Benchmarks;

/// <summary>A picture of a figure: where its joints are, in metres in the axes of the detector, and where the network sees them.</summary>
/// <param name="IsKeptOut">The pose has had no part in the training of the lifter.</param>
/// <param name="IsCut">The picture ends at the waist.</param>
/// <param name="Film">The number of the film that the picture belongs to, or 0 for a photograph.</param>
sealed record Shot(
    string Figure, string Pose, bool IsKeptOut, bool IsCut, bool IsInRoom, int Degrees, int Film, Vector3[] Truth, KeyPoint[]? Seen)
{
    public const int Width = 640;
    public const int Height = 480;
    public const float FieldOfView = 40;

    public static readonly float FocalLengthPx = Height / 2 / MathF.Tan(float.DegreesToRadians(FieldOfView / 2));
    public static readonly JsonSerializerOptions Json = new() { IncludeFields = true };

    public bool Shows(int joint)
    {
        var fromMiddle = Truth[joint] * FocalLengthPx / Truth[joint].Z;
        return MathF.Abs(fromMiddle.X) < Width / 2 && MathF.Abs(fromMiddle.Y) < Height / 2;
    }
}
