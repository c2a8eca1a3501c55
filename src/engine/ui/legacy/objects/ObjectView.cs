using Tovix.Platform;
using static RuruzAdi.PanelTools;

namespace RuruzAdi;

/// <summary>The toolbar for one kind of object. Its controls act on whatever is selected.</summary>
public abstract class ObjectView : BaseView
{
    private protected static readonly PanelTool Delete = Button("删除", BtnDel);
    /// <summary>Only figures can be hidden from their toolbar; the others show the button disabled.</summary>
    private protected static readonly PanelTool ShowHide = static row => Kit.Disable(row.Button("显示隐藏"));
    private protected static readonly PanelTool Relation = LogToggle("关系工具");
    private protected static readonly PanelTool Position = LogToggle("位置工具");

    public static void BtnDel() => EventManager.Post(MODEL_EVENT.DEL_OBJ);
}
