using System.Numerics;

namespace Tovix.Content;

/// <summary>
/// How the skin hangs on the bones. Soft planes at every joint tell how much of what a bone has got goes on to the next,
/// from the hips outward; a bone keeps what its children leave.
/// </summary>
sealed class Weights
{
    const int Most = 4;   // bones a vertex

    readonly Rig rig;
    readonly Anatomy anatomy;
    readonly Func<Vector3, int, float>[] passes;   // by bone: the share that comes through its joint; the vertex for the jaw
    readonly List<int>[] children;

    public Weights(Entry recipe, Anatomy anatomy, Rig rig, Func<int, float> jaw)
    {
        (this.rig, this.anatomy) = (rig, anatomy);
        var planes = recipe.List("skin").ToDictionary(e => e.Text("joint")!, e => Planes(anatomy.At(e.Text("joint")), e.Numbers("planes")!));
        passes = [.. rig.Bones.Take(rig.SkeletonSize).Select(bone =>
            bone.Joint == "Jaw" ? (_, vertex) => jaw(vertex)
            : anatomy.Digits.FirstOrDefault(d => bone.Joint.StartsWith(d.Name)) is { } digit ? Knuckle(digit, bone.Joint[^1] - '1')
            : planes.GetValueOrDefault(bone.Joint, static (_, _) => 0))];
        children = [.. Enumerable.Range(0, rig.SkeletonSize).Select(b => Enumerable.Range(0, rig.SkeletonSize).Where(c => rig.Bones[c].Parent == b).ToList())];
    }

    /// <summary>Up to four bones with their shares, the largest first.</summary>
    public (int Bone, float Share)[] At(Vector3 place, int vertex)
    {
        var shares = new float[rig.Bones.Count];
        shares[0] = 1;
        for (var b = 1; b < rig.SkeletonSize; b++)
        {
            var bone = rig.Bones[b];
            if (shares[bone.Parent] <= 0) continue;
            var p = place with { X = bone.Side == 0 ? MathF.Abs(place.X) : place.X * bone.Side };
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
            shares[b] -= given;   // children come later: theirs are still whole
        }
        foreach (var twist in rig.Twists) Spread(shares, twist, place);

        var largest = shares.Select((share, bone) => (Bone: bone, Share: share)).Where(s => s.Share > 0.01f).OrderByDescending(s => s.Share).Take(Most).ToArray();
        var sum = largest.Sum(s => s.Share);
        return [.. largest.Select(s => (s.Bone, s.Share / sum))];
    }

    void Scale(float[] shares, int bone, float factor)
    {
        shares[bone] *= factor;
        foreach (var child in children[bone]) Scale(shares, child, factor);
    }

    /// <summary>A limb's own share goes to the two stops between which the vertex lies.</summary>
    void Spread(float[] shares, Rig.Twist twist, Vector3 place)
    {
        var share = shares[twist.Bone];
        if (share <= 0) return;
        var (from, to) = (rig.Bones[twist.Bone].At, rig.Bones[twist.Next].At);
        var along = Vector3.Dot(place - from, to - from) / (to - from).LengthSquared();
        var reached = Math.Clamp((along - twist.Start) / (twist.End - twist.Start), 0, 1);
        shares[twist.Bone] = 0;
        var i = 0;
        while (i < twist.Stops.Length - 2 && reached > twist.Stops[i + 1].Share) i++;
        var (near, far) = (twist.Stops[i], twist.Stops[i + 1]);
        var part = Math.Clamp((reached - near.Share) / (far.Share - near.Share), 0, 1);
        shares[near.Bone] += share * (1 - part);
        shares[far.Bone] += share * part;
    }

    /// <summary>Normal, offset from the joint, half width: seven numbers a plane.</summary>
    static Func<Vector3, int, float> Planes(Vector3 joint, float[] numbers)
    {
        var planes = numbers.Chunk(7).Select(n => (Normal: Vector3.Normalize(new(n[0], n[1], n[2])), Point: joint + new Vector3(n[3], n[4], n[5]), Half: n[6])).ToArray();
        return (p, _) =>
        {
            var share = 1f;
            foreach (var plane in planes) share *= Ease.Softer(0.5f + 0.5f * Vector3.Dot(p - plane.Point, plane.Normal) / plane.Half);
            return share;
        };
    }

    /// <summary>A plane across the finger, halfway between the bones that meet there. At the palm the fingers share by nearness.</summary>
    Func<Vector3, int, float> Knuckle(Digit digit, int joint)
    {
        if (joint == 3) return static (_, _) => 0;   // the tip carries nothing
        var at = digit[joint].AsVector3();
        var way = Vector3.Normalize(digit[joint + 1].AsVector3() - at);
        if (joint > 0) way = Vector3.Normalize(way + Vector3.Normalize(at - digit[joint - 1].AsVector3()));
        var thumb = digit.Name == "HandThumb";
        var (further, half) = joint > 0 ? (0, 0.95f) : thumb ? (0.6f, 1.6f) : (0.25f, 1.15f);
        half *= digit[joint].W;
        return (p, _) =>
        {
            var share = Ease.Softer(0.5f + 0.5f * (Vector3.Dot(p - at, way) - further) / half);
            return joint == 0 && share > 0 ? share * Nearness(digit, p) : share;
        };
    }

    float Nearness(Digit digit, Vector3 p)
    {
        var (own, sum, best) = (0f, 0f, float.MaxValue);
        foreach (var other in anatomy.Digits)
            if (other.Limb == digit.Limb) best = MathF.Min(best, Away(other, p));
        foreach (var other in anatomy.Digits)
        {
            if (other.Limb != digit.Limb) continue;
            var near = Ease.Soft(1 - (Away(other, p) - best) / 0.75f);
            sum += near;
            if (other == digit) own = near;
        }
        return own / sum;
    }

    static float Away(Digit digit, Vector3 p)
    {
        var least = float.MaxValue;
        for (var i = 0; i < 3; i++)
        {
            var (from, to) = (digit[i], digit[i + 1]);
            var way = (to - from).AsVector3();
            var along = Math.Clamp(Vector3.Dot(p - from.AsVector3(), way) / way.LengthSquared(), 0, 1);
            var nearest = Vector4.Lerp(from, to, along);
            least = MathF.Min(least, (p - nearest.AsVector3()).Length() - nearest.W);
        }
        return least;
    }
}
