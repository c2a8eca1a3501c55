/*
 * Edits the two end colours of each SceneLine that Ring hands over. There is no stored mode: a
 * fill is a line whose two ends have the same colour, and UpdateView derives the lit toggle from
 * that. The swatches serve as the memory of each mode's colours, which SetBackground applies when
 * a toggle changes.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix3;
using VuVOD;
using static RuruzAdi.PanelTools;

namespace RuruzAdi;

/// <summary>Sets the view's background to one colour or a gradient. Its lists of drawing aids only show tips.</summary>
public sealed class AssistPanel : PopupPanel
{
    /// <summary>
    /// Compared with a squared distance, so the colours count as equal when they are less than
    /// 0.00001 apart over all four components.
    /// </summary>
    const float SameColorSquared = 1e-10f;

    static readonly string[] viewAngles = ["前\n视图", "后\n视图", "顶\n视图", "左\n视图", "右\n视图"];

    Toggle gradientTog = null!;
    Image gradientImg1 = null!;
    Image gradientImg2 = null!;
    Toggle fillTog = null!;
    Image fillImg = null!;

    static AssistPanel() => LegacyWindow.RegisterLow<AssistPanel>();

    protected override void Init()
    {
        rect.Toolbar("辅助",
            TipList("角度", static () => viewAngles.Select(static angle => new ListChoice(angle, static () => { }))),
            TipList("辅助", "轴向网格", "轴向立方", "安全框", "镜头遮罩", "磁力控制"),
            TipList("定位器", "新建", "删除", "注解", "切换"),
            static row => row.Button("导入图片", cells: 2).Clicked += static () => Log.Info("导入图片"));

        var row = rect.Row();
        var modes = row.Add<ToggleGroup>();
        gradientTog = row.Toggle("渐变", modes);
        // The two gradient swatches change one end each, while the fill swatch below writes both,
        // which keeps the line recognisable as a fill.
        gradientImg1 = row.Swatch(Look.Lit, () => Pick(gradientTog, gradientImg1, static (line, color) => line.skStartColor = color));
        gradientImg2 = row.Swatch(Look.Dark, () => Pick(gradientTog, gradientImg2, static (line, color) => line.skEndColor = color));
        fillTog = row.Toggle("填充", modes);
        fillImg = row.Swatch(Look.Lit, () => Pick(fillTog, fillImg, static (line, color) => line.skStartColor = line.skEndColor = color));
        gradientTog.Changed += _ => SetBackground(gradientImg1.Color, gradientImg2.Color);
        fillTog.Changed += _ => SetBackground(fillImg.Color, fillImg.Color);
    }

    public override void OnShow()
    {
        // Cleared before the base call so that the mode is judged by the colours alone. If it
        // stayed lit, a line with equal ends would be taken for a gradient.
        gradientTog.SetSilently(false);
        base.OnShow();
    }

    protected override void UpdateView() => Ring.Get.Execute<SceneLine>(line =>
    {
        // The user may give both ends of a gradient the same colour before choosing another one.
        if (!gradientTog.IsOn && Vector4.DistanceSquared(line.skStartColor, line.skEndColor) < SameColorSquared)
        {
            fillTog.SetSilently(true);
            fillImg.Color = line.skEndColor;
            return;
        }
        // Reached when the ends differ, or when the gradient toggle is already lit. Red to blue
        // thus lights the gradient, and red to red lights the fill unless the user is editing a
        // gradient.
        gradientTog.SetSilently(true);
        gradientImg1.Color = line.skStartColor;
        gradientImg2.Color = line.skEndColor;
    });

    /// <summary>
    /// A swatch reacts only while its own mode is on, so a colour of the inactive mode cannot
    /// overwrite the background.
    /// </summary>
    static void Pick(Toggle mode, Image swatch, Action<SceneLine, Vector4> apply)
    {
        if (mode.IsOn) PickColor(swatch, color => Ring.Get.Execute<SceneLine>(line => apply(line, color)));
    }

    static void SetBackground(Vector4 start, Vector4 end) => Ring.Get.Execute<SceneLine>(line =>
    {
        line.skStartColor = start;
        line.skEndColor = end;
    });
}
