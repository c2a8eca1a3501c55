using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>
/// The six sliders of one foot. A slider's solver runs while the slider is dragged; releasing the pointer returns control to the
/// handles.
/// </summary>
sealed class FootSliders(IKComponent rig, bool isRight)
{
    const string Spread = "开合度";
    const string Grip = "握合度";
    const string Rotation = "旋转";
    const string HeelUp = "脚后跟";
    const string Tiptoe = "脚尖";
    const string Instep = "脚背";
    const float SliderCentre = 50;

    /// <summary>How far a toe tip moves from rest at full grip, in metres in the toe base's rest frame.</summary>
    static readonly Vector3 GripOffset = new(0, -0.0424f, -0.02f);
    // Degrees per percent, for the big, second, middle, little and fourth toe.
    static readonly float[] SpreadDegrees = [-0.3f, -0.1f, 0, 0.3f, 0.1f];

    readonly Dictionary<string, float> values = [];
    readonly Chain?[] toes =
        [.. Enumerable.Range(0, 5).Select(i => rig.GetIK((isRight ? IKtype.RightFootFinger0 : IKtype.LeftFootFinger0) + i)?.ccd)];
    readonly Vector3[] restTips = new Vector3[5];   // in the toe base's local space
    readonly Dictionary<Transform, Quaternion> lastToeRotations = [];   // as the sliders last set them
    float grip;
    float spread;
    bool isGripping;
    LegSolver? activeLegSolver;

    /// <summary>Whether a slider is being dragged.</summary>
    public bool IsBusy => isGripping || activeLegSolver != null;

    /// <summary>The muscles that this foot's sliders drive, with each slider's offset from its centre.</summary>
    public IEnumerable<(int Muscle, float Offset)> Offsets =>
        [(RotationMuscle, this[Rotation] - SliderCentre), (HeelMuscle, this[HeelUp] - SliderCentre)];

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

    /// <summary>Call this after the solver has run.</summary>
    public void EndWhenReleased()
    {
        if (!IsBusy || Input.Touches.Length > 0 || Input.ButtonHeld(0)) return;
        ReleaseToes();
        ReleaseLeg();
    }

    /// <summary>Takes the toes' current pose as their rest pose, unless the sliders produced it.</summary>
    public void CaptureToeRestPose()
    {
        if (isGripping || lastToeRotations.Count > 0 && lastToeRotations.All(static joint => joint.Key.LocalRotation == joint.Value))
            return;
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
            toe.Restore();   // spread the straight toes, regardless of the grip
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
            toe.RestoreFirst = true;   // solve from rest every frame, so that errors do not accumulate
            toe.Weight = 1;
            toe.Goal = toeBase.ToWorld(restTips[i] + Vector3.Transform(GripOffset * amount, Quaternion.Inverse(rig.Figure.Rest(toeBase))));
        }
        isGripping = true;
    }

    void ReleaseToes()
    {
        if (!isGripping) return;
        isGripping = false;
        foreach (var toe in toes)
            if (toe != null)
            {
                toe.RestoreFirst = false;
                toe.Weight = 0;
            }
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
        if (activeLegSolver != leg) ReleaseLeg();   // tiptoe and instep each have their own base pose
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
