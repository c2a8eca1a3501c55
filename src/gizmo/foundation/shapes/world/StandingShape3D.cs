namespace Zarn;

/// <summary>A solid that rises from the center of its base. Setting a derived point, such as its tip, moves the whole shape.</summary>
public abstract class StandingShape3D : PlacedShape3D
{
    public static Vector3 ModelBaseCenter => Vector3.Zero;

    public Vector3 BaseCenter { get; set; }
    public float Height { get; set => field = Math.Abs(value); } = 1;
    public Vector3 CentralAxis => Up;

    protected Vector3 Top { get => BaseCenter + Up * Height; set => BaseCenter = value - Up * Height; }
    protected Vector3 Middle { get => BaseCenter + Up * Height / 2; set => BaseCenter = value - Up * Height / 2; }
}
