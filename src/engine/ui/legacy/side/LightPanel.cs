using Tovix.Platform;
using Tovix3;

namespace RuruzAdi;

/// <summary>Lists the scene's lights and edits one of them. It also has the sliders of the scene's bloom.</summary>
public sealed class LightPanel : LightForm
{
    // In the order of the indices that SET_BLOOM takes.
    static readonly (string Caption, float Max, Func<Bloom, float> Read)[] bloomSliders =
    [
        ("辉光强度", 10, static bloom => bloom.Intensity.Value),
        ("辉光阈值", 2, static bloom => bloom.Threshold.Value),
        ("辉光扩散", 1, static bloom => bloom.Scatter.Value),
    ];

    DynamicLayout lightLayout = null!;

    static LightPanel() => LegacyWindow.RegisterHanging<LightPanel>();

    protected override void Init()
    {
        rect.Title("灯光", SliderRow.Cells, rect);
        AddControls(rect, isEditable: true, Intensity, Range, InnerAngle, OuterAngle, CookieSize, ShadowStrength);
        var bloom = RenderModel.GetVolume() == null ? new() : RenderModel.GetVolumeComponet<Bloom>();
        foreach (var (index, (caption, max, read)) in bloomSliders.Index())
        {
            var row = new SliderRow(rect, caption, max, digits: 2);
            row.Show(read(bloom));
            row.Changed += value => SetBloom(value, index);
        }
        AddLightList();
    }

    protected override void UpdateView()
    {
        base.UpdateView();
        UpdateLightList();
    }

    // The list hangs from the window's upper left corner. It is a child of the title, which the window's layout leaves in place.
    void AddLightList()
    {
        lightLayout = DynamicLayout.Make((RectNode)rect.Children[0]);
        var list = (RectNode)lightLayout.Transform;
        list.AnchorMin = list.AnchorMax = new(0, 1);
        list.Pivot = new(1, 1);
        list.Anchored = new(-2 * Grid.Gap, Grid.Gap);
    }

    protected override void OnSelectLight(ArchiveLight light)
    {
        UpdateLightList();
        UpdateSelectUI(light);
    }

    void UpdateLightList()
    {
        var lightNodes = LightCom.Get.GetLightIds();
        lightLayout.SetStrArr([.. lightNodes.Select(static light => light.Object.Name)], item => Select(lightNodes[item.dataId]));
        if ((curNode ?? lightNodes.FirstOrDefault()) is { } shown) UpdateSelectUI(shown);
    }

    void UpdateSelectUI(ArchiveLight light)
    {
        ShowLight(light);
        lightLayout.SetSelectItem(light.Object.Name);
    }

    static void Select(ArchiveLight light)
    {
        if (light.Alive()) Menu.Send(Method.SelectObject, new SelectObject { Object = light.index, NType = NodeType.Light });
    }

    static void SetBloom(float value, int index) => EventManager.Post(VOLUME_EVENT.SET_BLOOM, value, index);
}
