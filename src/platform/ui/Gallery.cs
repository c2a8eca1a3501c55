/*
 * Builds a canvas that displays sample controls in fixed states. Open creates the canvas, a page
 * with two columns and a scroll view, then lets each builder in Plates fill a panel of its own.
 * The builders share Row, which starts a line with a heading and returns it so that controls can
 * be appended. A local function in Open arranges the columns by orientation; it runs once at the
 * end of Open and again whenever the canvas reports a resize.
 */
using System.Numerics;

namespace Tovix.Platform;

/// <summary>Shows every control in every state, on top of the other UI. Used for visual review and as a test fixture.</summary>
public static class Gallery
{
    const int Cells = 8;

    /// <summary>Builders that each fill one panel of the gallery. Higher layers add their own.</summary>
    public static List<Action<RectNode>> Plates { get; } = [Buttons, Values, TextAndImages, Scrolling];

    /// <summary>
    /// Reads Plates once, so a builder added later shows only in a gallery opened after that.
    /// </summary>
    public static Canvas Open()
    {
        var canvas = Canvas.Make("Gallery", c =>
        {
            c.Reference = new(1125, 2436);
            c.Order = 1000;
        });
        canvas.Object.Persistent = true;
        var root = (RectNode)canvas.Transform;
        root.New("background").Fill().AddImage(Look.Dark, hitTarget: true);

        var page = root.New("page");
        var stack = page.Add<Stack>(s =>
        {
            s.Spacing = Grid.Step;
            s.FitContent = true;
        });
        var left = Column(page);
        var right = Column(page);
        // The first half of the builders, rounded up, goes to the left column: of four, 0 and 1 go
        // left and 2 and 3 right; of five, 0 to 2 go left.
        for (var i = 0; i < Plates.Count; i++) Plates[i]((i < (Plates.Count + 1) / 2 ? left : right).Plate());

        var scroll = root.Add<ScrollView>(s =>
        {
            s.Viewport = root;
            s.Content = page;
        });
        void Orient(bool portrait)
        {
            stack.Column = portrait;
            stack.Align = portrait ? StackAlign.Middle : StackAlign.End;
            stack.Spacing = portrait ? Grid.Step : Grid.Step / 2;   // Tighter in landscape, so that both columns fit a small window.
            // Comes after the direction and spacing are set and before the position and offset, so
            // that those apply to a page already laid out for the new orientation.
            Layout.Now(page);
            page.Anchored = default;
            scroll.Offset = Math.Min(scroll.Offset, 0);   // Centred, or aligned to the top if the page overflows.
        }
        canvas.Resized += Orient;
        // Resized is raised only for later changes of the window size, so the first arrangement is
        // made here. The test matches the one in Canvas.Follow: a square window counts as
        // landscape.
        Orient(Canvas.WindowPx.Y > Canvas.WindowPx.X);
        return canvas;
    }

    static RectNode Column(RectNode page)
    {
        var column = page.New("column");
        column.Add<Stack>(s =>
        {
            s.Column = true;
            s.Spacing = Grid.Step;
            s.FitContent = true;
        });
        return column;
    }

    static RectNode Row(RectNode plate, string heading)
    {
        var row = plate.Row();
        // The wrapping cell keeps the heading away from the panel's edge.
        var cell = row.New("heading").Fix(Grid.Wide(2), Grid.Cell);
        cell.New(heading).Fill(Grid.Gap).Add<Label>(l =>
        {
            l.Text = heading;
            l.Size = Look.HeadingSize;
            l.Align = Align.Left;
        });
        return row;
    }

    static void Buttons(RectNode plate)
    {
        var row = Row(plate, "按钮");
        row.Button("普通");
        // The highlight is set by hand, so that the state shows without a pointer.
        row.Button("悬停").Face!.Highlight = Look.Hover;
        row.Button("按下").Face!.Highlight = Look.Pressed;
        Kit.Disable(row.Button("停用"));
        row.Button("全局/局部");
        row.Button("添加角色");
        row.Button("导入三维模型", 2);

        row = Row(plate, "单选");
        var group = row.Add<ToggleGroup>();
        foreach (var text in new[] { "动作", "表情", "手势", "灯光", "相机", "场景", "道具" }) row.Toggle(text, group);
        Kit.Disable(row.Toggle("停用", group));
        row.Object.AllBelow<Toggle>()[1].IsOn = true;

        row = Row(plate, "菜单");
        foreach (var text in new[] { "编辑", "显示", "渲染" }) Kit.Dot(row.Button(text).Node);
        row.Dropdown(3, 1, "低 1280 × 720", "中 1920 × 1080", "高 3840 × 2160", "原始尺寸");
        row.Toggle("网格").IsOn = true;
        row.Toggle("阴影");
    }

    static void Values(RectNode plate)
    {
        var row = Row(plate, "文字");
        row.Field("可以编辑的文字", 4);
        row.Field("正在输入", 4).Focus();

        row = Row(plate, "数值");
        row.Field("50").Content = TextContent.Integer;
        row.Field("0.75").Content = TextContent.Decimal;
        var slider = row.Slider(5, 0.4f);
        // Written by hand to match the 0.4 above, because the listener is attached after the
        // slider is made and rewrites the text only on a change.
        var reading = row.Text("40 %");
        slider.Changed += value => reading.Text = $"{value * 100:0} %";

        row = Row(plate, "开关");
        row.Switch();
        row.Switch(on: true);
        row.Text("进度");
        row.Progress(4, 0.65f);
        row.Text("65 %");
    }

    static void TextAndImages(RectNode plate)
    {
        var row = Row(plate, "文本");
        foreach (var text in new[] { "光", "骨骼", "摄像机", "三点灯光", "IK/FK", "Reset", "镜头 35 mm", "保存为新的姿势预设" }) row.Cell(text);

        row = Row(plate, "图片");
        // The images below share this one texture and differ only in tint and corner radius.
        var picture = new Texture(Sunset(), name: "sunset");
        (Vector4 Tint, float Corner)[] variants =
            [(Look.White, 0), (Look.White, 12), (Look.White, 40), (Look.Violet, 12), (Look.White with { W = 0.4f }, 12)];
        foreach (var (tint, corner) in variants)
            row.New("picture").Fix(Grid.Cell, Grid.Cell).AddImage(tint, corner).Texture = picture;
        foreach (var color in new[] { Look.Black, Look.Lit, Look.Violet })
            row.New("colour").Fix(Grid.Cell, Grid.Cell).AddImage(color, Look.Corner, hitTarget: true);
    }

    static void Scrolling(RectNode plate)
    {
        var row = Row(plate, "滚动");
        // The row is made for 8 cells but gets 14 buttons, so that there is something to scroll.
        var content = row.ScrollRow(Cells).Content!;
        foreach (var text in new[] { "站立", "行走", "奔跑", "跳跃", "坐下", "躺下", "蹲下", "转身", "挥手", "鞠躬", "拥抱", "举手", "思考", "睡觉" })
            content.Button(text);

        row = Row(plate, "列表");
        row.Get<Stack>()!.Align = StackAlign.End;
        List(row);
        DragArea(row);
    }

    static void List(RectNode row)
    {
        var view = row.New("list").Fix(Grid.Wide(4), Grid.Wide(3));
        view.AddImage(Vector4.Zero, hitTarget: true);
        var content = view.New("content");
        // Y points up, so (0, 1) is the upper left corner: the content hangs from the top of the
        // view and extends downwards.
        content.AnchorMin = content.AnchorMax = content.Pivot = Vector2.UnitY;
        content.Size = new(Grid.Wide(4), 0);
        var scroll = view.Add<ScrollView>(s =>
        {
            s.Viewport = view;
            s.Content = content;
        });
        var template = view.Cell("", 4);
        template.Add<PushButton>();
        view.Add<RecyclingList>(l =>
        {
            l.View = scroll;
            l.Row = template;
            l.Spacing = Grid.Gap;
            l.Count = 1000;
            // The index counts from zero, so 0 reads as 1 and 999 as 1000. The text is replaced as
            // a whole, so nothing remains of what the row showed before.
            l.Fill = static (row, index) => row.Object.Below<Label>()!.Text = $"第 {index + 1} 项";
        });
    }

    static void DragArea(RectNode row)
    {
        var area = row.New("area").Fix(Grid.Wide(4), Grid.Wide(3));
        area.AddImage(Look.Black, Look.Corner, hitTarget: true);
        // Canvas.Walk cuts the children's clip to this box, so the cell disappears where it is
        // dragged past the edge.
        area.Clips = true;
        var cell = area.Cell("拖动");
        // X is the margin that centres one cell in the area: 358.85 / 2 - 81.56 / 2, about 138.6
        // units.
        cell.Anchored = new(Grid.Wide(4) / 2 - Grid.Cell / 2, Grid.Step);
        cell.Add<DragHandle>(h => h.Target = cell);
    }

    // A generated sample image, so that the gallery needs no file.
    static Pixels Sunset()
    {
        const int Size = 128;
        var pixels = new Pixels(Size, Size);
        for (var y = 0; y < Size; y++)
            for (var x = 0; x < Size; x++)
            {
                var sky = Vector4.Lerp(new(0.96f, 0.62f, 0.36f, 1), new(0.22f, 0.28f, 0.52f, 1), y / (float)Size);
                var sun = Vector2.Distance(new(x, y), new(84, 62)) < 18;
                // The two waves add at most 17 either way, so the hill's edge stays between 17 and
                // 51. At x = 0 both sines are zero and the hill fills y < 34.
                var hill = y < 34 + 12 * MathF.Sin(x / 21f) + 5 * MathF.Sin(x / 9f);
                pixels[x, y] = hill ? new(0.11f, 0.13f, 0.2f, 1) : sun ? new(1, 0.9f, 0.7f, 1) : sky;
            }
        return pixels;
    }
}
