using System.Numerics;
using RuruzAdi.Vision;

namespace Tovix.Benchmarks;

/// <summary>A picture of a figure: where its joints are, in metres in the axes of the detector, and where the network sees them.</summary>
/// <param name="IsKeptOut">The pose has had no part in the training of the lifter, nor in the choice of its settings.</param>
/// <param name="IsCut">The picture ends at the waist.</param>
/// <param name="Film">The number of the film that the picture belongs to, or 0 for a photograph.</param>
sealed record Shot(
    string Figure, string Pose, bool IsKeptOut, bool IsCut, bool IsInRoom, int Degrees, int Film, Vector3[] Truth, KeyPoint[]? Seen)
{
    public const int Width = 640;
    public const int Height = 480;

    static readonly float TangentY = MathF.Tan(float.DegreesToRadians(Studio.FieldOfView / 2));

    public bool Shows(int joint)
    {
        var slope = Truth[joint] / Truth[joint].Z;
        return MathF.Abs(slope.Y) < TangentY && MathF.Abs(slope.X) < TangentY * Width / Height;
    }
}
