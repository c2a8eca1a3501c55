using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>Eases a bone toward its last tracked rotation, or back to rest once that is a second old. Times are in seconds.</summary>
public struct DiscreteRotStruct(HumanBone bone)
{
    readonly Quaternion m_lostFocus = BoneSettings.GetDefaultRotation(bone);
    Quaternion m_target = Quaternion.Identity;
    float m_targetTime;
    bool m_hasFocus;

    public Quaternion Current { get; private set; } = Quaternion.Identity;

    /// <param name="rotation">The hand solver leaves a straight joint all zero, which counts as no rotation.</param>
    public void Add(Quaternion rotation, float time)
    {
        m_target = rotation == default ? Quaternion.Identity : rotation;
        m_targetTime = time;
    }

    public readonly bool HasValue(float time) => time - 1 < m_targetTime;

    public void Update(float time, float frameSeconds)
    {
        m_hasFocus = HasValue(time);
        var amount = Math.Clamp(frameSeconds * 60 * Settings.TrackingInterpolation, 0, 1);
        Current = Quaternion.Slerp(Current, m_hasFocus ? m_target : m_lostFocus, amount);
    }

    public readonly void ApplyLocal(OverrideTransform constraint) => constraint.Rotation = Maths.ToEuler(Current);

    public readonly void ApplyLocal(ModelControl model)
    {
        if (model.Transforms.TryGetValue(bone, out var constraint)) ApplyLocal(constraint);
    }

    public readonly void ApplyGlobal(OverrideTransform constraint, bool localWhenLostFocus)
    {
        ApplyLocal(constraint);
        constraint.IsLocal = m_hasFocus || !localWhenLostFocus;
    }

    public readonly void ApplyGlobal(ModelControl model, bool localWhenLostFocus)
    {
        if (model.Transforms.TryGetValue(bone, out var constraint)) ApplyGlobal(constraint, localWhenLostFocus);
    }
}
