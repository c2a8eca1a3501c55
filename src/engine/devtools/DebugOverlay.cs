/*
 * While the component is on, it listens to Drawing.SceneDrawn and, for the deputy camera only,
 * calls the subclass's Draw between Immediate.Begin and Immediate.End.
 */
using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>Base class of components that draw lines over the free view. Shot cameras do not show them.</summary>
public abstract class DebugOverlay : Component
{
    static readonly Material LineMaterial = new("Custom/Lines", "debug");

    protected override void TurnedOn()
    {
        Drawing.SceneDrawn += OnSceneDrawn;
        Drawing.InvalidateOverlays();
    }

    protected override void TurnedOff()
    {
        Drawing.SceneDrawn -= OnSceneDrawn;
        Drawing.InvalidateOverlays();
    }

    protected abstract void Draw();

    void OnSceneDrawn(Camera camera)
    {
        // The order matters: the line material is put to use only after the camera and the
        // isShowGL switch have passed.
        if (camera != LayerCom.Get.layers?.deputyCamera || !InputCom.Get.isShowGL || !Immediate.Use(LineMaterial)) return;
        Immediate.Begin(Primitive.Lines);
        Draw();
        Immediate.End();
    }

    /// <summary>Draws the twelve edges of an axis-aligned cube.</summary>
    protected static void DrawCube(Vector3 centre, float edge, Vector4 color)
    {
        for (var axis = 0; axis < 3; axis++)
            for (var corner = 0; corner < 4; corner++)
            {
                var from = centre - new Vector3(edge / 2);
                // The two bits of corner choose the low or high side on the other two axes. For
                // axis 0, corner 3 gives 1 and 1, so that edge starts at high y and z.
                from[(axis + 1) % 3] += corner % 2 * edge;
                from[(axis + 2) % 3] += corner / 2 * edge;
                var to = from;
                to[axis] += edge;
                GLUtils.DrawLine(from, to, color);
            }
    }
}
