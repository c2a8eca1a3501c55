namespace Zarn;

public static class CameraFocus
{
    /// <summary>Where a focus leaves the camera, and what the camera then looks at.</summary>
    public sealed record Data(Vector3 CameraWorldPosition, Vector3 FocusPoint)
    {
        public float FocusPointOffset => Vector3.Distance(CameraWorldPosition, FocusPoint);
    }

    /// <summary>Finds the position from which the camera, without turning, sees the whole box in the middle of its view.</summary>
    public static Data CalculateFocusData(Camera camera, AABB box, CameraFocusSettings settings)
    {
        var distance = Math.Max(camera.GetFrustumDistanceFromHeight(box.Size.Length()) + settings.FocusDistanceAdd, camera.Near);
        return new(box.Center - camera.Transform.Forward * distance, box.Center);
    }
}
