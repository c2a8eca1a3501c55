using Tovix.Platform;
using Tovix3;

namespace RuruzAdi;

/// <summary>The older light panel. It shows the selected light, and changes only its colour and whether it is on.</summary>
public sealed class LightView : LightForm
{
    static LightView() => LegacyWindow.RegisterHanging<LightView>();

    protected override void Init()
    {
        rect.Title("灯光", SliderRow.Cells, rect);
        AddControls(rect, isEditable: false, Intensity, Range, InnerAngle, CookieSize, ShadowStrength);
        rect.Button("强制删除", SliderRow.Cells).Slim().Clicked += BtnDel;
    }

    public override void OnShow()
    {
        base.OnShow();
        UpdateSelectUI(null);
    }

    protected override void OnSelectLight(ArchiveLight light) => UpdateSelectUI(light);

    /// <param name="light">Null for the selected light.</param>
    public void UpdateSelectUI(ArchiveLight? light)
    {
        if ((light ?? ArchiveCom.SelectedNode as ArchiveLight) is { } shown) ShowLight(shown);
        else Log.Error("未获取到灯光信息");
    }

    /// <summary>Deletes the shown light, even if it is the scene's default one.</summary>
    public void BtnDel()
    {
        if (curNode is { } light) LightCom.Get.DeleteLight(light.Object.Name);
    }
}
