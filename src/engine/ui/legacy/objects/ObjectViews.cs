/*
 * Declares one toolbar per kind of object, each built in Init from the shared tools of ObjectView
 * and a few of its own. The classes hold no state, and the order of the arguments is the order of
 * the controls. Each static constructor registers its view with LegacyWindow.
 */
using Tovix3;
using static RuruzAdi.PanelTools;

namespace RuruzAdi;

// The toolbars that are nothing but a row of controls.

public sealed class TovixEffectView : ObjectView
{
    static TovixEffectView() => LegacyWindow.RegisterLow<TovixEffectView>();

    protected override void Init() => rect.Toolbar("特效", Delete, ShowHide, Relation, Position, LogToggle("调整"));
}

public sealed class TovixGroupView : ObjectView
{
    static TovixGroupView() => LegacyWindow.RegisterLow<TovixGroupView>();

    /// <summary>
    /// The four alignment buttons bind to the ObjSelectCom instance that Get returns while Init
    /// runs; it isn't looked up again on a click.
    /// </summary>
    protected override void Init() => rect.Toolbar("组", Delete, ShowHide, Relation, Position,
        Button("轴心居中", ObjSelectCom.Get.ResetAlignCenter),
        Button("X对齐", ObjSelectCom.Get.ResetAlignX),
        Button("Y对齐", ObjSelectCom.Get.ResetAlignY),
        Button("Z对齐", ObjSelectCom.Get.ResetAlignZ));
}

public sealed class TovixLocatorView : ObjectView
{
    static TovixLocatorView() => LegacyWindow.RegisterLow<TovixLocatorView>();

    protected override void Init() => rect.Toolbar("定位器", Delete, ShowHide, Relation, Position);
}

public sealed class TovixQuadView : ObjectView
{
    static TovixQuadView() => LegacyWindow.RegisterLow<TovixQuadView>();

    protected override void Init() => rect.Toolbar("面片", Delete, ShowHide, Relation, Position, LogToggle("贴图"), LogToggle("材质"));
}

public sealed class TovixSceneView : ObjectView
{
    static TovixSceneView() => LegacyWindow.RegisterLow<TovixSceneView>();

    protected override void Init() => rect.Toolbar("场景", Delete, ShowHide, Relation, Position,
        LogToggle("动作库"), LogToggle("动画库"), LogToggle("材质库"), LogToggle("植物工具"), LogToggle("地编工具"));
}

public sealed class CameraView : ObjectView
{
    static CameraView() => LegacyWindow.RegisterLow<CameraView>();

    /// <summary>
    /// Unlike the other toolbars here, this one leaves out the relation and position tools.
    /// </summary>
    protected override void Init() => rect.Toolbar("摄像机", Delete, ShowHide,
        LogToggle("功能"), LogToggle("镜头"), LogToggle("调色"), LogToggle("效果"), LogToggle("滤镜"));
}
