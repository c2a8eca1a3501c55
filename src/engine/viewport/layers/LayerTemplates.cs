using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>The view stack and the pictures that are laid into it. None of them takes presses: those belong to the 3D view.</summary>
static class LayerTemplates
{
    public const string Stack = "tovix3/Layer/Layers", Picture = "tovix3/Layer/TovixLayerTex2D", Page = "tovix3/Layer/Manga", Animation = "Tovix3Test/Test2DAnimate";

    // Without a texture an image is a plain area, so the empty ones are clear.
    static readonly Vector4 clear = new(1, 1, 1, 0);
    static readonly Vector4 desk = new(0x3D / 255f, 0x3D / 255f, 0x3D / 255f, 1);
    static readonly Vector4 lasso = new(0x8A / 255f, 0x57 / 255f, 0xF5 / 255f, 0.25f);

    public static void Register()
    {
        Templates.Add(Stack, BuildStack);
        Templates.Add(Picture, static root => root.Fill().Add<Image>());
        Templates.Add(Animation, Test2DAnimator.Build);
        // From the window's left edge and half its height.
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
        layers.mainCameraBg = Area(view, "mainCameraBg", desk);
        layers.mainCameraBg.Enabled = false;
        layers.mangaPanel = view.New("mangaPanel").Fill();
        layers.mangaBlack = Area(view, "mangaBlack", new(0, 0, 0, 0.5f), active: false).Node;
        layers.curView = AddView(view.New("curView").Fix(0, 0));
        layers.hollowOutImage = Area(layers.curView.Node, "hollowOutImage", Vector4.One, active: false);
        layers.deputyLayer = Area(view, "deputyLayer", Vector4.One, active: false);
        layers.miniView = AddMiniView(view.New("miniFrame").Fix(0, 0));
        layers.axisCube = view.New("axisCube").Fix(0, 0).Add<CameraAxisCube>();
        layers.axisCube.Object.Active = false;
        layers.selectBoxRect = Area(view, "selectBoxRect", lasso, active: false).Node.Fix(0, 0);
        layers.blackEffLayer = Area(view, "blackEffLayer", default, active: false);
    }

    static Camera AddCamera(RectNode root, string name, bool active = true) => new SceneObject(name, root) { Active = active }.Add<Camera>(
        static c => (c.Mask, c.Post) = (~Layers.Mask(SceneLayers.Hidden), true));

    /// <summary>Unlike the view itself it takes presses: nobody wants to move what lies behind it.</summary>
    static BlendViewComponent AddMiniView(RectNode frame)
    {
        frame.New("plate").Fill(-3).Add<Image>(static i => (i.Color, i.Corner, i.HitTarget) = (Look.Black, 6, true));
        var view = AddView(frame.New("miniView"));
        frame.New("miniAxisCube").Fix(48, 48).Add<MiniAxisCube>();
        return view;
    }

    static BlendViewComponent AddView(RectNode root) => root.Add<BlendViewComponent>(view =>
    {
        view.bomCameraLayer = Area(root, "bomCameraLayer", clear);
        view.layerBom = root.New("layerBom").Fill();
        view.mainCameraLayer = Area(root, "mainCameraLayer", clear);
        view.layerTop = root.New("layerTop").Fill();
        view.topCameraLayer = Area(root, "topCameraLayer", clear);
        view.gridLayer = root.New("gridLayer").Fill().Add<ViewGridComponent>();
    });

    static Image Area(RectNode parent, string name, Vector4 color, bool active = true)
    {
        var node = parent.New(name).Fill();
        node.Object.Active = active;
        return node.Add<Image>(i => i.Color = color);
    }
}
