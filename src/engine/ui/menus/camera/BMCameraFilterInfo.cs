using Tovix3.Tools;
using static Tovix3.EditCameraNode.Types;

namespace RuruzAdi;

/// <summary>Replaces the post effects of the chosen camera with a preset from the filter catalogue.</summary>
public sealed class BMCameraFilterInfo : Menu
{
    const string NoFilter = "无滤镜";

    public static readonly ClickKey<string> evtKey = new("MAIN_UI_BOTTOM_EVENT_BMCameraFilterInfo_BtnClick");
    static readonly ClickKey<string> subEvtKey = new("MAIN_UI_BOTTOM_EVENT_BMCameraFilterInfo_SubBtnClick");
    /// <summary>Posted by the filters of every category.</summary>
    static readonly ClickKey<string> blackEvtKey = new("MAIN_UI_BOTTOM_EVENT_BMCameraFilterInfo_BlackBtnClick");

    public BMCameraFilterInfo()
    {
        On(evtKey, OnRootBtnClick);
        On(subEvtKey, OnSubBtnClick);
        On(blackEvtKey, static (_, filter) => SetFilter(filter));
    }

    static ButtonParams[] CategoryRow() =>
    [
        .. FilterTools.GetFilterTitle().Select(static category => Branch(category.title).Posts(subEvtKey, category.key)),
        Push(NoFilter).Posts(subEvtKey),
    ];

    static void OnRootBtnClick(bool isOn, string label)
    {
        if (isOn) ReportClick(label);
        Bottom.Open(3, isOn, CategoryRow);
    }

    static void OnSubBtnClick(bool isOn, string category)
    {
        Bottom.Remove(4);
        if (!isOn) return;
        ReportClick(category);
        if (category == NoFilter)
        {
            SetFilter("");
            Bottom.Refresh(3, CategoryRow());   // Switches off the category whose row has just been closed.
        }
        else if (FilterTools.GetFilterNameList(new(category, category)) is { } filters)
            Bottom.Add(4, [.. filters.Select(static filter => SmallPush(filter.title).Posts(blackEvtKey, filter.key))]);
    }

    static void SetFilter(string key) => BMCameraInfo.Edit(new() { OperType = OperType.SetFilter, OptStr = key });
}
