using System.Numerics;
using System.Runtime.CompilerServices;

namespace Tovix.Platform;

/// <summary>
/// Lets a garment settle over a posed body, by extended position-based dynamics. It always starts where the bones put the cloth, and takes
/// the same number of steps on one thread, so the same pose always gives the same folds.
/// </summary>
sealed class ClothSimulation
{
    const int Steps = 120;
    const int StepsPerContact = 15;
    const float StepSeconds = 1 / 250f;
    const float Gravity = 9.8f;
    const float Damping = 0.95f;
    const float StretchCompliance = 1e-8f / (StepSeconds * StepSeconds);
    const float BendCompliance = 1e-6f / (StepSeconds * StepSeconds);
    const float SpanCompliance = 1e-4f / (StepSeconds * StepSeconds);
    const float HemCompliance = 1e-5f / (StepSeconds * StepSeconds);   // Stiffer hems would dent the cloth above them.
    const float Gap = 0.003f;   // between the cloth and what it touches; like all lengths, in metres
    const float HemGap = 0.008f;
    const float Friction = 0.3f;       // between clothes
    const float SkinFriction = 0.1f;   // With more, loose hems would catch on the legs, and their corners would stand out.
    const float FullFrictionDepth = 0.0002f;   // Less deep contacts have less; see ContactSurface about sudden changes.
    const float LongestMove = 0.003f;
    const float LongestPush = 0.004f;
    const float LongestPushOfBody = 0.008f;   // With less, taut cloth would sink through the hips of people who sit on the ground.

    // Where bent joints push cloth together, as between thighs and ribs, more of it would stand out in balloons and tear.
    const float LongestShare = 1.1f;   // of the room that the bones leave between two particles

    // Who sits or lies holds the cloth in place. It would slide off the hips of people on their side, and stand out around folded ones.
    const float SeatedSlack = 0.02f;

    const int LiftRounds = 4;
    const int LiftBlurRounds = 2;    // Without them, the edges of what lies below would show as ledges.

    readonly Garment garment;
    readonly Vector3 down;
    readonly Vector4 seat;           // as a plane, like the surfaces below
    readonly float[] slack;
    readonly float[] gaps;           // between each particle and the body
    readonly float[] mobility;       // 0 where the cloth holds, and otherwise 1
    readonly Vector3[] outward;
    // Four numbers for each are faster to load than three.
    readonly Vector4[] skinned;
    readonly Vector4[] positions;
    readonly Vector4[] before;       // the last step
    readonly Vector4[] velocities;   // for each step
    readonly Vector4[] inner;        // The surfaces near each particle, as planes: the body,
    readonly Vector4[] outer;        // and what presses on the cloth from outside.
    readonly float[] frictions;      // of the body there

    /// <param name="skinned">Where the bones put the garment's particles.</param>
    /// <param name="outward">The normal of the skin below each.</param>
    /// <param name="down">The direction of gravity.</param>
    /// <param name="seat">How far down the cloth can hang, or null for a figure that neither sits nor lies.</param>
    public ClothSimulation(Garment garment, Vector3[] skinned, Vector3[] outward, Vector3 down, float? seat)
    {
        this.garment = garment;
        this.outward = outward;
        this.down = down;
        this.seat = seat is { } depth ? new(-down, -depth) : default;
        slack = seat == null ? garment.Slack : Array.ConvertAll(garment.Slack, static slack => MathF.Min(slack, SeatedSlack));
        gaps = Array.ConvertAll(garment.HemShares, static share => float.Lerp(Gap, HemGap, share));
        mobility = Array.ConvertAll(slack, static slack => slack > 0 ? 1f : 0);
        this.skinned = Array.ConvertAll(skinned, static p => p.AsVector4());
        positions = [.. this.skinned];
        before = new Vector4[skinned.Length];
        velocities = new Vector4[skinned.Length];
        inner = new Vector4[skinned.Length];
        outer = new Vector4[skinned.Length];
        frictions = new float[skinned.Length];
    }

    /// <summary>Returns where the particles come to rest.</summary>
    /// <param name="clothes">The clothes on which this one lies.</param>
    /// <param name="skin">What it lies on where there are none.</param>
    /// <param name="surroundings">What can press on it, such as a hand.</param>
    public Vector3[] Settle(ContactSurface clothes, ContactSurface skin, ContactSurface surroundings)
    {
        (Vector4 Plane, float Friction) Body(Vector3 position, int i)
        {
            var plane = clothes.PlaneAt(position, outward[i]);
            return plane != default ? (plane, Friction) : (skin.PlaneAt(position, outward[i]), SkinFriction);
        }

        var edges = Fit(garment.Edges);
        var bends = Fit(garment.Bends);
        var spans = Fit(garment.Spans);
        var hems = Fit(garment.Hems);
        for (var step = 0; step < Steps; step++)
        {
            if (step % StepsPerContact == 0) FindContacts(Body, surroundings);
            Move(down.AsVector4() * (Gravity * StepSeconds * StepSeconds));
            KeepLengths(edges, StretchCompliance);
            KeepLengths(bends, BendCompliance);
            KeepLengths(spans, SpanCompliance);
            KeepLengths(hems, HemCompliance);
            Touch();
        }
        var settled = Array.ConvertAll(positions, static p => p.AsVector3());
        new ClothSmoother(garment, settled, outward).Run(Array.ConvertAll(skinned, static p => p.AsVector3()));
        LiftOff(Body, settled);
        return settled;
    }

    /// <summary>Shortens the links that have too little room.</summary>
    Garment.Link[] Fit(Garment.Link[] links) => Array.ConvertAll(links, link =>
        link with { Length = MathF.Min(link.Length, LongestShare * Vector4.Distance(skinned[link.A], skinned[link.B])) });

    /// <summary>Moves settled cloth out of the body, together with the cloth around it.</summary>
    void LiftOff(Func<Vector3, int, (Vector4 Plane, float Friction)> body, Vector3[] settled)
    {
        var lifts = new Vector3[settled.Length];
        for (var round = 0; round <= LiftRounds; round++)
        {
            if (round > 0) garment.Blur(lifts, LiftBlurRounds);
            for (var i = 0; i < settled.Length; i++)
            {
                var lifted = settled[i] + lifts[i];
                lifts[i] = slack[i] > 0 ? LieOn(body(lifted, i).Plane, lifted, gaps[i]) - settled[i] : default;
            }
        }
        for (var i = 0; i < settled.Length; i++) settled[i] += lifts[i];
    }

    void FindContacts(Func<Vector3, int, (Vector4 Plane, float Friction)> body, ContactSurface surroundings)
    {
        for (var i = 0; i < positions.Length; i++)
        {
            if (slack[i] == 0) continue;
            var position = positions[i].AsVector3();
            (inner[i], frictions[i]) = body(position, i);
            outer[i] = surroundings.PlaneAt(position, -outward[i]);
        }
    }

    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    void Move(Vector4 gravity)
    {
        for (var i = 0; i < positions.Length; i++)
        {
            before[i] = positions[i];
            positions[i] += (velocities[i] * Damping + gravity) * mobility[i];
        }
    }

    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    void KeepLengths(Garment.Link[] links, float compliance)
    {
        foreach (ref readonly var link in links.AsSpan())
        {
            ref var a = ref positions[link.A];
            ref var b = ref positions[link.B];
            var along = a - b;
            var length = along.Length() + 1e-9f;
            var movableA = mobility[link.A];
            var movableB = mobility[link.B];
            var move = along * ((length - link.Length) / (length * (movableA + movableB + compliance)));
            a -= move * movableA;
            b += move * movableB;
        }
    }

    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    void Touch()
    {
        for (var i = 0; i < positions.Length; i++)
        {
            if (slack[i] == 0) continue;
            var position = PushOut(positions[i], before[i], seat, Gap, LongestPush, Friction);
            position = PushOut(position, before[i], outer[i], Gap, LongestPush, Friction);
            // The last, because the body must never show.
            position = PushOut(position, before[i], inner[i], gaps[i], LongestPushOfBody, frictions[i]);
            positions[i] = skinned[i] + Limit(position - skinned[i], slack[i]);
            velocities[i] = Limit(positions[i] - before[i], LongestMove);
        }
    }

    /// <summary>Moves a particle out of a surface, on which it hardly slides.</summary>
    static Vector4 PushOut(Vector4 position, Vector4 before, Vector4 plane, float gap, float longest, float fullFriction)
    {
        var depth = plane.W + gap - Vector4.Dot(position, plane);
        if (depth <= 0 || plane == Vector4.Zero) return position;
        var normal = plane with { W = 0 };
        position += normal * MathF.Min(depth, longest);
        var slide = position - before;
        var friction = fullFriction * MathF.Min(depth / FullFrictionDepth, 1);
        return position - (slide - normal * Vector4.Dot(slide, normal)) * friction;
    }

    static Vector3 LieOn(Vector4 plane, Vector3 position, float gap)
    {
        if (plane == default) return position;
        var normal = plane.AsVector3();
        return position + normal * Math.Max(0, plane.W + gap - Vector3.Dot(position, normal));
    }

    static Vector4 Limit(Vector4 move, float longest)
    {
        var squared = move.LengthSquared();
        return squared > longest * longest ? move * (longest / MathF.Sqrt(squared)) : move;
    }
}
