using RuruzAdi;
using Tovix.Platform;

namespace Tovix3;

/// <summary>The sliders of the hand panel, left hand first.</summary>
public enum FingerType
{
    l_open_close, l_in_out, l_thumb, l_index, l_middle, l_little, l_ring,
    r_open_close, r_in_out, r_thumb, r_index, r_middle, r_little, r_ring,
}

public sealed partial class FKComponet
{
    /// <summary>Posted when a slider of the hand panel changes. Values run from 0 to 100.</summary>
    public static readonly EventKey<FingerType, float, bool> CHANGE_FINGERS = new();   // slider, value, right hand

    const float SliderCentre = 50;
    // These two muscles run in the opposite direction to all others.
    const int LeftThumbSpread = 56;
    const int RightThumbSpread = 76;

    static List<FingerConfig>? fingerConfig;

    readonly Dictionary<FingerType, float> L_fingerValue = [];
    readonly Dictionary<FingerType, float> R_fingerValue = [];

    /// <summary>The current pose as it would be with all sliders centred.</summary>
    public HumanPose bindPose { get; private set; } = new();

    public static List<FingerConfig> GetFingerConfig() => fingerConfig ??= LoadTable<FingerConfig>("finger_config");

    public void BindEvent() => EventManager.AddEventListener(CHANGE_FINGERS, OnChangeFinger);
    public void UnBindEvent() => EventManager.RemoveEventListener(CHANGE_FINGERS, OnChangeFinger);

    /// <summary>Returns the slider value for the hand panel to show.</summary>
    public float GetFingerValue(FingerType type, bool isRight) => Values(isRight).GetValueOrDefault(type, SliderCentre);

    internal IEnumerable<KeyValuePair<string, float>> MovedSliders => L_fingerValue.Concat(R_fingerValue)
        .Where(static slider => slider.Value != SliderCentre)
        .Select(static slider => KeyValuePair.Create(slider.Key.ToString(), slider.Value));

    internal void AssumeSliders(IReadOnlyDictionary<string, float> sliders)
    {
        L_fingerValue.Clear();
        R_fingerValue.Clear();
        foreach (var type in Enum.GetValues<FingerType>())
            if (sliders.TryGetValue(type.ToString(), out var value)) Values(type >= FingerType.r_open_close)[type] = value;
    }

    /// <summary>Returns null for a slider that the configuration does not list.</summary>
    static int[]? MusclesOf(FingerType type) => GetFingerConfig().ElementAtOrDefault((int)type)?.fingers;

    Dictionary<FingerType, float> Values(bool isRight) => isRight ? R_fingerValue : L_fingerValue;

    public void OnChangeFinger(FingerType type, float value, bool isRightHand)
    {
        LogTools.Log($"{type}:{value}");
        if (MusclesOf(type) is not { } muscles) return;
        Values(isRightHand)[type] = value;
        var pose = ik.GetHumanPose();
        foreach (var muscle in muscles)
            pose[muscle] = MuscleSlider.Finger.Value(bindPose[muscle], OffsetOf(muscle, isRightHand));
        ik.SetHumanPose(pose);
        ik.SyncAllIK();
    }

    /// <summary>Returns the offset that one slider contributes to a muscle.</summary>
    public float GetDriverHistory(int muscle, FingerType type, bool isRight) =>
        MusclesOf(type)?.Contains(muscle) == true ? GetFingerValue(type, isRight) - SliderCentre : 0;

    /// <summary>Sets the offset that one slider contributes to a muscle, and so to all muscles that it moves. The pose stays.</summary>
    public void SetDriverHistory(int muscle, FingerType type, bool isRight, float offset)
    {
        if (MusclesOf(type)?.Contains(muscle) == true) Values(isRight)[type] = SliderCentre + offset;
    }

    /// <summary>Sums the offsets of all sliders that affect the muscle.</summary>
    float OffsetOf(int muscle, bool isRight)
    {
        var sum = 0f;
        foreach (var type in Values(isRight).Keys) sum += GetDriverHistory(muscle, type, isRight);
        return muscle is LeftThumbSpread or RightThumbSpread ? -sum : sum;
    }

    /// <summary>
    /// Rebases the sliders on the current pose, after a change that they did not make. Those that cannot have led to it return to the
    /// middle.
    /// </summary>
    public void UpdateBindPose()
    {
        var last = bindPose;
        var current = ik.GetHumanPose();
        foreach (var isRight in new[] { false, true })
        {
            var rests = MovedMuscles(isRight)
                .ToDictionary(static m => m, m => MuscleSlider.Finger.Rest(current[m], OffsetOf(m, isRight), last[m]));
            if (rests.ContainsValue(null)) Values(isRight).Clear();
            else foreach (var (muscle, rest) in rests) current[muscle] = rest!.Value;
        }
        ik.RebaseFeet(current, last);
        bindPose = current;
    }

    /// <summary>Returns the sliders of a hand to the middle if another pose has moved its fingers.</summary>
    internal void LeaveToPose(HumanPose current)
    {
        foreach (var isRight in new[] { false, true })
            if (!MovedMuscles(isRight).All(m => MuscleSlider.Finger.Gives(current[m], OffsetOf(m, isRight), bindPose[m])))
                Values(isRight).Clear();
    }

    IEnumerable<int> MovedMuscles(bool isRight) =>
        Values(isRight).Keys.SelectMany(static type => MusclesOf(type)!).Distinct();
}
