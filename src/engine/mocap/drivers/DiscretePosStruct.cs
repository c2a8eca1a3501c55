using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>Eases a point toward its last tracked position, or to a fallback once that is a second old. Times are in seconds.</summary>
public struct DiscretePosStruct(Vector3 current, Vector3 lostFocus)
{
    float m_targetTime;

    public Vector3 Current { get; private set; } = current;
    public Vector3 Target { get; private set; }

    public void Add(Vector3 position, float time)
    {
        Target = position;
        m_targetTime = time;
    }

    public void Update(float time) =>
        Current = Vector3.Lerp(Current, m_targetTime < time - 1 ? lostFocus : Target, Math.Clamp(Settings.TrackingInterpolation, 0, 1));

    public readonly void Apply(Transform transform) => transform.Position = Current;
}
