using System.Numerics;

namespace Tovix.Platform;

/// <summary>Draws shadows onto the ground of a painted sky, on a quad that covers the area of the shadow map.</summary>
sealed class GroundShadow : RenderFeature
{
    const float Height = -0.001f;   // just below 0, so that a real floor hides it

    readonly Mesh quad = new("ground shadow") { Parts = [new([0, 1, 2, 0, 2, 3])] };
    readonly Material material = new("Tovix/GroundShadow", "ground shadow");
    readonly Vector3[] corners = new Vector3[4];

    public override void Draw(CameraFrame frame)
    {
        if (Drawing.Surroundings.Sky == null || frame.Camera.Background.W == 0) return;
        Drawing.Lights.Contact?.DrawOnGround(Height, MathF.Sqrt(Drawing.Lights.AmbientShare));
        if (frame.Sun is not { } sun || sun.Sun.Transform.Forward.Y > -0.03f) return;
        Span<Vector3> newCorners = stackalloc Vector3[4];
        sun.Square.Corners(sun.Sun.Transform.Rotation, Height, newCorners);
        if (!newCorners.SequenceEqual(corners))
        {
            newCorners.CopyTo(corners);
            quad.Positions = corners;
        }
        frame.Draw(quad, Matrix4x4.Identity, material);
    }
}
