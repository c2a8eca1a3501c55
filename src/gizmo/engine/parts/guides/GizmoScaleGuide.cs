/*
 * Draws, for each living object, three coloured lines through its position along its right, up and
 * forward directions, sized by the look and, if asked, by the camera's zoom at that spot.
 */
namespace Zarn;

/// <summary>Draws the local axes of the objects that are being scaled.</summary>
public sealed class GizmoScaleGuide
{
    readonly Shareable<GizmoScaleGuideLookAndFeel> look = new();

    public GizmoScaleGuideLookAndFeel LookAndFeel => look.Value;
    public GizmoScaleGuideLookAndFeel? SharedLookAndFeel { get => look.Shared; set => look.Shared = value; }

    public void Render(IEnumerable<SceneObject> objects, Camera camera)
    {
        foreach (var sceneObject in objects)
        {
            // Objects no longer alive are skipped before their transform is touched.
            if (!sceneObject.Alive()) continue;
            var transform = sceneObject.Transform;
            var length = LookAndFeel.AxisLength * (LookAndFeel.UseZoomFactor ? camera.EstimateZoomFactor(transform.Position) : 1);
            DrawAxis(transform.Position, transform.Right * length, LookAndFeel.XAxisColor);
            DrawAxis(transform.Position, transform.Up * length, LookAndFeel.YAxisColor);
            DrawAxis(transform.Position, transform.Forward * length, LookAndFeel.ZAxisColor);
        }
    }

    static void DrawAxis(Vector3 center, Vector3 reach, Vector4 color)
    {
        GizmoPaint.UseLines(color);
        GLRenderer.DrawLine3D(center - reach, center + reach);
    }
}
