namespace Zarn;

/// <summary>A vector that several owners can share and change.</summary>
public sealed class Vector3Ref(Vector3 value = default)
{
    public Vector3 Value { get; set; } = value;
}

/// <summary>A rotation that several owners can share and change.</summary>
public sealed class QuaternionRef(Quaternion value)
{
    public QuaternionRef() : this(Quaternion.Identity) { }

    public Quaternion Value { get; set; } = value;
}
