namespace Zarn;

public record struct BoxFaceDesc(BoxFace Face, Plane Plane, Vector3 Center);

/// <summary>The area of a box face or, for a face that has collapsed to a line, its length.</summary>
public record struct BoxFaceAreaDesc(BoxFaceAreaType AreaType, float Area)
{
    public static BoxFaceAreaDesc GetInvalid() => new(BoxFaceAreaType.Invalid, 0);
}
