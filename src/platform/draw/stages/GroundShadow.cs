using System.Numerics;

namespace Tovix.Platform;

/// <summary>Draws shadows onto the ground of a painted sky, on a quad that covers their area in the shadow map.</summary>
public sealed class GroundShadow : RenderFeature
{
    const float Height = -0.001f;   // just below 0, so that a real floor hides it

    readonly Mesh quad = Shapes.Quad();
    readonly Material material = new("Tovix/GroundShadow", "ground shadow");

    public override void Draw(CameraFrame frame)
    {
        if (Drawing.Surroundings.Sky == null || frame.Camera.Background.W == 0) return;
        if (frame.Camera.Transform.Position.Y < Height) return;   // from below they would hang in the sky
        Drawing.Lights.Contact?.DrawOnGround(frame, Height, MathF.Sqrt(Drawing.Lights.AmbientShare));
        if (Drawing.Lights.Sun is { } sun && sun.Light.Transform.Forward.Y <= -0.03f)
            frame.DrawOnGround(quad, QuadToGround(sun.Shadowed, sun.Light.Transform), material);
    }

    // Projects a light-space rectangle along the light onto the ground.
    static Matrix4x4 QuadToGround(Rect area, Transform sun)
    {
        Vector3 Project(Vector3 v) => v - sun.Forward * (v.Y / sun.Forward.Y);
        var center = Project(sun.Right * area.Center.X + sun.Up * area.Center.Y - Vector3.UnitY * Height) with { Y = Height };
        return Matrix4x4.Create(new(Project(sun.Right * area.Size.X), 0), new(Project(sun.Up * area.Size.Y), 0), Vector4.UnitY,
            new(center, 1));
    }
}
