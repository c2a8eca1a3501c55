/*
 * Fills toolbars with captions: TipButton and TipList make the entries, and the panels attach no
 * handlers of their own. Each panel registers itself with LegacyWindow in its static constructor
 * and builds its content in Init. The arrays in LibraryLists are passed to several toolbars, so a
 * changed entry shows up in each panel that uses that array. RibbonPanel has only a title.
 */
using static RuruzAdi.LibraryLists;
using static RuruzAdi.PanelTools;

namespace RuruzAdi;

// The library panels that only show their captions and entries as tips. AnimLibraryPanel also acts on files.

/// <summary>The entries that several libraries share.</summary>
static class LibraryLists
{
    /// <summary>
    /// Used by the action, face and gesture panels, while the material panel spells out its own
    /// names. The readonly modifier protects the reference and not the elements, so code that
    /// writes to an element changes it for all users of the array.
    /// </summary>
    public static readonly string[] BuiltIn = ["自带1", "自带2", "自带3", "自带4", "自带5"];
    public static readonly string[] Bought = ["已购1", "已购2", "已购3", "已购4", "已购5"];
    public static readonly string[] SelfMade = ["自制1", "自制2", "自制3", "自制4"];
    public static readonly string[] Operations = ["新建", "复制", "删除"];
    public static readonly string[] Controls = ["控制器", "滑块"];
    public static readonly string[] Adjustments = ["融合变形", "镜像全部", "镜像局部"];
}

public sealed class ActionLibraryPanel : PopupPanel
{
    /// <summary>
    /// A static constructor runs once, at the first use of the type, so the panel is not registered
    /// until something touches the class.
    /// </summary>
    static ActionLibraryPanel() => LegacyWindow.RegisterLow<ActionLibraryPanel>();

    /// <summary>
    /// The bought actions are grouped by kind, such as single, group or prop, so they are listed
    /// here instead of taken from Bought.
    /// </summary>
    protected override void Init() => rect.Toolbar("动作库",
        TipButton("随机动作"),
        TipButton("初始动作"),
        TipList("自带动作", BuiltIn),
        TipList("已购动作", "单人", "多人", "道具", "场景", "模板"),
        TipList("操作动作", Operations),
        TipList("自制动作", SelfMade),
        TipList("动作面板", Controls),
        TipList("动作捕捉", "快照捕捉", "手办捕捉"),
        TipList("调节功能", Adjustments));
}

public sealed class FaceLibraryPanel : PopupPanel
{
    static FaceLibraryPanel() => LegacyWindow.RegisterLow<FaceLibraryPanel>();

    protected override void Init() => rect.Toolbar("表情库",
        TipButton("随机表情"),
        TipButton("初始表情"),
        TipList("自带表情", BuiltIn),
        TipList("已购表情", Bought),
        TipList("操作表情", Operations),
        TipList("自制表情", SelfMade),
        TipList("表情面板", Controls),
        TipList("表情捕捉", "快照捕捉"),
        TipList("表情绘制", "贴图绘制"),
        TipList("调节功能", Adjustments));
}

public sealed class GestureLibraryPanel : PopupPanel
{
    static GestureLibraryPanel() => LegacyWindow.RegisterLow<GestureLibraryPanel>();

    protected override void Init() => rect.Toolbar("手势库",
        TipButton("左手"),
        TipButton("右手"),
        TipButton("随机手势"),
        TipButton("初始手势"),
        TipList("自带手势", BuiltIn),
        TipList("已购手势", Bought),
        TipList("操作手势", Operations),
        TipList("自制手势", SelfMade),
        TipList("手势面板", Controls),
        TipList("手势捕捉", "快照捕捉"),
        TipList("调节功能", Adjustments));
}

public sealed class MaterialLibraryPanel : PopupPanel
{
    static MaterialLibraryPanel() => LegacyWindow.RegisterLow<MaterialLibraryPanel>();

    /// <summary>
    /// Only the operations and self-made entries come from the shared lists, so a change to BuiltIn
    /// or Bought does not reach this panel.
    /// </summary>
    protected override void Init() => rect.Toolbar("材质库",
        TipButton("随机材质"),
        TipButton("初始材质"),
        TipList("自带材质", "自带写实", "自带卡通", "自带AO", "自带透明", "自带参考"),
        TipList("已购材质", "卡通包1", "卡通包2", "卡通包1", "卡通包2"),
        TipList("操作材质", Operations),
        TipList("自制材质", SelfMade),
        TipList("材质面板", ".", "."));
}

public sealed class SurfaceDiyPanel : PopupPanel
{
    static SurfaceDiyPanel() => LegacyWindow.RegisterLow<SurfaceDiyPanel>();

    protected override void Init() =>
        rect.Toolbar("外观", TipButton("脸妆"), TipButton("眼妆"), TipButton("发型"), TipButton("服饰"), TipButton("饰品"));
}

public sealed class TransformPanel : PopupPanel
{
    static TransformPanel() => LegacyWindow.RegisterLow<TransformPanel>();

    protected override void Init() => rect.Toolbar("变形", TipButton("身体"), TipButton("头部"), TipButton("皮肤"));
}

public sealed class RibbonPanel : BaseSimpleView
{
    static RibbonPanel() => LegacyWindow.RegisterLow<RibbonPanel>();

    protected override void Init() => rect.Title("功能区", cells: 3, rect);
}
