using System.Collections.Concurrent;
using System.Numerics;
using System.Runtime.CompilerServices;

namespace Tovix.Platform;

/// <summary>
/// Lets a garment settle over a posed body, by extended position-based dynamics. The body moves from its rest pose into the pose, as people
/// do, and takes the cloth along. Wide folds form on the coarse grid, and then their details on the fine one.
/// </summary>
/// <remarks>
/// Cloth that can fold in several ways turns rounding errors into other folds. So that the same pose has the same folds on all computers,
/// the order of steps does not depend on threads, and no function is used whose last digits may differ, such as an exponential one.
/// </remarks>
sealed class ClothSimulation
{
    const int StepsPerMoment = 4;
    const int CoarseSteps = 30;    // at the end of the way, and again once the cloth shows where it is pulled
    const int PulledSteps = 60;    // the second time, where a pose pulls hard; long folds take longer to form
    const int FineSteps = 16;
    const int StepsPerContact = 30;
    const float StepSeconds = 1 / 250f;
    const float Gravity = 2;       // With real gravity, folds would soon run straight down.
    const float HemWeight = 5;     // how much more hems weigh, which are sewn double; lighter ones would stand out
    const float Cling = 0.7f;      // How cloth is drawn to the body. Without it, shirts would stand off like barrels instead of folding.
    const float ClingDistance = 0.02f;   // At this distance it is complete. Nearer cloth spans hollows.
    const float Wind = 12;         // How loose cloth stands off while the body moves. Otherwise, raised thighs would clamp hems.
    const float LooseSlack = 0.1f;   // Cloth with less stands off less.
    const float Unbending = 0.2f;    // how far each step straightens bends; with more than 0.44, they would swing
    const float AlongFolds = 12;   // How much more cloth resists bends in the direction in which the pose stretches it. Folds run that way.
    const float WeightStretch = 0.3f;   // how far cloth counts as stretched by its own weight; so folds of standing people run down
    const float PullFactor = 20;   // Cloth that hardly stretches shows pulls only faintly.
    const float LargestExponent = 3;
    const float Damping = 0.95f;
    const float LimbSearchStep = 0.01f;
    // Cloth that can stretch has soft dents instead of folds.
    const int StretchRounds = 3;
    const float StretchCompliance = 1e-8f / (StepSeconds * StepSeconds);
    const float Relaxation = 1.7f;   // how far links go beyond their length, so that they keep it after fewer rounds
    const float LargestStretch = 1.4f;   // by the body; tighter cloth gives, as it cannot slide far enough over raised thighs
    const float HemCompliance = 1e-4f / (StepSeconds * StepSeconds);   // Stiffer hems would dent the cloth above them.
    const float Gap = 0.003f;   // between the cloth and what it touches; like all lengths, in metres
    const float HemGap = 0.006f;
    const float Friction = 0.1f;   // With more, loose hems would catch on the legs, and their corners would stand out.
    const float FullFrictionDepth = 0.0002f;   // Less deep contacts have less; see ContactSurface about sudden changes.
    const float LongestMove = 0.003f;
    const float LongestPush = 0.004f;
    const float LongestPushOfBody = 0.008f;   // With less, taut cloth would sink through the hips of people who sit on the ground.

    const float SeatedSlack = 0.03f;   // Who sits or lies holds the cloth in place. Otherwise, it would slide off their hips.

    const int FoldBlurRounds = 5;
    const int HemBlurRounds = 25;   // Fewer would leave notches in hems.
    const int HemLineRounds = 4;     // More would let hems zigzag.

    const float FoldExaggeration = 1.5f;   // By how much folds become higher than they are, as artists draw them.
    const float RestingPull = 0.05f;    // in metres, stretch times slack; cloth with less only hangs
    const float StrongPull = 0.08f;     // Lunges and raised thighs pull at least this much.
    const float DeepestFold = 0.02f;    // Deeper ones are squeezed between limbs.
    const float HighFoldSlack = 0.05f;   // in metres; cloth with less, as at collars, has lower folds
    const float Overhang = 0.7f;        // How far higher folds sink, for each metre of height. That gives them a sharp lower edge.
    const int FoldWidthRounds = 15;     // With more, whole parts of the body would stand out like folds.
    const int FlowRounds = 10;          // Fewer would also raise dents.

    const float FreeSlack = 0.01f;   // Cloth with less, as beside a collar, is smoothed and lifted less.
    const float LongestLift = 0.02f;   // Surfaces of which little is near can be far off.
    const int LiftRounds = 2;
    const int LiftBlurRounds = 3;    // Without them, the edges of what lies below would show as ledges.

    readonly Garment garment;
    readonly float[] limbs;
    readonly Vector3 down;
    readonly float? seat;
    Vector4 seatPlane;               // once the body has sat down
    readonly float[] slack;
    readonly float[] gaps;           // between each particle and the body
    readonly float[] mobility;       // 0 where the cloth holds, and otherwise 1
    readonly Vector3[] supported;    // away from the clothes on which each can lie, such as the top of a raised thigh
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

    BodyContact contact = null!;

    /// <param name="limbs">See <see cref="FoldedPose.Limbs"/>.</param>
    /// <param name="down">The direction of gravity.</param>
    /// <param name="seat">How far down the cloth can hang, or null for a figure that neither sits nor lies.</param>
    public ClothSimulation(Garment garment, float[] limbs, Vector3 down, float? seat)
    {
        this.garment = garment;
        this.limbs = limbs;
        this.down = down;
        this.seat = seat;
        var most = seat == null ? float.PositiveInfinity : SeatedSlack;
        slack = Array.ConvertAll(garment.Slack, slack => MathF.Min(slack, most));
        gaps = Array.ConvertAll(garment.HemShares, static share => float.Lerp(Gap, HemGap, share));
        mobility = Array.ConvertAll(slack, static slack => slack > 0 ? 1f : 0);
        supported = new Vector3[slack.Length];
        outward = new Vector3[slack.Length];
        skinned = new Vector4[slack.Length];
        positions = new Vector4[slack.Length];
        before = new Vector4[slack.Length];
        velocities = new Vector4[slack.Length];
        bends = new Vector4[slack.Length];
        changes = new Vector4[slack.Length];
        inner = new Vector4[slack.Length];
        outer = new Vector4[slack.Length];
    }

    /// <summary>Returns where the particles come to rest.</summary>
    /// <param name="way">The moments before the end.</param>
    public Vector3[] Settle(BodyContact[] way, BodyContact end)
    {
        var strain = new Strain(garment, end.Skinned);
        float[] Shares(ClothGrid grid) => grid.Shares((from, to) =>
        {
            var direction = Maths.Normal(end.Skinned[to] - end.Skinned[from]);
            var descent = Vector3.Dot(direction, down);
            var along = AlongFolds * (strain.Along(from, direction) + WeightStretch * descent * descent);
            var root = 1 + Math.Clamp(along, -LargestExponent, LargestExponent) / 4;
            return root * root * root * root;   // almost e^along
        });

        var shares = Shares(garment.Coarse);
        foreach (var moment in way)
        {
            MoveTo(moment);
            Run(garment.Coarse, shares, StepsPerMoment, Wind);
        }
        MoveTo(end);
        if (seat is { } depth) seatPlane = new(-down, -depth);
        KeepBehindLimbs();
        Run(garment.Coarse, shares, CoarseSteps);
        // Now the cloth itself shows where it is pulled, as from a raised arm down to the hem.
        strain = new(garment, Array.ConvertAll(positions, static p => p.AsVector3()), PullFactor);
        shares = Shares(garment.Coarse);
        // How hard the pose pulls, from 0 to 1. Loose cloth stretches less in the same pose.
        var pull = Maths.SmoothStep(RestingPull, StrongPull, strain.Median(garment.Coarse.Count) * garment.Slack.Max());
        Run(garment.Coarse, shares, (int)float.Lerp(CoarseSteps, PulledSteps, pull));
        if (garment.Fine != garment.Coarse)
        {
            for (var i = 0; i < garment.Coarse.Count; i++) positions[i] -= skinned[i];
            garment.FillMiddles(positions);
            garment.FillMiddles(velocities);
            for (var i = 0; i < positions.Length; i++) positions[i] += skinned[i];
            shares = Shares(garment.Fine);
            Run(garment.Fine, shares, FineSteps);
        }
        SmoothFolds(shares);
        var settled = Array.ConvertAll(positions, static p => p.AsVector3());
        SmoothHems(settled);
        FindBody(settled);
        DeepenFolds(settled, shares, FoldExaggeration * pull);
        new Untangler(garment, settled, outward).Run();
        LiftOff(settled);
        return settled;
    }

    /// <summary>The body takes the cloth along.</summary>
    void MoveTo(BodyContact next)
    {
        contact = next;
        for (var i = 0; i < next.Skinned.Length; i++)
        {
            var place = next.Skinned[i].AsVector4();
            positions[i] += place - skinned[i];
            skinned[i] = place;
            outward[i] = next.Outward[i];
            supported[i] = Maths.Normal(outward[i] - down);
        }
    }

    /// <summary>Takes back cloth that has passed a limb, such as a hand in front of it.</summary>
    void KeepBehindLimbs()
    {
        for (var i = 0; i < garment.Coarse.Count; i++)
        {
            var way = positions[i] - skinned[i];
            var steps = (int)(way.Length() / LimbSearchStep);
            for (var step = 0; step < steps; step++)
            {
                var position = (skinned[i] + way * (step / (float)steps)).AsVector3();
                var plane = contact.Surroundings!.PlaneAt(position, -outward[i]);
                if (plane == default || DepthIn(plane, position) < 0) continue;
                positions[i] = position.AsVector4();
                velocities[i] = default;
                break;
            }
        }
    }

    void Run(ClothGrid grid, float[] shares, int steps, float wind = 0)
    {
        var edges = Array.ConvertAll(grid.Edges, edge =>
            edge with { Length = MathF.Max(edge.Length, Vector4.Distance(skinned[edge.A], skinned[edge.B]) / LargestStretch) });
        for (var step = 0; step < steps; step++)
        {
            if (step % StepsPerContact == 0) FindContacts(grid.Count);
            Move(grid.Count, wind);
            for (var round = 0; round < StretchRounds; round++) KeepLengths(edges, StretchCompliance);
            KeepLengths(grid.Hems, HemCompliance);
            Unbend(grid, shares);
            Touch(grid.Count);
        }
    }

    /// <summary>Takes away dents by smoothing folds in their own direction, which leaves them sharp.</summary>
    /// <param name="shares">How much the neighbours of each particle count.</param>
    void SmoothFolds(float[] shares)
    {
        // Evenly spaced particles would bend the seams between them, so they keep the distances that the bones give them.
        garment.Fine.FindBends(skinned, changes, shares);
        for (var i = 0; i < changes.Length; i++)
        {
            var up = outward[i].AsVector4();
            changes[i] -= up * Vector4.Dot(changes[i], up);
        }
        for (var round = 0; round < FoldBlurRounds; round++)
        {
            garment.Fine.FindBends(positions, bends, shares);
            for (var i = 0; i < positions.Length; i++)
            {
                var beyondHem = MathF.Max(1 - 4 * garment.HemShares[i], 0);   // 0 near hems, whose seams would zigzag
                positions[i] += (bends[i] - changes[i]) * (beyondHem * MathF.Min(slack[i] / FreeSlack, 1));
            }
        }
    }

    /// <summary>Gives hems a flowing line. Their moves are smoothed, not their positions, so sleeves keep their width.</summary>
    void SmoothHems(Vector3[] settled)
    {
        Vector3[] moves = [.. settled.Select((position, i) => position - skinned[i].AsVector3())];
        garment.BlurWidely(moves, HemBlurRounds);
        for (var i = 0; i < settled.Length; i++)
            settled[i] = Vector3.Lerp(settled[i], skinned[i].AsVector3() + moves[i], garment.HemShares[i]);
        // Bones also put kinks into hems, between two legs. A blur takes these out, but makes hems narrower, by about as much as a second
        // one does again.
        Vector3[] once = [.. settled];
        garment.BlurWidely(once, HemLineRounds);
        Vector3[] twice = [.. once];
        garment.BlurWidely(twice, HemLineRounds);
        for (var i = 0; i < settled.Length; i++)
            settled[i] = Vector3.Lerp(settled[i], 2 * once[i] - twice[i], garment.HemShares[i]);
    }

    /// <summary>Makes folds higher, unless something presses on them.</summary>
    /// <param name="shares">How much the neighbours of each particle count, so that folds flow in their own direction.</param>
    void DeepenFolds(Vector3[] settled, float[] shares, float exaggeration)
    {
        Vector3[] moves = [.. settled.Select((position, i) => position - skinned[i].AsVector3())];
        Vector3[] means = [.. moves];
        garment.BlurWidely(means, FoldWidthRounds);
        var folds = new Vector4[settled.Length];
        for (var i = 0; i < folds.Length; i++) folds[i] = (moves[i] - means[i]).AsVector4();
        for (var round = 0; round < FlowRounds; round++)
        {
            garment.Fine.FindBends(folds, bends, shares);
            for (var i = 0; i < folds.Length; i++) folds[i] += bends[i];
        }
        for (var i = 0; i < settled.Length; i++)
        {
            var share = exaggeration * MathF.Min(slack[i] / HighFoldSlack, 1) * (1 - garment.HemShares[i]);
            var height = share * Math.Clamp(Vector3.Dot(folds[i].AsVector3(), outward[i]), -DeepestFold, DeepestFold);
            var place = settled[i] + outward[i] * height;
            if (height > 0) place = LieOn(outer[i], place + (down - outward[i] * Vector3.Dot(down, outward[i])) * (Overhang * height), Gap);
            settled[i] = place;
        }
    }

    /// <summary>Finds the body below settled cloth.</summary>
    void FindBody(Vector3[] settled)
    {
        for (var i = 0; i < settled.Length; i++) inner[i] = BodyAt(settled[i], i);
    }

    /// <summary>Moves settled cloth out of the body, together with the cloth around it.</summary>
    void LiftOff(Vector3[] settled)
    {
        var lifts = new Vector3[settled.Length];
        for (var round = 0; round <= LiftRounds; round++)
        {
            if (round > 0) garment.Blur(lifts, LiftBlurRounds);
            for (var i = 0; i < settled.Length; i++)
                lifts[i] = (LieOn(inner[i], settled[i] + lifts[i], gaps[i]) - settled[i]) * MathF.Min(slack[i] / FreeSlack, 1);
        }
        for (var i = 0; i < settled.Length; i++) settled[i] += lifts[i];
    }

    Vector4 BodyAt(Vector3 position, int i)
    {
        var layer = contact.Clothes.PlaneAt(position, supported[i]);
        // Only hems lie on the skin beyond them. Elsewhere, it belongs to other limbs.
        var bare = (garment.HemShares[i] > 0 ? contact.SkinBeyond ?? contact.Skin : contact.Skin).PlaneAt(position, outward[i], limbs[i]);
        // The upper ends of the clothes below turn inward, into the body.
        return layer == default || bare != default && DepthIn(bare, position) > DepthIn(layer, position) ? bare : layer;
    }

    void FindContacts(int count) => Parallel.ForEach(Partitioner.Create(0, count), range =>
    {
        for (var i = range.Item1; i < range.Item2; i++)
        {
            if (slack[i] == 0) continue;
            var position = positions[i].AsVector3();
            inner[i] = BodyAt(position, i);
            outer[i] = contact.Surroundings?.PlaneAt(position, -outward[i]) ?? default;
        }
    });

    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    void Move(int count, float wind)
    {
        var gravity = down.AsVector4() * (Gravity * StepSeconds * StepSeconds);
        for (var i = 0; i < count; i++)
        {
            before[i] = positions[i];
            var distance = inner[i] == default ? ClingDistance : Vector4.Dot(positions[i], inner[i]) - inner[i].W - gaps[i];
            var share = Math.Clamp(distance / ClingDistance, 0, 1);
            var acceleration = wind > 0 ? wind * MathF.Min(slack[i] / LooseSlack, 1) : -share * Cling;
            var push = outward[i].AsVector4() * (acceleration * StepSeconds * StepSeconds);
            positions[i] += (velocities[i] * Damping + gravity * (1 + HemWeight * garment.HemShares[i]) + push) * mobility[i];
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
                var move = along * ((length - link.Length) / (length * (movableA + movableB + compliance)) * Relaxation);
                position[link.A] = a - move * movableA;
                position[link.B] = b + move * movableB;
            }
    }

    /// <summary>Makes bends more even. Evenly round cloth keeps its shape.</summary>
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    void Unbend(ClothGrid grid, float[] shares)
    {
        grid.FindBends(positions, bends, shares);
        grid.FindBends(bends, changes, shares);
        for (var i = 0; i < grid.Count; i++) positions[i] -= changes[i] * (Unbending * mobility[i]);
    }

    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    void Touch(int count)
    {
        for (var i = 0; i < count; i++)
        {
            if (slack[i] == 0) continue;
            var position = PushOut(positions[i], before[i], seatPlane, Gap, LongestPush);
            position = PushOut(position, before[i], outer[i], Gap, LongestPush);
            // The last, because the body must never show.
            position = PushOut(position, before[i], inner[i], gaps[i], LongestPushOfBody);
            positions[i] = skinned[i] + Limit(position - skinned[i], slack[i]);
            velocities[i] = Limit(positions[i] - before[i], LongestMove);
        }
    }

    /// <summary>Moves a particle out of a surface, on which it hardly slides.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    static Vector4 PushOut(Vector4 position, Vector4 before, Vector4 plane, float gap, float longest)
    {
        var depth = plane.W + gap - Vector4.Dot(position, plane);
        if (depth <= 0 || plane == Vector4.Zero) return position;
        var normal = plane with { W = 0 };
        position += normal * MathF.Min(depth, longest);
        var slide = position - before;
        var friction = Friction * MathF.Min(depth / FullFrictionDepth, 1);
        return position - (slide - normal * Vector4.Dot(slide, normal)) * friction;
    }

    static float DepthIn(Vector4 plane, Vector3 position) => plane.W - Vector3.Dot(position, plane.AsVector3());

    static Vector3 LieOn(Vector4 plane, Vector3 position, float gap)
    {
        if (plane == default) return position;
        var normal = plane.AsVector3();
        return position + normal * Math.Clamp(DepthIn(plane, position) + gap, 0, LongestLift);
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    static Vector4 Limit(Vector4 move, float longest)
    {
        var squared = move.LengthSquared();
        return squared > longest * longest ? move * (longest / MathF.Sqrt(squared)) : move;
    }
}
