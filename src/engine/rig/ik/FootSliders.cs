using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>
/// The six sliders of one foot. The toe sliders turn joints directly. The leg's solver runs while the tiptoe or instep slider is
/// dragged; releasing the pointer returns control to the handles.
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

    const float RoundingDegrees = 0.1f;

    // Degrees per percent, for the joints of a toe from its base outward.
    static readonly float[] GripDegrees = [0.3f, 0.4f, 0.35f];
    // Degrees per percent, for the big, second, middle, little and fourth toe.
    static readonly float[] SpreadDegrees = [-0.3f, -0.1f, 0, 0.3f, 0.1f];

    readonly Dictionary<string, float> values = [];
    readonly Chain?[] toes =
        [.. Enumerable.Range(0, 5).Select(i => rig.GetIK((isRight ? IKtype.RightFootFinger0 : IKtype.LeftFootFinger0) + i)?.ccd)];
    readonly Dictionary<Transform, Quaternion> lastToeRotations = [];   // as the sliders last set them
    float grip;
    float spread;
    LegSolver? activeLegSolver;

    /// <summary>Whether a slider is being dragged.</summary>
    public bool IsBusy => activeLegSolver != null;

    /// <summary>The sliders that drive a muscle.</summary>
    (string Slider, int Muscle)[] MuscleSliders => [(Rotation, RotationMuscle), (HeelUp, HeelMuscle)];

    int HeelMuscle => isRight ? 34 : 26;
    int RotationMuscle => HeelMuscle + 1;
    LegSolver? TiptoeSolver => isRight ? rig.fik.RightTiptoe : rig.fik.LeftTiptoe;
    LegSolver? InstepSolver => isRight ? rig.fik.RightInstep : rig.fik.LeftInstep;

    public float this[string slider]
    {
        get => values.TryGetValue(slider, out var value) ? value : RestOf(slider);
        set => values[slider] = value;
    }

    static float RestOf(string slider) => slider is Spread or Grip ? 0 : SliderCentre;

    /// <summary>The sliders that are not at rest, with the prefix before their names.</summary>
    public IEnumerable<KeyValuePair<string, float>> Moved(string prefix) => values
        .Where(static slider => slider.Value != RestOf(slider.Key))
        .Select(slider => KeyValuePair.Create(prefix + slider.Key, slider.Value));

    /// <summary>Takes the positions of the sliders with that prefix as the ones that produced the foot's current pose.</summary>
    public void Assume(IReadOnlyDictionary<string, float> sliders, string prefix)
    {
        values.Clear();
        foreach (var slider in (string[])[Spread, Grip, Rotation, HeelUp, Tiptoe, Instep])
            if (sliders.TryGetValue(prefix + slider, out var value)) values[slider] = value;
        grip = this[Grip];
        spread = this[Spread];
        RecordToeRotations();
        TiptoeSolver?.AssumeHeel(HeelOf(this[Tiptoe]));
        InstepSolver?.AssumeHeel(HeelOf(this[Instep]));
    }

    /// <summary>Replaces the muscles of the current pose by those that they would have with all sliders at rest.</summary>
    public void Rebase(HumanPose current, HumanPose last)
    {
        foreach (var (slider, muscle) in MuscleSliders)
            if (this[slider] == SliderCentre) continue;
            else if (MuscleSlider.Foot.Rest(current[muscle], this[slider] - SliderCentre, last[muscle]) is { } rest) current[muscle] = rest;
            else values.Remove(slider);
    }

    /// <summary>Returns the sliders to rest if another pose has moved the foot.</summary>
    public void LeaveToPose(HumanPose current, HumanPose last)
    {
        if (!MuscleSliders.All(s => MuscleSlider.Foot.Gives(current[s.Muscle], this[s.Slider] - SliderCentre, last[s.Muscle])))
            Assume(new Dictionary<string, float>(), "");
    }

    static float HeelOf(float value) => (value - SliderCentre) / SliderCentre;

    public void Move(string slider, float value)
    {
        this[slider] = value;
        switch (slider)
        {
            case Spread: SpreadToes(value); break;
            case Grip: GripToes(Math.Clamp(value, 0, 100)); break;
            case Rotation: SetMuscle(RotationMuscle, value); break;
            case HeelUp: SetMuscle(HeelMuscle, value); break;
            case Tiptoe: SetHeel(TiptoeSolver, value); break;
            case Instep: SetHeel(InstepSolver, value); break;
        }
    }

    /// <summary>Call this after the solver has run.</summary>
    public void EndWhenReleased()
    {
        if (!IsBusy || Input.Touches.Length > 0 || Input.ButtonHeld(0)) return;
        ReleaseLeg();
    }

    /// <summary>Takes the toes' current pose as their rest pose, unless the sliders produced it.</summary>
    public void CaptureToeRestPose()
    {
        if (lastToeRotations.All(static joint => Maths.Angle(joint.Key.LocalRotation, joint.Value) < RoundingDegrees)) return;
        grip = spread = 0;
        values.Remove(Grip);
        values.Remove(Spread);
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
            var up = Vector3.Transform(Vector3.UnitY, toeBase.Rotation * Quaternion.Inverse(rig.Figure.Rest(toeBase)));
            root.Rotation = Quaternion.Normalize(Maths.AngleAxis(delta * SpreadDegrees[i] * (isRight ? 1 : -1), up) * root.Rotation);
        }
        RecordToeRotations();
    }

    // Not solved toward a goal for the tips: many poses reach the same goal, so the toes would not straighten again.
    void GripToes(float value)
    {
        var delta = value - grip;
        grip = value;
        foreach (var toe in toes)
            for (var i = 0; i < GripDegrees.Length && i < toe?.Bones.Count - 1; i++)
            {
                var joint = toe!.Bones[i];
                var across = Vector3.Transform(Vector3.UnitX, Quaternion.Inverse(rig.Figure.Rest(joint)));
                joint.LocalRotation = Quaternion.Normalize(joint.LocalRotation * Maths.AngleAxis(delta * GripDegrees[i], across));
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
        leg.Heel = HeelOf(value);
    }

    void ReleaseLeg()
    {
        if (activeLegSolver == null) return;
        activeLegSolver.Enabled = false;
        activeLegSolver = null;
        rig.BodyChanged();
    }
}
