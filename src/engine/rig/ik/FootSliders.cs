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
    const float SliderCentre = 50;

    /// <summary>Where a tip goes when the toes grip, from its rest and as the toe base sees it, in metres.</summary>
    static readonly Vector3 GripOffset = new(0, -0.0424f, -0.02f);
    static readonly float[] SpreadDegrees = [-0.3f, -0.1f, 0, 0.3f, 0.1f];   // per percent: big, second, middle, little, fourth toe

    readonly Dictionary<string, float> values = [];
    readonly Chain?[] toes = [.. Enumerable.Range(0, 5).Select(i => rig.GetIK((isRight ? IKtype.RightFootFinger0 : IKtype.LeftFootFinger0) + i)?.ccd)];
    readonly Vector3[] restTips = new Vector3[5];   // at rest, as the toe base sees them
    readonly Dictionary<Transform, Quaternion> lastToeRotations = [];   // the toes as the sliders left them last
    float grip, spread;
    bool isGripping;
    LegSolver? activeLegSolver;

    /// <summary>A slider is held.</summary>
    public bool IsBusy => isGripping || activeLegSolver != null;

    /// <summary>How far the sliders turn a muscle of this foot, from the middle.</summary>
    public IEnumerable<(int Muscle, float Offset)> Offsets => [(RotationMuscle, this[Rotation] - SliderCentre), (HeelMuscle, this[HeelUp] - SliderCentre)];

    int HeelMuscle => isRight ? 34 : 26;
    int RotationMuscle => HeelMuscle + 1;

    public float this[string slider]
    {
        get => values.TryGetValue(slider, out var value) ? value : slider is Spread or Grip ? 0 : SliderCentre;
        set => values[slider] = value;
    }

    public void Move(string slider, float value)
    {
        this[slider] = value;
        switch (slider)
        {
            case Spread: SpreadToes(value); break;
            case Grip: GripToes(Math.Clamp(value / 100, 0, 1)); break;
            case Rotation: SetMuscle(RotationMuscle, value); break;
            case HeelUp: SetMuscle(HeelMuscle, value); break;
            case Tiptoe: SetHeel(isRight ? rig.fik.RightTiptoe : rig.fik.LeftTiptoe, value); break;
            case Instep: SetHeel(isRight ? rig.fik.RightInstep : rig.fik.LeftInstep, value); break;
        }
    }

    /// <summary>After the solver has had its turn.</summary>
    public void EndWhenReleased()
    {
        if (!IsBusy || Input.Touches.Length > 0 || Input.ButtonHeld(0)) return;
        ReleaseToes();
        ReleaseLeg();
    }

    /// <summary>The toes as they are now count as those at rest, unless it was the sliders that put them so.</summary>
    public void CaptureToeRestPose()
    {
        if (isGripping || lastToeRotations.Count > 0 && lastToeRotations.All(static joint => joint.Key.LocalRotation == joint.Value)) return;
        grip = 0;
        values.Remove(Grip);
        foreach (var toe in toes) toe?.Store();
        RecordTips();
    }

    void RecordTips()
    {
        for (var i = 0; i < toes.Length; i++)
            if (toes[i]?.Bones is [{ Parent: { } toeBase }, .., var tip]) restTips[i] = toeBase.ToLocal(tip.Position);
        RecordToeRotations();
    }

    void RecordToeRotations()
    {
        foreach (var toe in toes)
            foreach (var joint in toe?.Bones ?? []) lastToeRotations[joint] = joint.LocalRotation;
    }

    void SpreadToes(float value)
    {
        var delta = value - spread;
        spread = value;
        for (var i = 0; i < toes.Length; i++)
        {
            if (toes[i] is not { } toe || toe.Bones[0] is not { Parent: { } toeBase } root) continue;
            toe.Restore();   // straight toes fan out, whatever the grip
            var up = Vector3.Transform(Vector3.UnitY, toeBase.Rotation * Quaternion.Inverse(rig.Figure.Rest(toeBase)));
            root.Rotation = Quaternion.Normalize(Maths.AngleAxis(delta * SpreadDegrees[i] * (isRight ? 1 : -1), up) * root.Rotation);
            toe.Store();
        }
        RecordTips();
        if (grip > 0) GripToes(grip);
    }

    void GripToes(float amount)
    {
        grip = amount;
        for (var i = 0; i < toes.Length; i++)
        {
            if (toes[i] is not { } toe || toe.Bones[0].Parent is not { } toeBase) continue;
            (toe.RestoreFirst, toe.Weight) = (true, 1);   // from rest in every frame: the way there leaves no trace
            toe.Goal = toeBase.ToWorld(restTips[i] + Vector3.Transform(GripOffset * amount, Quaternion.Inverse(rig.Figure.Rest(toeBase))));
        }
        isGripping = true;
    }

    void ReleaseToes()
    {
        if (!isGripping) return;
        isGripping = false;
        foreach (var toe in toes)
            if (toe != null) (toe.RestoreFirst, toe.Weight) = (false, 0);
        RecordToeRotations();
    }

    void SetMuscle(int muscle, float value)
    {
        var pose = rig.GetHumanPose();
        pose[muscle] = MuscleSlider.Foot.Value(rig.fk.bindPose[muscle], value - SliderCentre);
        rig.SetHumanPose(pose);
        rig.BodyChanged();
    }

    void SetHeel(LegSolver? leg, float value)
    {
        if (leg == null) return;
        if (activeLegSolver != leg) ReleaseLeg();   // tiptoe and instep have each their own idea of the foot at rest
        activeLegSolver = leg;
        leg.Enabled = true;
        leg.Heel = (value - SliderCentre) / SliderCentre;
    }

    void ReleaseLeg()
    {
        if (activeLegSolver == null) return;
        activeLegSolver.Enabled = false;
        activeLegSolver = null;
        rig.BodyChanged();
    }
}
