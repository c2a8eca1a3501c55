using System.Numerics;
using Tovix.Platform;
using Tovix3;
using VuVOD;
using Zarn;

namespace RuruzAdi;

/// <summary>Shows the toolkit's scene gizmo for the deputy camera as a picture. Once shown, it stays.</summary>
public sealed class GizView : BaseView, IUpdate
{
    const int PixelsPerUnit = 6;
    static readonly Vector2 pictureSize = new(100, 200);

    static GizView() => Templates.Add("ui/gizview/gizview", static root =>
    {
        root.AnchorMin = root.AnchorMax = root.Pivot = Vector2.One;
        root.Anchored = new(-Grid.Gap, -2 * Grid.Step);   // below the view cube
        root.Size = new(Grid.Wide(3));
        root.AddImage(Look.Plate, Look.PlateCorner);
        var picture = root.New("picture");
        picture.LocalScale = new(2.8f, 2.8f, 1);
        picture.Add<Image>(static image => image.Enabled = false);
        root.Add<GizView>();
    });

    SceneGizmo? scenegiz;
    RenderTexture? renderTexture;

    public override void OnShow()
    {
        base.OnShow();
        if (!LayerCom.Get.layers.Alive()) return;
        LayerManager.app = Toolkit.FindOrCreateApp();
        var engine = ZarnGizmosEngine.Get!;
        var deputy = LayerCom.Get.cameraDeputy;
        // The engine never gives a camera a second scene gizmo, so a later show reuses the first.
        scenegiz = engine.GetSceneGizmoByCamera(deputy) as SceneGizmo ?? engine.CreateSceneGizmo(deputy)!;
        // The shared look is meant for a picture that is shown pixel for pixel.
        scenegiz.SharedLookAndFeel = new() { ScreenSize = 90 * PixelsPerUnit, IsCamPrjSwitchLabelVisible = false };

        var camera = scenegiz.SceneGizmoCamera.Camera;
        foreach (var entity in Ring.Get.GetGoEntities<SceneLine>()) entity.Get<SceneLine>()?.AddSkIgnoreCamera(camera);
        renderTexture?.Release();
        renderTexture = RenderTexture.Take((int)pictureSize.X * PixelsPerUnit, (int)pictureSize.Y * PixelsPerUnit, Format.Byte, "axes");
        camera.Target = renderTexture;

        var picture = FindChild<Image>("picture");
        picture.Node.Size = pictureSize;
        picture.Texture = renderTexture;
        picture.Enabled = true;
    }

    public override void OnHide() { }

    // Loading a scene destroys the toolkit and the deputy camera, but not this view.
    void IUpdate.Update(in Tovix.Platform.Frame frame)
    {
        if (isShowing && !(scenegiz?.SceneCamera).Alive() && !Scenes.Loading) OnShow();
    }

    protected override void Destroyed() => renderTexture?.Release();
}
