using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>Templates for the layer stack and its images. The images are not hit targets, so presses reach the 3D view.</summary>
static class LayerTemplates
{
    public const string Stack = "tovix3/Layer/Layers";
    public const string Page = "tovix3/Layer/Manga";
    public const string Animation = "Tovix3Test/Test2DAnimate";

    // An image without a texture draws a solid colour, so empty layers must be transparent.
    static readonly Vector4 Transparent = new(1, 1, 1, 0);
    // Around a page. Between the greys of the buttons, so that all of them stand out.
    static readonly Vector4 BackgroundColor = new(0x5A / 255f, 0x5A / 255f, 0x5A / 255f, 1);
    static readonly Vector4 LassoColor = new(0x8A / 255f, 0x57 / 255f, 0xF5 / 255f, 0.25f);

    public static void Register()
    {
        Templates.Add(Stack, BuildStack);
        Templates.Add(Animation, Test2DAnimator.Build);
        // Pages are anchored at the middle of the window's left edge.
        Templates.Add(Page, static root =>
        {
            root.Fix(0, 0).AnchorMin = root.AnchorMax = new(0, 0.5f);
            root.Add<Image>();
        });
    }

    static void BuildStack(RectNode root)
    {
        var layers = root.Add<LayersComponent>();
        layers.mainCamera = AddCamera(root, "mainCamera", active: false);
        layers.deputyCamera = AddCamera(root, "deputyCamera");
        layers.miniCamera = AddCamera(root, "miniCamera");
        layers.uiCamera = AddCamera(root, "uiCamera");
        layers.uiCamera.Interface = true;

        var view = root.New("view");
        view.Add<Canvas>(c => c.Camera = layers.uiCamera);
        layers.mainCameraBg = AddImage(view, "mainCameraBg", BackgroundColor);
        layers.mainCameraBg.Enabled = false;
        layers.mangaPanel = view.New("mangaPanel").Fill();
        layers.mangaBlack = AddImage(view, "mangaBlack", new(0, 0, 0, 0.5f), active: false).Node;
        layers.curView = AddView(view.New("curView").Fix(0, 0));
        layers.hollowOutImage = AddImage(layers.curView.Node, "hollowOutImage", Vector4.One, active: false);
        layers.deputyLayer = AddImage(view, "deputyLayer", Vector4.One, active: false);
        layers.miniView = AddMiniView(view.New("miniFrame").Fix(320, 180));
        layers.axisCube = view.New("axisCube").Fix(0, 0).Add<CameraAxisCube>();
        layers.axisCube.Object.Active = false;
        layers.selectBoxRect = AddImage(view, "selectBoxRect", LassoColor, active: false).Node.Fix(0, 0);
        layers.blackEffLayer = AddImage(view, "blackEffLayer", default, active: false);
    }

    static Camera AddCamera(RectNode root, string name, bool active = true) =>
        new SceneObject(name, root) { Active = active }.Add<Camera>(static camera =>
        {
            camera.Mask = ~Layers.Mask(SceneLayers.Hidden, SceneLayers.Light);
            camera.Post = true;
        });

    /// <summary>Unlike the main view, the mini view blocks presses, so that objects hidden behind it cannot be moved by accident.</summary>
    static BlendViewComponent AddMiniView(RectNode frame)
    {
        frame.New("plate").Fill(-3).Add<Image>(static plate =>
        {
            plate.Color = Look.Black;
            plate.Corner = 6;
            plate.HitTarget = true;
        });
        var view = AddView(frame.New("miniView"));
        frame.New("miniAxisCube").Fix(48, 48).Add<MiniAxisCube>();
        return view;
    }

    static BlendViewComponent AddView(RectNode root) => root.Add<BlendViewComponent>(view =>
    {
        view.layerBom = root.New("layerBom").Fill();
        view.mainCameraLayer = AddImage(root, "mainCameraLayer", Transparent);
        view.layerTop = root.New("layerTop").Fill();
        view.gridLayer = root.New("gridLayer").Fill().Add<ViewGridComponent>();
    });

    static Image AddImage(RectNode parent, string name, Vector4 color, bool active = true)
    {
        var node = parent.New(name).Fill();
        node.Object.Active = active;
        return node.Add<Image>(i => i.Color = color);
    }
}
