using System.Numerics;

namespace Tovix.Platform;

/// <summary>Every control in every state, above whatever else is shown. Tests press it, people look at it.</summary>
public static class Gallery
{
    const int Cells = 8;

    /// <summary>One plate each, from the upper left; rooms above the platform add their own.</summary>
    public static List<Action<RectNode>> Plates { get; } = [Buttons, Values, Shown, Moving];

    public static Canvas Open()
    {
        var canvas = Canvas.Make("Gallery", c => (c.Reference, c.Order) = (new(1125, 2436), 1000));
        canvas.Object.Persistent = true;
        var root = (RectNode)canvas.Transform;
        root.New("background").Fill().Add<Image>(i => { i.Color = Look.Dark; i.HitTarget = true; });

        var page = root.New("page");
        var stack = page.Add<Stack>(s => { s.Spacing = Grid.Step; s.FitContent = true; });
        var (left, right) = (Column(page), Column(page));
        for (var i = 0; i < Plates.Count; i++) Plates[i]((i < (Plates.Count + 1) / 2 ? left : right).Plate());

        var scroll = root.Add<ScrollView>(s => { s.Viewport = root; s.Content = page; });
        void Turn(bool upright)
        {
            (stack.Column, stack.Align) = (upright, upright ? StackAlign.Middle : StackAlign.End);
            stack.Spacing = upright ? Grid.Step : Grid.Step / 2;   // both columns fit into a small window
            Layout.Now(page);
            page.Anchored = default;
            scroll.Offset = Math.Min(scroll.Offset, 0);   // in the middle, or from the top when there is more than fits
        }
        canvas.Resized += Turn;
        Turn(Canvas.WindowPx.Y > Canvas.WindowPx.X);
        return canvas;
    }

    static RectNode Column(RectNode page)
    {
        var column = page.New("column");
        column.Add<Stack>(s => { s.Column = true; s.Spacing = Grid.Step; s.FitContent = true; });
        return column;
    }

    static RectNode Row(RectNode plate, string heading)
    {
        var row = plate.Row();
        // In a cell of its own, so that it keeps clear of the plate's edge.
        row.New("heading").Fix(Grid.Wide(2), Grid.Cell).New(heading).Fill(Grid.Gap).Add<Label>(l => (l.Text, l.Size, l.Align) = (heading, Look.HeadingSize, Align.Left));
        return row;
    }

    static void Buttons(RectNode plate)
    {
        var row = Row(plate, "按钮");
        row.Button("普通");
        row.Button("悬停").Face!.Veil = Look.Hover;
        row.Button("按下").Face!.Veil = Look.Pressed;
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
        var reading = row.Text("40 %");
        slider.Changed += value => reading.Text = $"{value * 100:0} %";

        row = Row(plate, "开关");
        row.Switch();
        row.Switch(on: true);
        row.Text("进度");
        row.Progress(4, 0.65f);
        row.Text("65 %");
    }

    static void Shown(RectNode plate)
    {
        var row = Row(plate, "文本");
        foreach (var text in new[] { "光", "骨骼", "摄像机", "三点灯光", "IK/FK", "Reset", "镜头 35 mm", "保存为新的姿势预设" }) row.Cell(text);

        row = Row(plate, "图片");
        var picture = new Texture(Sunset(), name: "sunset");
        foreach (var (tint, corner) in new[] { (Look.White, 0f), (Look.White, 12f), (Look.White, 40f), (Look.Violet, 12f), (Look.White with { W = 0.4f }, 12f) })
            row.New("picture").Fix(Grid.Cell, Grid.Cell).Add<Image>(i => { i.Texture = picture; i.Color = tint; i.Corner = corner; });
        foreach (var color in new[] { Look.Black, Look.Lit, Look.Violet })
            row.New("colour").Fix(Grid.Cell, Grid.Cell).Add<Image>(i => { i.Color = color; i.Corner = Look.Corner; i.HitTarget = true; });
    }

    static void Moving(RectNode plate)
    {
        var row = Row(plate, "滚动");
        var content = row.ScrollRow(Cells).Content!;
        foreach (var text in new[] { "站立", "行走", "奔跑", "跳跃", "坐下", "躺下", "蹲下", "转身", "挥手", "鞠躬", "拥抱", "举手", "思考", "睡觉" }) content.Button(text);

        row = Row(plate, "列表");
        row.Get<Stack>()!.Align = StackAlign.End;
        List(row);
        DragArea(row);
    }

    static void List(RectNode row)
    {
        var view = row.New("list").Fix(Grid.Wide(4), Grid.Wide(3));
        view.Add<Image>(i => { i.Color = default; i.HitTarget = true; });
        var content = view.New("content");
        content.AnchorMin = content.AnchorMax = content.Pivot = Vector2.UnitY;
        content.Size = new(Grid.Wide(4), 0);
        var scroll = view.Add<ScrollView>(s => { s.Viewport = view; s.Content = content; });
        var template = view.Cell("", 4);
        template.Add<PushButton>();
        view.Add<RecyclingList>(l =>
        {
            (l.View, l.Row, l.Spacing, l.Count) = (scroll, template, Grid.Gap, 1000);
            l.Fill = static (row, index) => row.Object.Below<Label>()!.Text = $"第 {index + 1} 项";
        });
    }

    static void DragArea(RectNode row)
    {
        var area = row.New("area").Fix(Grid.Wide(4), Grid.Wide(3));
        area.Add<Image>(i => { i.Color = Look.Black; i.Corner = Look.Corner; i.HitTarget = true; });
        area.Clips = true;
        var cell = area.Cell("拖动");
        cell.Anchored = new(Grid.Wide(4) / 2 - Grid.Cell / 2, Grid.Step);
        cell.Add<DragHandle>(h => h.Target = cell);
    }

    // Something with colours to look at: no picture file is needed.
    static Pixels Sunset()
    {
        const int size = 128;
        var pixels = new Pixels(size, size);
        for (var y = 0; y < size; y++)
            for (var x = 0; x < size; x++)
            {
                var sky = Vector4.Lerp(new(0.96f, 0.62f, 0.36f, 1), new(0.22f, 0.28f, 0.52f, 1), y / (float)size);
                var sun = Vector2.Distance(new(x, y), new(84, 62)) < 18;
                var hill = y < 34 + 12 * MathF.Sin(x / 21f) + 5 * MathF.Sin(x / 9f);
                pixels[x, y] = hill ? new(0.11f, 0.13f, 0.2f, 1) : sun ? new(1, 0.9f, 0.7f, 1) : sky;
            }
        return pixels;
    }
}
