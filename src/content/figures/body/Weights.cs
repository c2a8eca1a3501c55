using System.Numerics;

namespace Tovix.Content;

/// <summary>
/// Computes skin weights from the hips outward. Soft planes at each joint decide what fraction of a bone's weight passes to its child, and
/// a bone keeps what its children do not take.
/// </summary>
sealed class Weights
{
    const int MaxBonesPerVertex = 4;

    readonly Rig rig;
    readonly Anatomy anatomy;
    // Per bone, the fraction that passes its joint at a position. Only the jaw uses the vertex index.
    readonly Func<Vector3, int, float>[] passes;
    readonly List<int>[] children;

    public Weights(RecipeNode recipe, Anatomy anatomy, Rig rig, Func<int, float> jaw)
    {
        this.rig = rig;
        this.anatomy = anatomy;
        var planes = recipe.List("skin")
            .ToDictionary(e => e.Text("joint")!, e => Planes(anatomy.At(e.Text("joint")), e.Numbers("planes")!));
        passes = [.. rig.Bones.Take(rig.SkeletonSize).Select(bone =>
            bone.Joint == "Jaw" ? (_, vertex) => jaw(vertex)
            : anatomy.Digits.FirstOrDefault(d => bone.Joint.StartsWith(d.Name)) is { } digit ? Knuckle(digit, bone.Joint[^1] - '1')
            : planes.GetValueOrDefault(bone.Joint, static (_, _) => 0))];
        children = [.. Enumerable.Range(0, rig.SkeletonSize)
            .Select(b => Enumerable.Range(0, rig.SkeletonSize).Where(c => rig.Bones[c].Parent == b).ToList())];
    }

    /// <summary>Returns up to four bones with their weights, largest first.</summary>
    public (int Bone, float Share)[] At(Vector3 position, int vertex)
    {
        var shares = new float[rig.Bones.Count];
        shares[0] = 1;
        for (var b = 1; b < rig.SkeletonSize; b++)
        {
            var bone = rig.Bones[b];
            if (shares[bone.Parent] <= 0) continue;
            var p = position with { X = bone.Side == 0 ? MathF.Abs(position.X) : position.X * bone.Side };
            if (p.X > -12) shares[b] = shares[bone.Parent] * passes[b](p, vertex);
        }
        for (var b = 0; b < rig.SkeletonSize; b++)
        {
            if (shares[b] <= 0) continue;
            var given = 0f;
            foreach (var child in children[b]) given += shares[child];
            if (given > shares[b])
            {
                foreach (var child in children[b]) Scale(shares, child, shares[b] / given);
                given = shares[b];
            }
            shares[b] -= given;   // Children are visited later, so their weights still include their descendants'.
        }
        foreach (var bend in rig.Bends) DistributeBend(shares, bend);
        foreach (var twist in rig.Twists) DistributeTwist(shares, twist, position);

        // Subtracting the first weight that does not fit fades bones out. Dropping it alone would leave a step in the bent skin.
        var excess = shares.OrderDescending().ElementAt(MaxBonesPerVertex);
        var largest = shares.Select((share, bone) => (Bone: bone, Share: share - excess)).Where(s => s.Share > 0.01f)
            .OrderByDescending(s => s.Share).ToArray();
        var sum = largest.Sum(s => s.Share);
        return [.. largest.Select(s => (s.Bone, s.Share / sum))];
    }

    /// <summary>Hair follows the head, but where it lies on the nape it stays with the skin, which would otherwise come through.</summary>
    /// <param name="heightCm">The distance above the skin.</param>
    public (int Bone, float Share)[] OfHair(Vector3 position, float heightCm)
    {
        var head = rig["Head"];
        var share = float.Lerp(passes[head](position, 0), 1, Ease.SmoothStep((heightCm - 0.8f) / 2));
        return [(head, share), (rig.Bones[head].Parent, 1 - share)];
    }

    void Scale(float[] shares, int bone, float factor)
    {
        shares[bone] *= factor;
        foreach (var child in children[bone]) Scale(shares, child, factor);
    }

    /// <summary>
    /// Moves the weight that a bone and its parent have in common to the helper between them. Blending the two directly would cut across
    /// the bend and flatten it.
    /// </summary>
    void DistributeBend(float[] shares, Helper bend)
    {
        const float Rounding = 0.03f;   // With the exact minimum of the two weights, the skin would have a ridge where they are equal.
        var parent = rig.Bones[bend.Of].Parent;
        var total = shares[parent] + shares[bend.Of];
        if (shares[parent] <= 0 || shares[bend.Of] <= 0) return;
        var difference = (shares[parent] - shares[bend.Of]) / total;
        var common = total * (1 - MathF.Sqrt(float.Lerp(difference * difference, 1, Rounding))) / 2;
        shares[parent] -= common;
        shares[bend.Of] -= common;
        shares[bend.Bone] = 2 * common;
    }

    /// <summary>Divides a limb's weight between the two twist bones on either side of the vertex.</summary>
    void DistributeTwist(float[] shares, Rig.Twist twist, Vector3 position)
    {
        var share = shares[twist.Bone];
        if (share <= 0) return;
        var from = rig.Bones[twist.Bone].At;
        var to = rig.Bones[twist.Next].At;
        var along = Vector3.Dot(position - from, to - from) / (to - from).LengthSquared();
        var reached = Math.Clamp((along - twist.Start) / (twist.End - twist.Start), 0, 1);
        shares[twist.Bone] = 0;
        var i = 0;
        while (i < twist.Stops.Length - 2 && reached > twist.Stops[i + 1].Share) i++;
        var near = twist.Stops[i];
        var far = twist.Stops[i + 1];
        var t = Math.Clamp((reached - near.Share) / (far.Share - near.Share), 0, 1);
        shares[near.Bone] += share * (1 - t);
        shares[far.Bone] += share * t;
    }

    /// <summary>Each plane is seven numbers: its normal, its offset from the joint, and half the width of the blend.</summary>
    static Func<Vector3, int, float> Planes(Vector3 joint, float[] numbers)
    {
        var planes = numbers.Chunk(7).Select(n =>
            (Normal: Vector3.Normalize(new(n[0], n[1], n[2])), Point: joint + new Vector3(n[3], n[4], n[5]), Half: n[6])).ToArray();
        return (p, _) =>
        {
            var share = 1f;
            foreach (var plane in planes) share *= Ease.SmootherStep(0.5f + 0.5f * Vector3.Dot(p - plane.Point, plane.Normal) / plane.Half);
            return share;
        };
    }

    /// <summary>A plane that bisects the angle of a finger joint. At the palm, the fingers share the weight by proximity.</summary>
    Func<Vector3, int, float> Knuckle(Digit digit, int joint)
    {
        if (joint == 3) return static (_, _) => 0;   // The fingertip has no weight.
        var at = digit[joint].AsVector3();
        var direction = Vector3.Normalize(digit[joint + 1].AsVector3() - at);
        if (joint > 0) direction = Vector3.Normalize(direction + Vector3.Normalize(at - digit[joint - 1].AsVector3()));
        var thumb = digit.Name == "HandThumb";
        var (offset, half) = joint > 0 ? (0, 0.95f) : thumb ? (0.6f, 1.6f) : (0.25f, 1.15f);
        half *= digit[joint].W;
        return (p, _) =>
        {
            var share = Ease.SmootherStep(0.5f + 0.5f * (Vector3.Dot(p - at, direction) - offset) / half);
            if (joint > 0 || share == 0) return share;
            return share * (thumb ? ThumbShare(digit, p) : Proximity(digit, p));
        };
    }

    /// <summary>Stretches the web between the thumb and the index finger evenly. It would fold sharply otherwise.</summary>
    float ThumbShare(Digit thumb, Vector3 p)
    {
        const float Web = 4.5f;
        var wrist = anatomy.At("Hand");
        var index = anatomy.Digits.First(static d => d.Name == "HandIndex");
        var bone = index[0].AsVector3() - wrist;
        var along = Math.Clamp(Vector3.Dot(p - wrist, bone) / bone.LengthSquared(), 0, 1);
        var toIndex = MathF.Min(index.DistanceTo(p), (p - wrist - bone * along).Length() - index[0].W);
        return Ease.SmoothStep(0.75f + (toIndex - thumb.DistanceTo(p)) / Web);
    }

    /// <summary>Fingers share the skin between them up to the web. Beyond it they nearly touch, but move alone.</summary>
    float Proximity(Digit digit, Vector3 p)
    {
        var knuckle = digit[0].AsVector3();
        // Toes are joined for a longer way, as parts of their radius.
        var web = digit.Limb == "Foot" ? 2.2f : 0.75f;
        var beyondWeb = Vector3.Dot(p - knuckle, Vector3.Normalize(digit[1].AsVector3() - knuckle)) - web * digit[0].W;
        var width = float.Lerp(0.75f, 0.08f, Ease.SmoothStep(1.6f * beyondWeb / digit[0].W));
        var own = 0f;
        var sum = 0f;
        var best = float.MaxValue;
        foreach (var other in anatomy.Digits)
            if (other.Limb == digit.Limb) best = MathF.Min(best, other.DistanceTo(p));
        foreach (var other in anatomy.Digits)
        {
            if (other.Limb != digit.Limb) continue;
            var near = Ease.SmoothStep(1 - (other.DistanceTo(p) - best) / width);
            sum += near;
            if (other == digit) own = near;
        }
        return own / sum;
    }
}
