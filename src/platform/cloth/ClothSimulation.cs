using System.Collections.Concurrent;
using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.Intrinsics;

namespace Tovix.Platform;

/// <summary>
/// Lets a garment settle over a posed body, by extended position-based dynamics with one round for each of many short steps. The body moves
/// from its rest pose into the pose, as people do, and pulls the cloth along. Wide folds form on the coarse grid, and then their details on
/// the fine one.
/// </summary>
/// <remarks>
/// Cloth that can fold in several ways turns rounding errors into other folds. So that the same pose has the same folds on all computers,
/// the order of steps does not depend on threads, and no function is used whose last digits may differ, such as an exponential one.
/// </remarks>
sealed class ClothSimulation
{
    public const float CoarseStepSeconds = 0.0012f;
    public const float FineStepSeconds = 0.0008f;
    const int CoarseSteps = 250;   // at the end of the way
    const int FineSteps = 60;
    const int StepsPerContact = 31;
    const int StepsPerMoment = 16;  // on the way, where the body moves
    const float MomentSeconds = StepsPerMoment * CoarseStepSeconds;
    const float Gravity = 9.8f;
    const float Drag = 3;          // the share of its speed past the body that cloth loses each second
    const float Friction = 0.03f;
    const float Gap = 0.0035f;     // between the cloth and what it touches; like all lengths, in metres
    const float LargestDepth = 0.04f;   // Deeper cloth is on the other side of a limb.
    const float PushSpeed = 3.3f;       // at which cloth leaves the body
    const float PressSpeed = 1.1f;      // at which limbs press on it; more would leave pits below hands, and less would let them sink in
    const float LargestSpeed = 6;

    // The share of their distance along the body that neighbours keep. With less, cloth would pass through itself instead of folding.
    const float SmallestShare = 0.7f;

    const float HemSlide = 0.015f;   // how far a loose hem can slide off the body

    const float HeldReach = 0.01f;   // how far cloth can slip on which somebody sits
    const float ReachFromSeat = 0.5f;   // how much farther above, for each metre

    const int HemLineRounds = 2;     // More would let hems zigzag.
    const int SlideBlurRounds = 3;
    const float FreeSlack = 0.01f;   // Cloth with less, as beside a collar, is smoothed and lifted less.
    const float LongestLift = 0.02f;   // Surfaces of which little is near can be far off.
    const int LiftRounds = 2;
    const int LiftBlurRounds = 3;    // Without them, the edges of what lies below would show as ledges.

    /// <summary>The direction of edges on the body, and how long they have to stay in it.</summary>
    readonly record struct Span(Vector3Wide Direction, Vector256<float> Length);

    readonly Garment garment;
    readonly Vector4 down;
    readonly float? seat;
    Vector4 seatPlane = ContactSurface.Nowhere;   // until the body has sat down
    readonly Vector3[] outward;
    readonly Vector3[] supported;    // away from the clothes on which each can lie, such as the top of a raised thigh
    // Four numbers for each are faster to load than three.
    readonly Vector4[] skinned;
    readonly Vector4[] motions;      // the velocities of the body there
    readonly Vector4[] positions;
    readonly Vector4[] before;       // the last step
    readonly Vector4[] velocities;
    readonly Span[] spans;           // for each batch of edges
    readonly Vector4[] inner;        // The surfaces near each particle, as planes: the body,
    readonly Vector4[] outer;        // and what presses on the cloth from outside.
    readonly Vector4[] ends;         // the planes that hems do not pass on their way off the body
    readonly float[] reaches;        // how far each particle may leave the place where the bones put it

    BodyContact contact = null!;

    /// <param name="down">The direction of gravity.</param>
    /// <param name="seat">How far down the cloth can hang, or null for a figure that neither sits nor lies.</param>
    public ClothSimulation(Garment garment, Vector3 down, float? seat)
    {
        this.garment = garment;
        this.down = down.AsVector4();
        this.seat = seat;
        var count = (garment.Vertices.Length + Vector3Wide.Count - 1) / Vector3Wide.Count * Vector3Wide.Count;
        outward = new Vector3[count];
        supported = new Vector3[count];
        skinned = new Vector4[count];
        motions = new Vector4[count];
        positions = new Vector4[count];
        before = new Vector4[count];
        velocities = new Vector4[count];
        spans = new Span[garment.Fine.Fabric.Edges.Length];
        inner = new Vector4[count];
        outer = new Vector4[count];
        ends = new Vector4[count];
        Array.Fill(inner, ContactSurface.Nowhere);
        Array.Fill(outer, ContactSurface.Nowhere);
        reaches = new float[count];
        for (var i = 0; i < garment.Slack.Length; i++)
            if (garment.Fine.Fabric.Mobility[i] > 0) reaches[i] = garment.Slack[i];
    }

    /// <summary>Follows the body into the pose.</summary>
    /// <param name="way">The moments before the end.</param>
    /// <param name="end">Where the bones put the particles at the end.</param>
    public void Follow(BodyContact[] way, ContactPoint[] end)
    {
        for (var i = 0; i < garment.Coarse.Count; i++) positions[i] = way[0].Skinned[i].Position.AsVector4();
        for (var moment = 0; moment < way.Length; moment++)
        {
            MoveTo(way[moment]);
            var next = moment + 1 < way.Length ? way[moment + 1].Skinned : end;
            for (var i = 0; i < garment.Coarse.Count; i++) motions[i] = (next[i].Position.AsVector4() - skinned[i]) / MomentSeconds;
            Run(garment.Coarse, StepsPerMoment);
        }
        Array.Clear(motions);
    }

    /// <summary>Returns where the particles come to rest in the pose.</summary>
    public Vector3[] Settle(BodyContact end)
    {
        MoveTo(end);
        if (seat is { } depth) SitDown(depth);
        Run(garment.Coarse, CoarseSteps);
        if (garment.Fine != garment.Coarse)
        {
            for (var i = 0; i < garment.Coarse.Count; i++) positions[i] -= skinned[i];
            garment.FillMiddles(positions);
            garment.FillMiddles(velocities);
            for (var i = 0; i < positions.Length; i++) positions[i] += skinned[i];
            Run(garment.Fine, FineSteps);
        }
        var settled = Array.ConvertAll(positions[..garment.Vertices.Length], static p => p.AsVector3());
        SmoothHems(settled);
        EvenSlides(settled);
        FindContacts(garment.Fine.Fabric, settled);
        LiftOff(settled);
        return settled;
    }

    /// <summary>Lets the body hold the cloth on which it sits or lies.</summary>
    void SitDown(float depth)
    {
        seatPlane = new(-down.AsVector3(), -depth);
        for (var i = 0; i < garment.Vertices.Length; i++)
        {
            var height = MathF.Max(depth - Vector4.Dot(skinned[i], down), 0);
            reaches[i] = MathF.Min(reaches[i], HeldReach + ReachFromSeat * height);
        }
    }

    /// <summary>Gives hems a flowing line.</summary>
    void SmoothHems(Vector3[] settled)
    {
        // A blur makes hems narrower, by about as much as a second one does again.
        Vector3[] once = [.. settled];
        garment.BlurWidely(once, HemLineRounds);
        Vector3[] twice = [.. once];
        garment.BlurWidely(twice, HemLineRounds);
        for (var i = 0; i < settled.Length; i++)
            settled[i] = Vector3.Lerp(settled[i], 2 * once[i] - twice[i], garment.HemShares[i]);
    }

    /// <summary>Evens out how far the cloth has slid along itself. Otherwise, its seams would zigzag.</summary>
    void EvenSlides(Vector3[] settled)
    {
        Vector3[] slides = [.. settled.Select((position, i) => position - skinned[i].AsVector3())];
        Vector3[] even = [.. slides];
        garment.Blur(even, SlideBlurRounds);
        var normals = garment.NormalsAt(settled);
        for (var i = 0; i < settled.Length; i++)
        {
            if (garment.Slack[i] == 0) continue;
            var move = even[i] - slides[i];
            settled[i] += move - normals[i] * Vector3.Dot(move, normals[i]);
        }
    }

    /// <summary>Moves settled cloth out of the body, together with the cloth around it.</summary>
    void LiftOff(Vector3[] settled)
    {
        var lifts = new Vector3[settled.Length];
        for (var round = 0; round <= LiftRounds; round++)
        {
            if (round > 0) garment.Blur(lifts, LiftBlurRounds);
            for (var i = 0; i < settled.Length; i++)
                lifts[i] = (LieOn(inner[i], settled[i] + lifts[i], Gap) - settled[i]) * MathF.Min(garment.Slack[i] / FreeSlack, 1);
        }
        for (var i = 0; i < settled.Length; i++) settled[i] += lifts[i];
    }

    static Vector3 LieOn(Vector4 plane, Vector3 position, float gap)
    {
        var normal = plane.AsVector3();
        return position + normal * Math.Clamp(DepthIn(plane, position) + gap, 0, LongestLift);
    }

    void MoveTo(BodyContact next)
    {
        contact = next;
        for (var i = 0; i < next.Skinned.Length; i++)
        {
            skinned[i] = next.Skinned[i].Position.AsVector4();
            outward[i] = next.Skinned[i].Normal;
            supported[i] = Maths.Normal(outward[i] - down.AsVector3());
        }
    }

    void Run(ClothGrid grid, int steps)
    {
        var fabric = grid.Fabric;
        FindSpans(fabric);
        FindEnds(grid);
        for (var step = 0; step < steps; step++)
        {
            if (step % StepsPerContact == 0) FindContacts(fabric, Array.ConvertAll(positions, static p => p.AsVector3()));
            Move(fabric);
            Stretch(fabric);
            Bend(fabric);
            KeepApart(fabric);
            Touch(fabric, (step + 1) * fabric.StepSeconds);
        }
    }

    void FindContacts(Fabric fabric, Vector3[] places) => Parallel.ForEach(Partitioner.Create(0, fabric.Mobility.Length), range =>
    {
        for (var i = range.Item1; i < range.Item2; i++)
        {
            if (fabric.Mobility[i] == 0) continue;
            var position = places[i];
            var arm = contact.Skinned[i].Arm;
            var (layer, _) = contact.Clothes.PlanesAt(position, supported[i], arm);
            (var skin, outer[i]) = contact.Skin.PlanesAt(position, outward[i], arm);
            // The upper ends of the clothes below turn inward, into the body.
            inner[i] = DepthIn(skin, position) > DepthIn(layer, position) ? skin : layer;
        }
    });

    static float DepthIn(Vector4 plane, Vector3 position) => plane.W - Vector3.Dot(position, plane.AsVector3());

    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    void Move(Fabric fabric)
    {
        var seconds = fabric.StepSeconds;
        var fall = down * (Gravity * seconds * seconds);
        for (var i = 0; i < fabric.Mobility.Length; i++)
        {
            before[i] = positions[i];
            if (fabric.Mobility[i] == 0) positions[i] += motions[i] * seconds;
            else positions[i] += Vector4.Lerp(velocities[i], motions[i], Drag * seconds) * seconds + fall;
        }
    }

    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    unsafe void Stretch(Fabric fabric)
    {
        fixed (Vector4* position = positions)
            foreach (ref readonly var t in fabric.Triangles.AsSpan())
            {
                var a = Vector3Wide.Load(position, t.A);
                var b = Vector3Wide.Load(position, t.B);
                var c = Vector3Wide.Load(position, t.C);
                var across = (b - a) * t.AcrossB + (c - a) * t.AcrossC;
                var along = (b - a) * t.AlongB + (c - a) * t.AlongC;
                var acrossSquared = across.LengthSquared + Vector256.Create(1e-9f);
                var alongSquared = along.LengthSquared + Vector256.Create(1e-9f);
                var shear = t.ShearStiffness * 2 * Vector3Wide.Dot(across, along) / (acrossSquared + alongSquared);
                var moveAcross = across * (t.AcrossStiffness * Strain(acrossSquared)) + along * shear;
                var moveAlong = along * (t.AlongStiffness * Strain(alongSquared)) + across * shear;
                var moveB = moveAcross * t.AcrossB + moveAlong * t.AlongB;
                var moveC = moveAcross * t.AcrossC + moveAlong * t.AlongC;
                (a + (moveB + moveC) * t.MobilityA).Store(position, t.A);
                (b - moveB * t.MobilityB).Store(position, t.B);
                (c - moveC * t.MobilityC).Store(position, t.C);
            }
    }

    /// <summary>Returns which share of a stretch is too much. A small triangle that is torn long would fling its particles away.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    static Vector256<float> Strain(Vector256<float> squared)
    {
        var shrinking = Vector256<float>.One / Vector256.Sqrt(squared);
        return Vector256.MinNative(Vector256<float>.One - shrinking, shrinking);
    }

    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    unsafe void Bend(Fabric fabric)
    {
        fixed (Vector4* position = positions)
            foreach (ref readonly var h in fabric.Hinges.AsSpan())
            {
                var a = Vector3Wide.Load(position, h.A);
                var b = Vector3Wide.Load(position, h.B);
                var c = Vector3Wide.Load(position, h.C);
                var d = Vector3Wide.Load(position, h.D);
                var move = (a * h.ShareA + b * h.ShareB + c * h.ShareC + d * h.ShareD) * h.Stiffness;
                (a - move * h.GiveA).Store(position, h.A);
                (b - move * h.GiveB).Store(position, h.B);
                (c - move * h.GiveC).Store(position, h.C);
                (d - move * h.GiveD).Store(position, h.D);
            }
    }

    /// <summary>Lets the body carry loose hems, so that longer cloth gathers above them.</summary>
    void FindEnds(ClothGrid grid)
    {
        for (var i = 0; i < grid.Count; i++)
        {
            ends[i] = -ContactSurface.Nowhere;
            if (!grid.IsHem[i] || reaches[i] == 0) continue;
            var offTheBody = Vector4.Zero;
            foreach (var neighbour in grid.NeighboursOf(i))
                if (!grid.IsHem[neighbour]) offTheBody += skinned[i] - skinned[neighbour];
            var direction = Maths.Normal(offTheBody.AsVector3());
            ends[i] = new(direction, Vector3.Dot(direction, skinned[i].AsVector3()) + HemSlide);
        }
    }

    /// <summary>Once for all steps of a run, in which the body hardly moves.</summary>
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    unsafe void FindSpans(Fabric fabric)
    {
        fixed (Vector4* place = skinned)
            foreach (var (i, edge) in fabric.Edges.Index())
            {
                var onBody = Vector3Wide.Load(place, edge.B) - Vector3Wide.Load(place, edge.A);
                var length = Vector256.Sqrt(onBody.LengthSquared);
                var direction = onBody * (Vector256<float>.One / Vector256.MaxNative(length, Vector256.Create(1e-9f)));
                spans[i] = new(direction, SmallestShare * Vector256.MinNative(length, edge.Length));
            }
    }

    /// <summary>Keeps neighbours beside each other as on the body, so that cloth rises in folds where it is pushed together.</summary>
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    unsafe void KeepApart(Fabric fabric)
    {
        var edges = fabric.Edges;
        fixed (Vector4* position = positions)
            for (var i = 0; i < edges.Length; i++)
            {
                ref readonly var edge = ref edges[i];
                ref readonly var span = ref spans[i];
                var a = Vector3Wide.Load(position, edge.A);
                var b = Vector3Wide.Load(position, edge.B);
                var missing = span.Length - Vector3Wide.Dot(b - a, span.Direction);
                if (!Vector256.GreaterThanAny(missing, Vector256<float>.Zero)) continue;
                var move = span.Direction * (Vector256.MaxNative(missing, Vector256<float>.Zero) / 2);
                (a - move).Store(position, edge.A);
                (b + move).Store(position, edge.B);
            }
    }

    /// <param name="elapsed">The seconds since the body was where its surfaces are.</param>
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    unsafe void Touch(Fabric fabric, float elapsed)
    {
        var seconds = fabric.StepSeconds;
        var longestPush = Vector256.Create(PushSpeed * seconds);
        var longestPress = Vector256.Create(PressSpeed * seconds);
        var longestMove = Vector256.Create(LargestSpeed * seconds);
        var seatNormal = Vector3Wide.Create(seatPlane.AsVector3());
        var seatDistance = Vector256.Create(seatPlane.W);
        fixed (Vector4* position = positions, velocity = velocities, last = before, motion = motions, body = skinned)
        fixed (Vector4* innerPlane = inner, outerPlane = outer, endPlane = ends)
        fixed (float* reach = reaches)
            for (var i = 0; i < fabric.Mobility.Length; i += Vector3Wide.Count)
            {
                // Both as seen from the body.
                var way = Vector3Wide.Load(motion + i) * elapsed;
                var place = Vector3Wide.Load(position + i) - way;
                var start = Vector3Wide.Load(last + i) - Vector3Wide.Load(motion + i) * (elapsed - seconds);
                var outerNormal = Vector3Wide.Load(outerPlane + i, out var outerDistance);
                place = PushOut(place, ref start, outerNormal, outerDistance, longestPress);
                place = PushOut(place, ref start, seatNormal, seatDistance, longestPush);
                // The last, because the body must never show.
                var innerNormal = Vector3Wide.Load(innerPlane + i, out var innerDistance);
                place = PushOut(place, ref start, innerNormal, innerDistance, longestPush);
                var skinnedPlace = Vector3Wide.Load(body + i);
                place = skinnedPlace + Limit(place - skinnedPlace, Vector256.Load(reach + i));
                var endNormal = Vector3Wide.Load(endPlane + i, out var endDistance);
                place += way - endNormal * Vector256.MaxNative(Vector3Wide.Dot(place, endNormal) - endDistance, Vector256<float>.Zero);
                place.Store(position + i);
                (Limit(place - start - way + Vector3Wide.Load(motion + i) * seconds, longestMove) * (1 / seconds)).Store(velocity + i);
            }
    }

    /// <summary>Moves particles out of surfaces, on which they hardly slide.</summary>
    /// <param name="start">
    /// Where they were before the step. It moves along, so that a push gives them no speed. Otherwise, the body would throw the cloth off.
    /// </param>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    static Vector3Wide PushOut(Vector3Wide position, ref Vector3Wide start, Vector3Wide normal, Vector256<float> distance,
        Vector256<float> longest)
    {
        var depth = distance + Vector256.Create(Gap) - Vector3Wide.Dot(position, normal);
        if (!Vector256.GreaterThanAny(depth, Vector256<float>.Zero)) return position;
        var push = Vector256.MaxNative(Vector256.MinNative(depth, longest), Vector256<float>.Zero);
        push &= Vector256.LessThanOrEqual(depth, Vector256.Create(LargestDepth));
        var sinking = Vector256.MinNative(Vector3Wide.Dot(position - start, normal), Vector256<float>.Zero);
        start += normal * Vector256.MaxNative(push + sinking, Vector256<float>.Zero);
        position += normal * push;
        var slide = position - start;
        return position - Limit(slide - normal * Vector3Wide.Dot(slide, normal), push * Friction);
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    static Vector3Wide Limit(Vector3Wide move, Vector256<float> longest)
    {
        var length = Vector256.Sqrt(move.LengthSquared + Vector256.Create(1e-20f));
        return move * Vector256.MinNative(longest / length, Vector256<float>.One);
    }
}
