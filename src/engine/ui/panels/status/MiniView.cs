using System.Numerics;
using Tovix.Platform;
using Tovix3;
using VuVOD;

namespace RuruzAdi;

/// <summary>
/// The window around the picture-in-picture view: a header with a camera list and a close button. The picture itself belongs to the
/// viewport's canvas; the window follows it, and moves it when dragged.
/// </summary>
public sealed class MiniView : BaseView, ISettle
{
    const string TimeView = "时间视图";
    const float ButtonHeight = 56;
    const float HeaderHeight = ButtonHeight + 2 * Grid.Gap;
    const float MinWidth = 3 * Grid.Step + Grid.Gap;   // Fits the header's buttons.
    const float ShrinkFactor = 0.9f;

    RectNode miniRect = null!;
    Toggle openViewTog = null!;
    Label viewDesTe = null!;
    DynamicLayout viewLayout = null!;
    int shownCameraIndex = -1;
    bool wasPortrait;
    bool isPlacedByUser;
    Vector2 placedPx;   // where the picture was last put
    Vector2 room;   // how far the window could be moved to the right and up then

    static MiniView() => Templates.Add("ui/miniview/miniview", static root =>
    {
        root.Add<DragRectAutoChange>();
        root.Add<MiniView>();
    });

    static LeftPanel Toolbar => SceneObject.All<LeftPanel>(hidden: true)[0];

    /// <summary>The picture's frame, whose position and size are window pixels.</summary>
    static RectNode? Picture => LayerCom.Get.layers.Alive() ? LayerCom.Get.miniFrame : null;

    Vector2 PositionPx => new(miniRect.Position.X, miniRect.Position.Y);
    Vector2 UpperRightPosition => Vector2.Max(rect.Size - miniRect.Size, Vector2.Zero);

    protected override void BindEvent()
    {
        this.Listen(UIEvent.MINI_VIEW_UPDATE_UIPOS, ResetRectPos);
        this.Listen(MODEL_EVENT.CHANGE_ORIENTATION, OnOrientationChange);
    }

    protected override void Init()
    {
        wasPortrait = Window.SizePx.Y > Window.SizePx.X;
        miniRect = rect.New("miniRect").Fix(0, 0);
        var handle = miniRect.New("handle").Fill();
        handle.AddImage(Vector4.Zero, hitTarget: true);
        handle.Add<DragHandle>(drag => drag.Target = miniRect).Moved += _ =>
        {
            isPlacedByUser = true;
            SyncMiniTexturePos();
        };

        var header = miniRect.New("header");
        header.AnchorMin = Vector2.UnitY;
        header.AnchorMax = Vector2.One;
        header.InsetLow = new(0, -HeaderHeight);
        header.AddImage(Look.Plate, Look.Corner);

        openViewTog = header.Toggle("");
        openViewTog.Node.Place(Grid.Gap, Grid.Gap, Grid.Wide(2), ButtonHeight);
        openViewTog.Changed += UpdateViewDropInfo;
        viewDesTe = openViewTog.Object.Below<Label>()!;

        var closeBtn = header.AddCloseButton(static () => Toolbar.CloseMiniView()).Place(-Grid.Step, Grid.Gap, Grid.Cell, ButtonHeight);
        closeBtn.AnchorMin = closeBtn.AnchorMax = Vector2.UnitX;

        viewLayout = DynamicLayout.Make(header);
        viewLayout.Object.Active = false;
    }

    public override void OnShow()
    {
        base.OnShow();
        LeaveCoveredPlace();
    }

    public override void OnHide()
    {
        openViewTog.IsOn = false;
        base.OnHide();
    }

    void ISettle.Settle(in Tick frame)
    {
        rect.ToFirst();   // The picture lies behind all panels, so its window must too.
        ResetRectPos();
    }

    protected override void UpdateView()
    {
        var cameraIndex = LayerCom.Get.miniCameraIndex;
        if (cameraIndex != shownCameraIndex) viewDesTe.Text = LeftPanel.ViewLabel(cameraIndex);
        shownCameraIndex = cameraIndex;
        UpdateViewDropInfo(openViewTog.IsOn);
    }

    void UpdateViewDropInfo(bool isOpen)
    {
        viewLayout.Object.Active = isOpen;
        if (!isOpen) return;
        var entries = new List<(string Text, int? CameraIndex)>();
        foreach (var camera in Ring.Get.GetGoEntityComs<ArchiveCamera>().OrderBy(static camera => camera.cameraIndex))
        {
            entries.Add((LeftPanel.ViewLabel(camera.cameraIndex), camera.cameraIndex));
            if (camera.cameraIndex == 0) entries.Add((TimeView, null));
        }
        viewLayout.SetStrArr([.. entries.Select(static entry => entry.Text)], item => Choose(item.des, entries[item.dataId].CameraIndex));
        viewLayout.SetSelectItem(viewDesTe.Text);

        // The list opens toward the middle of the window.
        var list = (RectNode)viewLayout.Transform;
        var opensUpward = openViewTog.Node.Centre.Y < Window.SizePx.Y / 2;
        list.AnchorMin = list.AnchorMax = opensUpward ? Vector2.UnitY : Vector2.Zero;
        list.Pivot = opensUpward ? Vector2.Zero : Vector2.UnitY;
    }

    void Choose(string text, int? cameraIndex)
    {
        Log.Info("选中了Mini视图:" + text);
        viewDesTe.Text = text;
        openViewTog.IsOn = false;
        // The camera may have been deleted while the list was open.
        if (Ring.Get.GetGoEntities<ArchiveCamera>().Exists(entity => entity.Get<ArchiveCamera>()!.cameraIndex == cameraIndex))
            Toolbar.MiniView(cameraIndex!.Value);
    }

    /// <summary>Fits the window around the picture, and pulls both back if they have left the area between the menu bars.</summary>
    void ResetRectPos()
    {
        var picture = Picture;
        miniRect.Object.Active = picture is { Object.Active: true, Size.X: > 0 };
        if (picture == null || !miniRect.Object.Active) return;
        ResetUIRect(picture);
        var area = AreaAt(miniRect.Anchored, miniRect.Size);
        // In a small window, the panels and the rows together may leave no place.
        if (!isPlacedByUser && IsCovered(area) && !MoveClear(picture, IsCovered) && PanelFrame.Covers(area))
            MoveClear(picture, PanelFrame.Covers);
        if (!isPlacedByUser) MoveBelowViewCube();
        SyncMiniTexturePos();
    }

    static bool IsCovered(Rect area) => PanelFrame.Covers(area) || NewRuruzAdiView.HasRowOver(Pixels(area));

    static Rect Pixels(Rect area) => new(area.Min * LayerModel.Canvas.Scale, area.Size * LayerModel.Canvas.Scale);

    void MoveBelowViewCube()
    {
        var cube = LayerCom.Get.layers!.axisCube.Node;
        var overlap = Pixels(AreaAt(miniRect.Anchored, miniRect.Size)).Intersect(new(cube.Anchored, cube.Size)).Size;
        if (overlap is { X: > 0, Y: > 0 }) miniRect.Anchored -= new Vector2(0, overlap.Y / LayerModel.Canvas.Scale);
    }

    static Vector2 WindowSize(Vector2 pictureSizePx) => pictureSizePx / LayerModel.Canvas.Scale + new Vector2(0, HeaderHeight);

    void ResetUIRect(RectNode picture)
    {
        miniRect.Size = WindowSize(picture.Size);
        if (picture.Anchored != placedPx)
        {
            // The host has moved it, or it has been opened for the first time in a scene.
            miniRect.Position = new(picture.Anchored, 0);
            isPlacedByUser = false;
        }
        else if (room != UpperRightPosition) FollowResize();
    }

    /// <summary>Keeps the window's place among the menus and panels, which follow the edges of the program's window.</summary>
    void FollowResize()
    {
        miniRect.Anchored *= UpperRightPosition / Vector2.Max(room, Vector2.One);
        LeaveCoveredPlace();
    }

    void LeaveCoveredPlace() => isPlacedByUser &= !IsCovered(AreaAt(miniRect.Anchored, miniRect.Size));

    Rect AreaAt(Vector2 position, Vector2 size) => new(rect.InsetLow + position, size);

    /// <summary>Moves to a free place off the middle of the view, and shrinks if that makes room. Returns false if there is none.</summary>
    bool MoveClear(RectNode picture, Func<Rect, bool> isCovered)
    {
        for (var sizePx = picture.Size; WindowSize(sizePx).X >= MinWidth; sizePx = Vector2.Round(sizePx * ShrinkFactor))
        {
            if (FindPlace(WindowSize(sizePx), isCovered) is not { } place) continue;
            LayerCom.Get.SetMiniViewRect(-1, -1, sizePx.X, sizePx.Y);
            miniRect.Size = WindowSize(sizePx);
            miniRect.Anchored = place;
            return true;
        }
        return false;
    }

    // Searches from the lower right corner, where neither panels nor menus dock.
    Vector2? FindPlace(Vector2 size, Func<Rect, bool> isCovered)
    {
        var window = ((RectNode)rect.Parent!).Size;
        var last = rect.Size - size;
        for (var y = 0f; y <= last.Y; y += Grid.Step)
            for (var x = last.X; x >= 0; x -= Grid.Step)
            {
                var area = AreaAt(new(x, y), size);
                if (PanelFrame.IsAtSide(area, window) && !isCovered(area)) return new(x, y);
            }
        return null;
    }

    void ResetToOriginPos() => miniRect.Anchored = UpperRightPosition;

    void ClampToArea() => miniRect.Anchored = Vector2.Clamp(miniRect.Anchored, Vector2.Zero, UpperRightPosition);

    void SyncMiniTexturePos()
    {
        ClampToArea();
        placedPx = Vector2.Round(PositionPx);
        room = UpperRightPosition;
        Picture?.Anchored = placedPx;
    }

    // The event also comes when the window is merely resized, and then the picture stays where the user put it.
    void OnOrientationChange(bool isPortrait)
    {
        var hasTurned = isPortrait != wasPortrait;
        wasPortrait = isPortrait;
        if (!hasTurned || !isShowing) return;
        isPlacedByUser = false;
        ResetRectPos();
        ResetToOriginPos();
        SyncMiniTexturePos();
    }
}
