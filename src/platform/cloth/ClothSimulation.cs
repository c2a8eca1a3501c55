using System.Numerics;
using System.Runtime.CompilerServices;

namespace Tovix.Platform;

/// <summary>
/// Lets a garment settle over a posed body, by extended position-based dynamics. Wide folds form on the coarse grid, and then their details
/// on the fine one. It always starts where the bones put the cloth, and takes the same number of steps on one thread, so the same pose
/// always gives the same folds.
/// </summary>
sealed class ClothSimulation
{
    const int CoarseSteps = 100;
    const int FineSteps = 50;
    const int LoadingSteps = 60;   // Cloth that gets all its width at once would crumple instead of making a few wide folds.
    const int StepsPerLoad = 5;
    const int StepsPerContact = 15;
    const int CoarseBendRounds = 6;
    const int FineBendRounds = 3;
    const float Stiffness = 0.42f;   // against bends; with more than 0.44, they would swing
    const float StepSeconds = 1 / 250f;
    const float Gravity = 15;   // Real gravity would need more steps to lay loose cloth in folds.
    const float Cling = 4;      // How cloth is drawn to the body. Without it, shirts would stand off like barrels instead of folding.
    const float Damping = 0.95f;
    const float StretchCompliance = 1e-8f / (StepSeconds * StepSeconds);
    const float HemCompliance = 1e-7f / (StepSeconds * StepSeconds);   // Stiffer hems would dent the cloth above them.
    const float Gap = 0.003f;   // between the cloth and what it touches; like all lengths, in metres
    const float HemGap = 0.008f;
    const float Friction = 0.3f;       // between clothes
    const float SkinFriction = 0.1f;   // With more, loose hems would catch on the legs, and their corners would stand out.
    const float FullFrictionDepth = 0.0002f;   // Less deep contacts have less; see ContactSurface about sudden changes.
    const float LongestMove = 0.003f;
    const float LongestPush = 0.004f;
    const float LongestPushOfBody = 0.008f;   // With less, taut cloth would sink through the hips of people who sit on the ground.

    // Who sits or lies holds the cloth in place. It would slide off the hips of people on their side, and stand out around folded ones.
    const float SeatedSlack = 0.05f;

    const float ThickestLayer = 0.02f;   // of the clothes below
    const int RampRounds = 10;

    const float FreeSlack = 0.01f;   // Cloth with less, as beside a collar, is lifted less.
    const int LiftRounds = 2;
    const int LiftBlurRounds = 3;    // Without them, the edges of what lies below would show as ledges.

    readonly Garment garment;
    readonly Vector3 down;
    readonly Vector4 seat;           // as a plane, like the surfaces below
    readonly float[] slack;
    readonly float[] gaps;           // between each particle and the body
    readonly float[] mobility;       // 0 where the cloth holds, and otherwise 1
    readonly ContactPoint[] under;
    readonly Vector3[] outward;
    // Four numbers for each are faster to load than three.
    readonly Vector4[] skinned;
    readonly Vector4[] positions;
    readonly Vector4[] before;       // the last step
    readonly Vector4[] velocities;   // for each step
    readonly Vector4[] bends;
    readonly Vector4[] changes;      // of the bends, from one particle to the next
    readonly Vector4[] inner;        // The surfaces near each particle, as planes: the body,
    readonly Vector4[] outer;        // and what presses on the cloth from outside.
    readonly float[] frictions;      // of the body there
    Vector3[] ramps = [];            // how far in X the skin beyond the clothes below counts as higher, so that their edges do not show

    /// <param name="skinned">Where the bones put the garment's particles.</param>
    /// <param name="under">The skin below each, with its hollows spanned.</param>
    /// <param name="outward">The direction away from the body at each.</param>
    /// <param name="down">The direction of gravity.</param>
    /// <param name="seat">How far down the cloth can hang, or null for a figure that neither sits nor lies.</param>
    public ClothSimulation(Garment garment, Vector3[] skinned, ContactPoint[] under, Vector3[] outward, Vector3 down, float? seat)
    {
        this.garment = garment;
        this.under = under;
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
        bends = new Vector4[skinned.Length];
        changes = new Vector4[skinned.Length];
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
            if (plane != default) return (plane, Friction);
            plane = skin.PlaneAt(position, outward[i]);
            if (plane != default) plane.W += ramps[i].X;
            return (plane, SkinFriction);
        }

        void Run(ClothGrid grid, int steps, int loadingSteps, int bendRounds)
        {
            var edges = grid.Edges;
            for (var step = 0; step < steps; step++)
            {
                if (step <= loadingSteps && step % StepsPerLoad == 0) edges = Load(grid.Edges, step / (float)loadingSteps);
                if (step % StepsPerContact == 0) FindContacts(grid.Count, Body, surroundings);
                Move(grid.Count);
                KeepLengths(edges, StretchCompliance);
                KeepLengths(grid.Hems, HemCompliance);
                for (var round = 0; round < bendRounds; round++) Unbend(grid);
                Touch(grid.Count);
            }
        }

        ramps = FindRamps(clothes);
        Run(garment.Coarse, CoarseSteps, LoadingSteps, CoarseBendRounds);
        if (garment.Fine != garment.Coarse)
        {
            for (var i = 0; i < garment.Coarse.Count; i++) positions[i] -= skinned[i];
            garment.FillMiddles(positions);
            garment.FillMiddles(velocities);
            for (var i = 0; i < positions.Length; i++) positions[i] += skinned[i];
            Run(garment.Fine, FineSteps, loadingSteps: -1, FineBendRounds);
        }
        var settled = Array.ConvertAll(positions, static p => p.AsVector3());
        new Untangler(garment, settled, outward).Run();
        LiftOff(Body, settled);
        return settled;
    }

    /// <summary>Changes the lengths that the bones give to the cloth to those of its pattern by a share.</summary>
    ClothGrid.Link[] Load(ClothGrid.Link[] links, float share) => Array.ConvertAll(links, link =>
        link with { Length = float.Lerp(Vector4.Distance(skinned[link.A], skinned[link.B]), link.Length, share) });

    Vector3[] FindRamps(ContactSurface clothes)
    {
        var ramps = new Vector3[skinned.Length];
        for (var i = 0; i < ramps.Length; i++)
        {
            var layer = clothes.PlaneAt(under[i].Position, outward[i]);
            if (layer != default) ramps[i].X = Math.Clamp(-HeightOver(layer, under[i].Position), 0, ThickestLayer);
        }
        Vector3[] layers = [.. ramps];
        for (var round = 0; round < RampRounds; round++)
        {
            garment.BlurWidely(ramps, 1);
            for (var i = 0; i < ramps.Length; i++) ramps[i] = Vector3.Max(ramps[i], layers[i]);
        }
        return ramps;
    }

    static float HeightOver(Vector4 plane, Vector3 position) => Vector3.Dot(position, plane.AsVector3()) - plane.W;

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
                lifts[i] = (LieOn(body(lifted, i).Plane, lifted, gaps[i]) - settled[i]) * MathF.Min(slack[i] / FreeSlack, 1);
            }
        }
        for (var i = 0; i < settled.Length; i++) settled[i] += lifts[i];
    }

    void FindContacts(int count, Func<Vector3, int, (Vector4 Plane, float Friction)> body, ContactSurface surroundings)
    {
        for (var i = 0; i < count; i++)
        {
            if (slack[i] == 0) continue;
            var position = positions[i].AsVector3();
            (inner[i], frictions[i]) = body(position, i);
            outer[i] = surroundings.PlaneAt(position, -outward[i]);
        }
    }

    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    void Move(int count)
    {
        var gravity = down.AsVector4() * (Gravity * StepSeconds * StepSeconds);
        for (var i = 0; i < count; i++)
        {
            before[i] = positions[i];
            var cling = outward[i].AsVector4() * (Cling * StepSeconds * StepSeconds);
            positions[i] += (velocities[i] * Damping + gravity - cling) * mobility[i];
        }
    }

    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    unsafe void KeepLengths(ClothGrid.Link[] links, float compliance)
    {
        fixed (Vector4* position = positions)
        fixed (float* movable = mobility)
            foreach (ref readonly var link in links.AsSpan())
            {
                var (a, b) = (position[link.A], position[link.B]);
                var along = a - b;
                var length = along.Length() + 1e-9f;
                var movableA = movable[link.A];
                var movableB = movable[link.B];
                var move = along * ((length - link.Length) / (length * (movableA + movableB + compliance)));
                position[link.A] = a - move * movableA;
                position[link.B] = b + move * movableB;
            }
    }

    /// <summary>Makes bends more even. Evenly round cloth keeps its shape.</summary>
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    void Unbend(ClothGrid grid)
    {
        grid.FindBends(positions, bends);
        grid.FindBends(bends, changes);
        for (var i = 0; i < grid.Count; i++) positions[i] -= changes[i] * (Stiffness * mobility[i]);
    }

    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    void Touch(int count)
    {
        for (var i = 0; i < count; i++)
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
