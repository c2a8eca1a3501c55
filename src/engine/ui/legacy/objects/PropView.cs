/*
 * Builds the prop toolbar and a list of four layer moves that a toggle unfolds below the title.
 * Choosing an entry looks up the selected quad at that moment and applies the move from the layers
 * table. Grouping sends a menu command instead.
 */
using Tovix.Platform;
using Tovix3;
using VuVOD;
using static RuruzAdi.PanelTools;

namespace RuruzAdi;

/// <summary>Groups and replaces the selected prop, and moves a selected image quad between the layers.</summary>
public sealed class PropView : ReplaceableView
{
    static readonly (string Label, Action<QuadComponent> Move)[] layers =
    [
        ("前景", static quad => quad.ToTopLayer(isTop: true)),
        ("后景", static quad => quad.ToTopLayer(isTop: false)),
        ("前景3D", static quad => quad.To3D(isTop: true)),
        ("后景3D", static quad => quad.To3D(isTop: false)),
    ];

    DynamicLayout funcationLayout = null!;

    static PropView() => LegacyWindow.RegisterLow<PropView>();

    protected override void Init()
    {
        // The lambda reads funcationLayout when the toggle changes, so the layout may be made
        // after the toolbar.
        rect.Toolbar("道具", Button("打组", OnGroupBtnClick), Replace(RES_TYPE.obj),
            row => row.Toggle("面片图层").Changed += isOn => funcationLayout.Object.Active = isOn);
        UpdateFuncationUI();
    }

    void UpdateFuncationUI()
    {
        funcationLayout = DynamicLayout.Make(rect).SetStrArr([.. layers.Select(static layer => layer.Label)], static item =>
        {
            Log.Info(item.des);
            QuadComponent? selected = null;
            // The callback stores the quad it is given; without a selected quad it stays null and
            // the choice does nothing.
            Ring.Get.Execute<SelectedTarget, QuadComponent>((_, quad) => selected = quad);
            // The id is used as an index into layers, so labels and moves must keep one order: 2
            // is the 3D foreground.
            if (selected != null) layers[item.dataId].Move(selected);
        });
        funcationLayout.Transform.Index = BelowTitle;
        funcationLayout.Object.Active = false;
    }

    static void OnGroupBtnClick()
    {
        Log.Info("打组");
        Menu.Send(Method.EditGroup, new EditGroup { OperType = EditGroup.Types.OperType.CreateBySelect });
    }
}
