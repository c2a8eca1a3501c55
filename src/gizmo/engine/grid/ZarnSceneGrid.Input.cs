/*
 * Moves the grid along its normal, either by a step when a key is pressed or to the height of a
 * mesh point under the pointer. A single press takes the exact height, a double tap the nearer end
 * of the object's box.
 */
namespace Zarn;

// Raising and lowering the grid by keys, or to a picked point of a mesh.
partial class ZarnSceneGrid
{
    public enum SnapToPointMode { Exact, ClosestExtremity }

    /// <summary>
    /// Each call adds a subscription, so call it once, after the input device exists.
    /// </summary>
    public void Initialize_SystemCall() => ZarnInputDevice.Get!.Device.DoubleTap += (device, _) =>
        SnapToPointer(device, SnapToPointMode.ClosestExtremity);

    public void Update_SystemCall()
    {
        if (Hotkeys.GridUp.IsActiveInFrame()) MoveUp();
        else if (Hotkeys.GridDown.IsActiveInFrame()) MoveDown();
        // The double tap has its own handler. Without this test its press would also snap to the
        // exact point.
        if (ZarnInputDevice.Get?.Device is { DidDoubleTap: false } device && device.WasButtonPressedInCurrentFrame(0))
            SnapToPointer(device, SnapToPointMode.Exact);
    }

    void SnapToPointer(IInputDevice device, SnapToPointMode mode)
    {
        if (!Hotkeys.SnapToCursorPickPoint.IsActive()) return;
        var meshesOnly = new SceneRaycastFilter { AllowedObjectTypes = { WorldObjectType.Mesh } };
        var ray = device.GetRay(ZarnFocusCamera.Get!.TargetCamera);
        if (ZarnScene.Get!.Raycast(ray, SceneRaycastPrecision.BestFit, meshesOnly).ObjectHit is not { } hit) return;
        // The grid plane holds the points whose dot product with the normal equals YOffset, so
        // this value can be assigned directly.
        var height = Normal.Dot(hit.HitPoint);
        if (mode == SnapToPointMode.Exact) YOffset = height;
        else if (ObjectBounds.CalcWorldOBB(hit.HitObject, ObjectBounds.DefaultQConfig) is { IsValid: true } box)
        {
            var cornerHeights = box.GetCornerPoints().ConvertAll(corner => Normal.Dot(corner));
            // With corners from 0 to 2 and the center at 1, a hit at 1.6 gives 2 and a hit at 0.4
            // gives 0. A hit level with the center takes the lower end.
            YOffset = height > Normal.Dot(box.Center) ? cornerHeights.Max() : cornerHeights.Min();
        }
    }
}
