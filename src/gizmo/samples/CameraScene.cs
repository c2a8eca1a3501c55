namespace Zarn;

/// <summary>The workbench scene for the focus camera: a few props, and a second viewport that shows them from above.</summary>
public sealed class CameraScene : Component
{
    Camera topView = null!;

    public static void Build(Workbench bench) => bench.Add<CameraScene>();

    protected override void Created()
    {
        Workbench.AddProp("Cube", Shapes.Cube(), new(0, 0.5f, 0), new(0.85f, 0.85f, 0.85f, 1));
        Workbench.AddProp("Cylinder", Shapes.Cylinder(), new(3, 1, 0), ZarnSystemValues.XAxisColor);
        Workbench.AddProp("Sphere", Shapes.Sphere(), new(0, 0.5f, 3), ZarnSystemValues.ZAxisColor);
        // The focus camera's B key looks for this name.
        Workbench.AddProp("Neck00", Shapes.Torus(0.7f, 0.25f), new(-3, 0.25f, -1), new(0.95f, 0.7f, 0.2f, 1));

        topView = new SceneObject("Top Camera", Transform).Add<Camera>();
        topView.Orthographic = true;
        topView.Transform.Position = new(0, 5, 0);
        topView.Transform.Euler = new(90, 0, 0);
        ZarnCameraBackground.Get!.SetCameraBkSettings(topView, new()
        {
            IsVisible = true,
            FirstColor = new(0.1f, 0.13f, 0.2f, 1),
            SecondColor = new(0.1f, 0.13f, 0.2f, 1),
        });
    }

    // Not earlier: the toolkit listens for new viewports from its own start.
    protected override void Started() => ZarnCameraViewports.Get.AddCamera(topView, new Rect(0.74f, 0.02f, 0.25f, 0.3f));

    protected override void Destroyed() => ZarnCameraViewports.Get.RemoveCamera(topView);
}
