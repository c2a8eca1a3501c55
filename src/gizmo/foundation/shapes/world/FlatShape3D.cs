namespace Zarn;

/// <summary>A shape in the plane of its right and up axes.</summary>
public abstract class FlatShape3D : PlacedShape3D
{
    public static Vector3 ModelNormal => ModelLook;

    public Vector3 Normal => Look;

    public void AlignNormal(Vector3 axis) => Align(Normal, axis, Right);
    public void AlignRight(Vector3 axis) => Align(Right, axis, Up);
    public void AlignUp(Vector3 axis) => Align(Up, axis, Normal);
}
