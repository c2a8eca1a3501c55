using Zarn;

namespace RuruzAdi;

/// <summary>Creates the editor canvas and its layers at startup.</summary>
public sealed class LayerManager : BaseManager
{
    /// <summary>The gizmo toolkit's application object. It exists only after <see cref="GizView"/> was shown.</summary>
    public static ZarnApp? app { get; set; }

    public override void BindEvent() =>
        this.Listen(LayerEvent.SET_GRID, static isShow => ZarnSceneGrid.Get?.Settings.IsVisible = isShow);

    public override void Init() => LayerModel.GetLayer(TXUILayer.UI);
}
