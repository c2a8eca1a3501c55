using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// Lets a garment settle over a posed body, by extended position-based dynamics. It always starts where the bones put the cloth, and takes
/// the same number of steps on one thread, so the same pose always gives the same folds.
/// </summary>
sealed class ClothSimulation
{
    const int Steps = 150;
    const int StepsPerContact = 15;
    const float StepSeconds = 1 / 600f;
    const float Gravity = 3;   // Less than in reality, or thin cloth would hang like a wet one.
    const float Damping = 0.97f;
    const float StretchCompliance = 1e-8f / (StepSeconds * StepSeconds);
    const float BendCompliance = 1e-5f / (StepSeconds * StepSeconds);
    const float Gap = 0.003f;   // between the cloth and what it touches; like all lengths, in metres
    const float Friction = 0.3f;
    const float LongestMove = 0.003f;
    const float LongestPush = 0.004f;

    readonly Garment garment;
    readonly float[] slack;
    readonly Vector3[] skinned;
    readonly Vector3[] outward;
    readonly Vector3[] positions;
    readonly Vector3[] before;       // the last step
    readonly Vector3[] velocities;   // for each step
    readonly Vector4[] inner;        // The surfaces near each particle, as planes: the body,
    readonly Vector4[] outer;        // and what presses on the cloth from outside.

    /// <param name="skinned">Where the bones put the garment's particles.</param>
    /// <param name="outward">The normal of the skin below each.</param>
    public ClothSimulation(Garment garment, Vector3[] skinned, Vector3[] outward)
    {
        this.garment = garment;
        this.skinned = skinned;
        this.outward = outward;
        slack = garment.Slack;
        positions = [.. skinned];
        before = new Vector3[skinned.Length];
        velocities = new Vector3[skinned.Length];
        inner = new Vector4[skinned.Length];
        outer = new Vector4[skinned.Length];
    }

    /// <summary>Returns where the particles come to rest.</summary>
    /// <param name="body">What the cloth lies on.</param>
    /// <param name="surroundings">What can press on it, such as a hand.</param>
    /// <param name="down">The direction of gravity.</param>
    public Vector3[] Settle(ContactSurface body, ContactSurface surroundings, Vector3 down)
    {
        for (var step = 0; step < Steps; step++)
        {
            if (step % StepsPerContact == 0) FindContacts(body, surroundings);
            Move(down * (Gravity * StepSeconds * StepSeconds));
            KeepLengths(garment.Edges, StretchCompliance);
            KeepLengths(garment.Bends, BendCompliance);
            KeepLengths(garment.Hems, StretchCompliance);
            Touch();
        }
        new ClothSmoother(garment, positions, outward).Run();
        FindContacts(body, surroundings);
        for (var i = 0; i < positions.Length; i++)
            if (slack[i] > 0) positions[i] = PushOut(positions[i], positions[i], inner[i]);
        return positions;
    }

    void FindContacts(ContactSurface body, ContactSurface surroundings)
    {
        for (var i = 0; i < positions.Length; i++)
        {
            if (slack[i] == 0) continue;
            inner[i] = body.PlaneAt(positions[i], outward[i]);
            outer[i] = surroundings.PlaneAt(positions[i], -outward[i]);
        }
    }

    void Move(Vector3 gravity)
    {
        for (var i = 0; i < positions.Length; i++)
        {
            before[i] = positions[i];
            if (slack[i] > 0) positions[i] += velocities[i] * Damping + gravity;
        }
    }

    void KeepLengths(Garment.Link[] links, float compliance)
    {
        foreach (var (a, b, wanted) in links)
        {
            var along = positions[a] - positions[b];
            var length = along.Length();
            if (length < 1e-7f) continue;
            var movableA = slack[a] > 0 ? 1 : 0;
            var movableB = slack[b] > 0 ? 1 : 0;
            var move = along * ((length - wanted) / (length * (movableA + movableB + compliance)));
            positions[a] -= move * movableA;
            positions[b] += move * movableB;
        }
    }

    void Touch()
    {
        for (var i = 0; i < positions.Length; i++)
        {
            if (slack[i] == 0) continue;
            var position = PushOut(positions[i], before[i], outer[i]);
            position = PushOut(position, before[i], inner[i]);   // The last, because the body must never show.
            positions[i] = skinned[i] + Limit(position - skinned[i], slack[i]);
            velocities[i] = Limit(positions[i] - before[i], LongestMove);
        }
    }

    /// <summary>Moves a particle out of a surface, on which it hardly slides.</summary>
    static Vector3 PushOut(Vector3 position, Vector3 before, Vector4 plane)
    {
        var normal = plane.AsVector3();
        var depth = plane.W + Gap - Vector3.Dot(position, normal);
        if (depth <= 0 || normal == Vector3.Zero) return position;
        position += normal * MathF.Min(depth, LongestPush);
        var slide = position - before;
        return position - (slide - normal * Vector3.Dot(slide, normal)) * Friction;
    }

    static Vector3 Limit(Vector3 move, float longest)
    {
        var length = move.Length();
        return length > longest ? move * (longest / length) : move;
    }
}
