namespace Zarn;

/// <summary>A vertical gradient behind the scene.</summary>
public sealed class ZarnCameraBackground : Backdrop<ZarnCameraBackground>
{
    const float FarPlaneFraction = 0.98f;
    const float Overlap = 0.01f;

    readonly Dictionary<Camera, CameraBackgroundSettings> settingsByCamera = [];

    /// <summary>Used for all cameras that have no settings of their own.</summary>
    public CameraBackgroundSettings Settings { get; } = new();

    /// <summary>Gives a camera its own settings, or with null takes them away.</summary>
    public void SetCameraBkSettings(Camera camera, CameraBackgroundSettings? settings)
    {
        if (settings == null) settingsByCamera.Remove(camera);
        else settingsByCamera[camera] = settings;
        Drawing.InvalidateOverlays();
    }

    private protected override void Render(Camera camera)
    {
        var settings = settingsByCamera.GetValueOrDefault(camera, Settings);
        if (!settings.IsVisible) return;
        var size = camera.FrustumSizeAt(camera.Far) + new Vector2(Overlap);
        var material = MaterialPool.Get.LinearGradientCameraBk;
        material.Set("_FirstColor", settings.FirstColor);
        material.Set("_SecondColor", settings.SecondColor);
        material.Set("_GradientOffset", settings.GradientOffset);
        material.Set("_FarPlaneHeight", size.Y);
        Immediate.Use(material);
        var center = camera.PointAhead(camera.Far * FarPlaneFraction);
        Immediate.Draw(MeshPool.Get.UnitQuadXY, Maths.Compose(center, camera.Transform.Rotation, new(size, 1)));
    }
}
