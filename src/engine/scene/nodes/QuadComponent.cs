using System.Numerics;
using Tovix.Platform;
using Tovix3.Native;
using Tovix3.Tools;
using VuVOD;

namespace Tovix3;

/// <summary>
/// Shows a quad's image, and switches the quad between a 2D image over or under the view and a plane in the scene. A switch replaces
/// the object; the node keeps its index and its place on the screen.
/// </summary>
public sealed class QuadComponent : Component, ISettle
{
    // A picture frame shows the image on a part of its own, in place of the painting that it came with.
    const string FrameSurface = "picture";
    const string FramePainting = "painting";

    public bool Is3D => Transform is not RectNode;
    /// <summary>Whether a 2D image lies over the view.</summary>
    public bool isTop { get; private set; } = true;
    /// <summary>The place of a 2D image, in pixels from the view's lower left corner.</summary>
    public Rect Place => new(((RectNode)Transform).Anchored, ((RectNode)Transform).Size);

    ArchiveQuad Node => Get<ArchiveQuad>()!;
    MeshRenderer? Surface => FindPart(FrameSurface) ?? Object.Below<MeshRenderer>(hidden: true);

    // The working camera, not always the main one: in the free view that one is off and stands elsewhere.
    static Camera ViewCamera => LayerCom.Get.mainCamera;
    /// <summary>
    /// The place of the camera's image in the view, as a corner and a scale factor. A page can be shown at another size than it is
    /// rendered, and can hold the image in one panel.
    /// </summary>
    static (Vector2 Corner, float Scale) CameraToView
    {
        get
        {
            if (!LayerCom.Get.IsViewModeCamera) return (Vector2.Zero, 1);
            var offset = LayerCom.Get.OffsetRect;   // the rectangle's width holds the inverse scale factor
            return (offset.Min - LayerCom.Get.layers!.curView.Node.Anchored, 1 / offset.Size.X);
        }
    }

    protected override void Created() => NativeBridgeCom.Get.On<ModifyQuad>(Method.ModifyQuad, Modify, owner: this);

    public void Init2D(string path, bool isTop, Rect rect)
    {
        SetQuadTex(path);
        MoveToLayer(isTop);
        var node = (RectNode)Transform;
        node.Anchored = rect.Min;
        node.Size = rect.Size;
    }

    public void Init2D(ModifyQuad record)
    {
        var place = record.Position ?? new();
        Node.SetUUID(record.Uuid);
        Init2D(record.Tex?.Path ?? "", record.IsTop, new(place.X, place.Y, place.Z, place.W));
    }

    public void Init3D(string path) => SetQuadTex(path);

    /// <summary>Whether the quad should show an image that cannot be read. A plane is white then, and a 2D image invisible.</summary>
    public bool IsImageMissing { get; private set; }

    /// <summary>Reads the file again, even if it was shown before. If it is gone, what the scene has loaded from it stays.</summary>
    public void SetQuadTex(string path)
    {
        Node.SetTextPath(path);
        SetQuadTex(PackagePaths.IsPackage(path) ? ImageOfPackage(path) : ResCom.Get.RefreshTex2D(path) ?? ResCom.Get.FindTex2D(path));
        if (IsImageMissing && !File.Exists(path)) Log.Warn($"The picture {path} does not exist");
    }

    /// <summary>Shows a texture until an image is read again. It is not saved.</summary>
    public void SetQuadTex(Texture? texture)
    {
        IsImageMissing = texture == null && Node.GetTexPath() != "";
        texture?.Wrap = Wrap.Clamp;
        if (!Is3D)
        {
            var image = Get<Image>()!;
            image.Texture = texture ?? Texture.White;
            image.Enabled = !IsImageMissing;
        }
        else if (Surface is { Materials.Length: > 0 } surface)
        {
            surface.Own().Set("_MainTex", texture ?? Texture.White);
            FindPart(FramePainting)?.Enabled = texture == null;
        }
    }

    static Texture? ImageOfPackage(string path)
    {
        // Loaded by its path, because the host may have given the id to another package.
        if (!AssetsCom.Get.LoadAsset(path, path) || AssetsCom.Get.GetAsset(path)!.GetModelResource() is not { } model) return null;
        return model.AllBelow<MeshRenderer>(hidden: true).SelectMany(static part => part.Materials)
            .Select(static material => material?.Get<Texture>("_MainTex")).FirstOrDefault(static texture => texture != null);
    }

    /// <summary>Draws the 2D images that lie over the view into a picture of that view, which may be larger.</summary>
    internal static void DrawTopImages(Pixels picture)
    {
        var view = LayerCom.Get.layers!.curView;
        if (!view.layerTop.Object.Active) return;
        var scale = new Vector2(picture.Width, picture.Height) / view.Node.Size;
        foreach (var child in view.layerTop.Children)
            if (child.Object.Active && child.Get<QuadComponent>() is { IsImageMissing: false } quad
                && child.Get<Image>()?.Texture is { } image)
                picture.Draw(image.Read(), new(quad.Place.Min * scale, quad.Place.Size * scale));
    }

    MeshRenderer? FindPart(string name) => Object.AllBelow<MeshRenderer>(hidden: true)
        .Find(part => part.Object.Name == name && part.Object != Object && part.Object.Above<QuadComponent>() == this);

    void Modify(ModifyQuad request)
    {
        if (request.IsNew || request.Index != Node.index) return;
        if (request.Uuid != "") Node.SetUUID(request.Uuid);
        if (request.Tex != null)
        {
            SetQuadTex(request.Tex.Path);
            return;
        }
        Log.Info($"isLayer : {request.IsLayer} is3D: {request.Is3D} isTop : {request.IsTop}");
        if (!request.IsLayer) ToModifyTex();
        else if (request.Is3D) To3D(request.IsTop);
        else ToTopLayer(request.IsTop);
    }

    /// <summary>Makes the quad a 2D image over or under the view.</summary>
    public void ToTopLayer(bool isTop)
    {
        Report(is3D: false, isTop);
        if (!Is3D)
        {
            MoveToLayer(isTop);
            return;
        }
        var plane = PlaneOnScreen();
        var place = new Rect(Vector2.Min(plane.Min, plane.Min + plane.Size), Vector2.Abs(plane.Size));
        Replace(index => AssetsCom.Get.CreateQuad("", isTop, place, index));
    }

    /// <summary>Makes a 2D image a plane that faces the camera: close to it, or far behind the scene.</summary>
    public void To3D(bool isTop)
    {
        Report(is3D: true, isTop);
        if (Is3D) return;
        var camera = ViewCamera;
        var depth = isTop ? camera.Near + 1 : Math.Max(camera.Far - 100, camera.Far / 2);
        var (corner, scale) = CameraToView;
        var centerPx = (Place.Center - corner) / scale;
        var center = camera.ToWorld(centerPx, depth);
        var metresPerPixel = Vector3.Distance(center, camera.ToWorld(centerPx + new Vector2(0, 100), depth)) / 100;
        var size = Place.Size / scale * metresPerPixel;
        Replace(index =>
        {
            var plane = AssetsCom.Get.AddPlane(center, camera.Transform.Rotation, size.X, index);
            plane?.Transform.LocalScale = new(size, 1);
            return plane;
        });
    }

    /// <summary>Reports the quad's size on the screen, so that the host can make an image that fits.</summary>
    public void ToModifyTex()
    {
        var size = (Is3D ? PlaneOnScreen() : Place).Size;
        Report(Is3D, isTop, new() { Z = size.X, W = size.Y });
    }

    void Report(bool is3D, bool isTop, Position? size = null) => ProtocalTools.SendProtocal(
        Method.ModifyQuad, new ModifyQuad { Index = Node.index, Is3D = is3D, IsTop = isTop, Uuid = Node.GetUUID(), Position = size });

    /// <summary>The size is negative along an axis on which the plane appears mirrored.</summary>
    Rect PlaneOnScreen()
    {
        var lowerLeft = GetMeshVPos2Screen(0);
        var lowerRight = GetMeshVPos2Screen(1);
        return new(lowerLeft, new(lowerRight.X - lowerLeft.X, GetMeshVPos2Screen(2).Y - lowerRight.Y));
    }

    public Vector2 GetMeshVPos2Screen(int index)
    {
        var vertex = Surface is { Mesh: { } mesh } surface ? surface.Transform.ToWorld(mesh.Positions[index]) : Transform.Position;
        var (corner, scale) = CameraToView;
        return corner + ViewCamera.ToPixel(vertex).AsVector2() * scale;
    }

    void Replace(Func<int, GoEntity?> create)
    {
        var old = Node;
        foreach (var attached in Object.AllBelow<ArchiveBase>(hidden: true))
            if (attached != old && attached.Transform.Parent!.Object.Above<ArchiveBase>() == old) attached.Transform.SetParent(null);
        var isSelected = ObjSelectCom.Get.IsSelect(Transform);
        if (isSelected) InputCom.Get.UnSelectTargetObject();
        old.ForgetOrigin();   // it was in pixels, or will be
        old.Delete();
        if (create(old.index) is not { } entity) return;
        entity.Object.Name = Object.Name;
        entity.Get<ArchiveQuad>()!.SetUUID(old.GetUUID());
        entity.Get<QuadComponent>()!.SetQuadTex(old.ShownPath);
        if (!isSelected) return;
        InputCom.Get.SelectTargetObject(entity, startOpt: true, isSendSelectEvt: true);
        entity.Get<PlayHighlightAnim>()?.Destroy();   // it is the same image to the user
    }

    void MoveToLayer(bool isTop)
    {
        this.isTop = isTop;
        LayerCom.Get.AddToLayer(Transform, isTop);
    }

    // Groups and scene sets adopt their members, but a 2D image is drawn only inside its layer.
    void ISettle.Settle(in Tick frame)
    {
        if (Is3D || Transform.Parent is RectNode) return;
        var view = LayerCom.Get.layers!.curView;
        Transform.SetParent(isTop ? view.layerTop : view.layerBom);
    }
}
