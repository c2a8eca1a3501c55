using System.Numerics;

namespace Tovix.Content;

/// <summary>A smooth tube through balls. It can be drawn out or flattened along one direction: x, y, z, factor.</summary>
sealed class Chain : Form
{
    /// <summary>A cone with round ends. Lean: how far along the point of its side lies that is nearest to a point beside it.</summary>
    readonly record struct Cone(Vector3 Start, Vector3 Way, float Length, float Radius, float Growth, float Lean);

    readonly Cone[] cones;
    readonly Vector3 flatWay;
    readonly float flat;

    public Chain(Vector4[] balls, int pieces = 5, float[]? flatten = null)
    {
        if (balls.Length < 3) pieces = 1;
        var line = new List<Vector4>();
        for (var i = 0; i < balls.Length - 1; i++)
            for (var k = 0; k < pieces; k++) line.Add(Spline.At(balls, i, k / (float)pieces));
        line.Add(balls[^1]);

        var low = line.Aggregate(Vector4.Min).AsVector3();
        var high = line.Aggregate(Vector4.Max);
        Center = (low + high.AsVector3()) / 2;
        Reach = (high.AsVector3() - low).Length() / 2 + high.W;
        if (flatten is [var x, var y, var z, var factor]) (flatWay, flat) = (Vector3.Normalize(new(x, y, z)), 1 / factor - 1);
        cones = [.. line.Skip(1).Select((end, i) => Between(line[i], end))];
    }

    Cone Between(Vector4 from, Vector4 to)
    {
        var (start, end) = (Flatten(from.AsVector3()), Flatten(to.AsVector3()));
        var length = MathF.Max(1e-4f, (end - start).Length());
        var growth = (to.W - from.W) / length;
        var sine = Math.Clamp(-growth, -0.95f, 0.95f);
        return new(start, (end - start) / length, length, from.W, growth, sine / MathF.Sqrt(1 - sine * sine));
    }

    Vector3 Flatten(Vector3 p) => flat == 0 ? p : p + flatWay * (Vector3.Dot(p - Center, flatWay) * flat);

    public override float Distance(Vector3 p)
    {
        p = Flatten(p);
        var nearest = float.MaxValue;
        foreach (ref readonly var cone in cones.AsSpan())
        {
            var away = p - cone.Start;
            var along = Vector3.Dot(away, cone.Way);
            var beside2 = MathF.Max(0, away.LengthSquared() - along * along);
            var at = Math.Clamp(along - MathF.Sqrt(beside2) * cone.Lean, 0, cone.Length);
            nearest = MathF.Min(nearest, MathF.Sqrt(beside2 + (along - at) * (along - at)) - cone.Radius - cone.Growth * at);
        }
        return flat > 0 ? nearest / (1 + flat * 0.5f) : nearest;
    }
}
