using System.Numerics;
using Tovix.Platform;
using Tovix3.Painting;
using Tovix3.Tools;
using VuVOD;

namespace Tovix3;

/// <summary>
/// Takes the three control images from which a host generates an AI picture, and tells the host whether the camera's position is
/// suitable for one.
/// </summary>
public sealed class AICom : ComSingleton<AICom>, IUpdate
{
    static readonly Vector4 FacingNormal = new Vector4(127, 127, 255, 255) / 255;
    static readonly Vector4 Black = new(0, 0, 0, 1);

    enum Style { Hidden, Normals, Sticks }

    sealed record ControlImage(string Name, Func<CreateAIPic, string> Path, Style Actors, Style Props, Vector4 Background);

    static readonly ControlImage[] images =
    [
        new("Normal", static request => request.NormalPath, Actors: Style.Normals, Props: Style.Normals, FacingNormal),
        new("Pose", static request => request.PosePath, Actors: Style.Sticks, Props: Style.Hidden, Black),
        new("Prop", static request => request.PropPath, Actors: Style.Hidden, Props: Style.Normals, Black),
    ];

    readonly Material normalMat = new("Tovix/Normal", "tovix3_Normal");
    bool isShoting;
    bool isBanded;

    /// <summary>Raised with the answer to a request. Its error is empty if all images were written.</summary>
    public event Action<CreateAIPic>? Finished;

    protected override void Created()
    {
        On<CreateAIPic>(Method.CreateAipic, CreateAipic);
    }

    /// <summary>Shows or hides the symbols of lights in the main view. At the start they are hidden.</summary>
    public static void SetLightMod(bool on)
    {
        const uint Lights = 1u << SceneLayers.Light;
        var mask = LayerCom.Get.cameraMain.Mask;
        CameraCom.Get.SetSwitchDisplay(new()
        {
            OperType = SwitchDisplay.Types.OperType.SetData,
            DisType = (int)(on ? mask | Lights : mask & ~Lights),
        });
    }

    void IUpdate.Update(in Tick frame)
    {
        if (LayerCom.Get.layers.Alive()) SendCameraBaned(!AIUtils.CheckCameraSafeRegion());
    }

    void SendCameraBaned(bool banned)
    {
        if (banned == isBanded) return;
        isBanded = banned;
        ProtocalTools.SendProtocal(Method.Aistatus, new AIStatus { CameraBaned = banned });
    }

    void CreateAipic(CreateAIPic request)
    {
        if (isShoting)
        {
            Log.Warn("CreateAIPic came while control images are being taken: ignored");
            return;
        }
        isShoting = true;
        PaintingCom.Get.GetShotcut.Enqueue(() =>
        {
            isShoting = false;
            string?[] errors = [.. images.Select(image => Save(image, request))];   // One failure does not keep back the other images.
            request.Error = Array.Find(errors, static error => error != null) ?? "";
            request.CameraPrompt = AIUtils.GetCameraPrompt();
            ProtocalTools.SendProtocal(Method.CreateAipic, request);
            Finished?.Invoke(request);
        });
    }

    /// <summary>Returns the reason if the image could not be saved.</summary>
    string? Save(ControlImage image, CreateAIPic request)
    {
        var capture = new CapturePainting
        {
            Path = image.Path(request),
            ShowBgColor = true,
            IsMask = request.IsMask,
            ShotType = CapturePainting.Types.ShotType.Ainormal,
        };
        if (capture.Path == "") Log.Warn("AI Pic Path is Null");
        else Log.Info("Save AI Pic: " + capture.Path);
        var error = PaintingCom.Get.GetShotcut.SaveNow(capture, () => CaptureAI(image, capture));
        Log.Info($"{image.Name} AI Pic Done : {error == null}");
        return error;
    }

    Pixels CaptureAI(ControlImage image, CapturePainting request)
    {
        var camera = LayerCom.Get.cameraMain;
        using var changes = Shotcut.PreShoting(request);
        changes.Set(camera.Post, false, on => RenderFeatureUtils.EnableCameraPost(camera, on));
        changes.Set(camera.Mask, 1u << SceneLayers.AiBones, mask => camera.Mask = mask);
        // A transparent clear colour turns off the painted sky and the shadows on its floor.
        changes.Set(camera.Background, default, color => camera.Background = color);
        Ring.Get.Execute<SceneLine>(line =>
        {
            changes.Set(line.skStartColor, image.Background, color => line.skStartColor = color);
            changes.Set(line.skEndColor, image.Background, color => line.skEndColor = color);
        });
        Ring.Get.Execute<ArchiveActor>(actor => Show(actor, image.Actors, changes));
        Ring.Get.Execute<ArchiveProp>(prop => Show(prop, image.Props, changes));
        var picture = Shotcut.Draw(camera, PaintingCom.Get.MainShotSize, changes).Read();
        Log.Info($"Mask Before : {picture.Width} : {picture.Height}");
        if (request.IsMask) picture = PaintingCom.ShotcutMask(picture);
        Log.Info($"Mask After : {picture.Width} : {picture.Height}");
        return picture;
    }

    void Show(ArchiveBase node, Style style, TemporaryChanges changes)
    {
        if (style == Style.Hidden) return;
        var sticks = style == Style.Sticks ? node.Object.Below<AIBones>(hidden: true) : null;
        sticks?.SetAI(changes);
        foreach (var renderer in node.Object.AllBelow<Renderer>())
        {
            // Bone spindles and other nodes, such as a prop in a hand, also hang below a figure.
            var item = renderer.Object;
            if ((SceneLayers.Symbols >> item.Layer & 1) != 0 || item.Above<ArchiveBase>() != node) continue;
            changes.Set(item.Layer, SceneLayers.AiBones, layer => item.Layer = layer);
            if (sticks == null)
                changes.Set(renderer.Materials, Array.ConvertAll(renderer.Materials, _ => normalMat), all => renderer.Materials = all);
        }
    }
}
