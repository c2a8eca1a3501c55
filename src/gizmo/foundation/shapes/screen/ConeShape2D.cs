namespace Zarn;

/// <summary>An arrowhead. Setting one of its corners moves the whole shape.</summary>
public sealed class ConeShape2D : TriangleShape2D
{
    public static Vector2 ModelBaseCenter => Vector2.Zero;

    public Vector2 BaseCenter { get; set; }
    public override float RotationDegrees { set => base.RotationDegrees = value % 360; }
    public float BaseRadius { get; set => field = Math.Abs(value); } = 15;
    public float Height { get; set => field = Math.Abs(value); } = 15;
    public Vector2 CentralAxis => Up;
    public Vector2 BaseLeft { get => BaseCenter - Right * BaseRadius; set => BaseCenter += value - BaseLeft; }
    public Vector2 BaseRight { get => BaseCenter + Right * BaseRadius; set => BaseCenter += value - BaseRight; }
    public Vector2 Tip { get => BaseCenter + Up * Height; set => BaseCenter += value - Tip; }

    protected override (Vector2, Vector2, Vector2) Corners => (BaseLeft, Tip, BaseRight);

    // Without area, the triangle test would accept every point of the screen.
    public override bool ContainsPoint(Vector2 point) => BaseRadius * Height > MathEx.Tolerance && Contains(point, default);
}
