using System.Numerics;

namespace Tovix.Platform;

/// <summary>The shadow that everything throws onto the painted floor of a sky. Covers no more than the shadow map does.</summary>
sealed class GroundShadow : RenderFeature
{
    const float Height = -0.001f;   // a real floor at 0 hides it

    readonly Mesh sheet = new("ground shadow") { Parts = [new([0, 1, 2, 0, 2, 3])] };
    readonly Material material = new("Tovix/GroundShadow", "ground shadow");
    Vector3[] corners = new Vector3[4];

    public override void Draw(CameraFrame f)
    {
        if (Drawing.Surroundings.Sky == null || f.Camera.Background.W == 0 || f.Sun is not { } sun || sun.Sun.Transform.Forward.Y > -0.03f) return;
        Span<Vector3> now = stackalloc Vector3[4];
        sun.Square.Corners(sun.Sun.Transform.Rotation, Height, now);
        if (!now.SequenceEqual(corners)) sheet.Positions = corners = now.ToArray();
        f.Draw(sheet, Matrix4x4.Identity, material);
    }
}
