using Tovix.Platform;

namespace Tovix3;

/// <summary>Keeps an object within a distance range of a pivot.</summary>
public sealed class IKLimiter : Component, ISettle
{
    public Transform? pivot { get; set; }
    public float maxLength { get; private set; }
    public float minLength { get; private set; }
    public bool hasMin { get; set; }
    public bool isUse { get; set; }

    public void UpdateValue(float minValue, float MaxValue)
    {
        minLength = minValue;
        maxLength = MaxValue;
    }

    void ISettle.Settle(in Tick frame)
    {
        if (!isUse || !pivot.Alive()) return;
        var offset = Transform.Position - pivot.Position;
        var length = offset.Length();
        var clamped = hasMin && length < minLength ? minLength : Math.Min(length, maxLength);
        if (clamped != length) Transform.Position = pivot.Position + Maths.Normal(offset) * clamped;
    }
}

/// <summary>Marker components for the bones and handles shown on the test board.</summary>
public sealed class TestFK : Component;
public sealed class TestIK : Component;
