using System.Numerics;

namespace Tovix.Platform;

/// <summary>A row of bones whose tip follows a goal: the spine, a finger, a toe.</summary>
public sealed class Chain
{
    readonly Joints joints;
    readonly int[] bones;
    readonly Quaternion[] stored;
    readonly BodySolver solver;
    readonly bool even;
    float weight;
    bool enabled = true;
    Vector3? goal;

    /// <param name="even">The spine: each share counts against those nearer to the root, which gives an even curve.</param>
    internal Chain(BodySolver solver, Joints joints, int[] bones, float[] shares, bool even)
    {
        (this.solver, this.joints, this.bones, this.even, Shares) = (solver, joints, bones, even, shares);
        stored = new Quaternion[bones.Length];
        Bones = [.. bones.Select(b => joints.Bones[b])];
        Store();
    }

    /// <summary>Root first; the last is the tip.</summary>
    public IReadOnlyList<Transform> Bones { get; }
    /// <summary>How much of the way to the goal each bone takes at a time.</summary>
    public float[] Shares { get; }

    /// <summary>A place in the world. One that is not finite leaves the last.</summary>
    public Vector3? Goal
    {
        get => goal;
        set { if (value is not { } place || Maths.IsFinite(place)) goal = value; }
    }

    public float Weight
    {
        get => weight;
        set
        {
            if (even && weight == 0 && value > 0) solver.Store();
            weight = value > 0 ? Math.Min(value, 1) : 0;
            solver.Count();
        }
    }

    public bool Enabled
    {
        get => enabled;
        set { enabled = value; solver.Count(); }
    }

    /// <summary>Metres that the tip must still move in a pass for another one to follow.</summary>
    public float Tolerance { get; set; } = 0.2f;
    public int Passes { get; set; } = 4;
    public bool RestoreFirst { get; set; }

    internal bool Driven => enabled && weight > 0;

    public void Store()
    {
        for (var i = 0; i < bones.Length; i++) stored[i] = Bones[i].LocalRotation;
    }

    public void Restore()
    {
        for (var i = 0; i < bones.Length; i++) Bones[i].LocalRotation = stored[i];
    }

    /// <summary>For chains that solve on their own; the spine takes part in the solve of the body.</summary>
    internal void Run()
    {
        if (RestoreFirst) Restore();
        joints.Read();
        Solve(1);
        for (var i = 0; i < bones.Length; i++) Bones[i].LocalRotation = joints.Skeleton.LocalRotation[bones[i]];
    }

    internal void Solve(float scale)
    {
        if (goal is not { } to || bones.Length < 2) return;
        var s = joints.Skeleton;
        var tip = bones[^1];
        for (var pass = 0; pass < Passes; pass++)
        {
            var before = s.Position[tip];
            for (var i = bones.Length - 2; i >= 0; i--)
            {
                var (bone, share) = (bones[i], ShareOf(i) * weight * scale);
                if (share <= 0) continue;
                var turn = Maths.FromTo(s.Position[tip] - s.Position[bone], to - s.Position[bone]);
                s.Turn(bone, Turns.Mix(Quaternion.Identity, turn, share) * s.Rotation[bone]);
                s.Update(bones.AsSpan(i));
            }
            if ((s.Position[tip] - before).Length() < Math.Max(Tolerance, 1e-6f)) return;
        }
    }

    float ShareOf(int index)
    {
        if (!even) return Shares[index];
        var sum = 0f;
        for (var i = 0; i <= index; i++) sum += Shares[i];
        return sum > 0 ? Shares[index] / sum : 0;
    }
}
