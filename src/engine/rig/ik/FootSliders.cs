using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>
/// The six sliders of one foot. While one is held its solver works; when the pointer is released the foot is handed back to the
/// handles.
/// </summary>
sealed class FootSliders(IKComponent rig, bool isRight)
{
    const string Spread = "开合度", Grip = "握合度", Rotation = "旋转", HeelUp = "脚后跟", Tiptoe = "脚尖", Instep = "脚背";
    const float Middle = 50;

    /// <summary>Where a tip goes when the toes grip, from its rest and as the toe base sees it, in metres.</summary>
    static readonly Vector3 gripWay = new(0, -0.0424f, -0.02f);
    static readonly float[] spreadDegrees = [-0.3f, -0.1f, 0, 0.3f, 0.1f];   // per percent: big, second, middle, little, fourth toe

    readonly Dictionary<string, float> values = [];
    readonly Chain?[] toes = [.. Enumerable.Range(0, 5).Select(i => rig.GetIK((isRight ? IKtype.RightFootFinger0 : IKtype.LeftFootFinger0) + i)?.ccd)];
    readonly Vector3[] tips = new Vector3[5];   // at rest, as the toe base sees them
    readonly Dictionary<Transform, Quaternion> left = [];   // the toes as the sliders left them last
    float grip, spread;
    bool isGripping;
    LegSolver? lifting;

    /// <summary>A slider is held.</summary>
    public bool IsBusy => isGripping || lifting != null;

    /// <summary>How far the sliders turn a muscle of this foot, from the middle.</summary>
    public IEnumerable<(int Muscle, float Offset)> Offsets => [(RotationMuscle, this[Rotation] - Middle), (HeelMuscle, this[HeelUp] - Middle)];

    int HeelMuscle => isRight ? 34 : 26;
    int RotationMuscle => HeelMuscle + 1;

    public float this[string slider]
    {
        get => values.TryGetValue(slider, out var value) ? value : slider is Spread or Grip ? 0 : Middle;
        set => values[slider] = value;
    }

    public void Move(string slider, float value)
    {
        this[slider] = value;
        switch (slider)
        {
            case Spread: SpreadToes(value); break;
            case Grip: GripToes(Math.Clamp(value / 100, 0, 1)); break;
            case Rotation: Turn(RotationMuscle, value); break;
            case HeelUp: Turn(HeelMuscle, value); break;
            case Tiptoe: Lift(isRight ? rig.fik.RightTiptoe : rig.fik.LeftTiptoe, value); break;
            case Instep: Lift(isRight ? rig.fik.RightInstep : rig.fik.LeftInstep, value); break;
        }
    }

    /// <summary>After the solver has had its turn.</summary>
    public void EndWhenReleased()
    {
        if (!IsBusy || Input.Touches.Length > 0 || Input.ButtonHeld(0)) return;
        LetToesGo();
        LetLegGo();
    }

    /// <summary>The toes as they are now count as those at rest, unless it was the sliders that put them so.</summary>
    public void Rest()
    {
        if (isGripping || left.Count > 0 && left.All(static joint => joint.Key.LocalRotation == joint.Value)) return;
        grip = 0;
        values.Remove(Grip);
        foreach (var toe in toes) toe?.Store();
        NoteTips();
    }

    void NoteTips()
    {
        for (var i = 0; i < toes.Length; i++)
            if (toes[i]?.Bones is [{ Parent: { } toeBase }, .., var tip]) tips[i] = toeBase.ToLocal(tip.Position);
        NoteToes();
    }

    void NoteToes()
    {
        foreach (var toe in toes)
            foreach (var joint in toe?.Bones ?? []) left[joint] = joint.LocalRotation;
    }

    void SpreadToes(float value)
    {
        var moved = value - spread;
        spread = value;
        for (var i = 0; i < toes.Length; i++)
        {
            if (toes[i] is not { } toe || toe.Bones[0] is not { Parent: { } toeBase } root) continue;
            toe.Restore();   // straight toes fan out, whatever the grip
            var up = Vector3.Transform(Vector3.UnitY, toeBase.Rotation * Quaternion.Inverse(rig.Figure.Rest(toeBase)));
            root.Rotation = Quaternion.Normalize(Maths.AngleAxis(moved * spreadDegrees[i] * (isRight ? 1 : -1), up) * root.Rotation);
            toe.Store();
        }
        NoteTips();
        if (grip > 0) GripToes(grip);
    }

    void GripToes(float share)
    {
        grip = share;
        for (var i = 0; i < toes.Length; i++)
        {
            if (toes[i] is not { } toe || toe.Bones[0].Parent is not { } toeBase) continue;
            (toe.RestoreFirst, toe.Weight) = (true, 1);   // from rest in every frame: the way there leaves no trace
            toe.Goal = toeBase.ToWorld(tips[i] + Vector3.Transform(gripWay * share, Quaternion.Inverse(rig.Figure.Rest(toeBase))));
        }
        isGripping = true;
    }

    void LetToesGo()
    {
        if (!isGripping) return;
        isGripping = false;
        foreach (var toe in toes)
            if (toe != null) (toe.RestoreFirst, toe.Weight) = (false, 0);
        NoteToes();
    }

    void Turn(int muscle, float value)
    {
        var pose = rig.GetHumanPose();
        pose[muscle] = MuscleSlider.Foot.Value(rig.fk.bindPose[muscle], value - Middle);
        rig.SetHumanPose(pose);
        rig.BodyChanged();
    }

    void Lift(LegSolver? leg, float value)
    {
        if (leg == null) return;
        if (lifting != leg) LetLegGo();   // tiptoe and instep have each their own idea of the foot at rest
        lifting = leg;
        leg.Enabled = true;
        leg.Heel = (value - Middle) / Middle;
    }

    void LetLegGo()
    {
        if (lifting == null) return;
        lifting.Enabled = false;
        lifting = null;
        rig.BodyChanged();
    }
}
