using Tovix.Platform;

namespace RuruzAdi;

/// <summary>The body of a tab for one kind of catalogue resource.</summary>
public sealed class ResourcesPanel : BaseSimpleView
{
    [Template] public RES_TYPE res_type { get; set; }
    /// <summary>The catalogue's folder within that kind.</summary>
    [Template] public string sub_type { get; set; } = "";

    public void OnToggle(bool isShow)
    {
        if (isShow) OnShow();
        else OnHide();
    }

    public override void OnShow()
    {
        base.OnShow();
        if (sub_type == "") sub_type = "basic";
    }
}
