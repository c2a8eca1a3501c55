/*
 * Requests three control images of the camera's picture and then either uploads the chosen one to
 * an AI server or, without a server, displays it. Generate sends the request, and AICom's Finished
 * event brings the answer to OnControlImages, which picks one of the two ways. Pictures posted
 * with AI_PANEL_REFRESH_PICTURE arrive in RefreshPicture, which the panel also uses for its own.
 * The option buttons set processType and aiStyleType, which later steps read.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix3;
using Tovix3.Native;
using Tovix3.Painting;
using static RuruzAdi.Menu;

namespace RuruzAdi;

/// <summary>
/// Generate stores the number of the member in the preferences, so a new order would change the
/// meaning of saved values.
/// </summary>
public enum AIStyleType { None, Weak, Strong }

/// <summary>
/// Starts an AI picture and shows the result. Without a generator it shows the chosen control image, and says where the files are.
/// </summary>
public sealed class AIPanel : BaseView
{
    const float RowWidth = 5 * Grid.Step - Grid.Gap;
    const float PictureHeight = 4 * Grid.Step;
    const float StatusHeight = 1.5f * Grid.Step;
    /// <summary>
    /// The button rows start at Gap and at Gap + Step, so the status begins one step after the
    /// second row.
    /// </summary>
    const float StatusY = 2 * Grid.Step + Grid.Gap;
    const float PictureY = StatusY + StatusHeight;

    static readonly ClickKey<string> eventKey = new(UIEvent.AI_PANEL_EVENT);
    static readonly Vector2 beginSize = new(RowWidth, PictureHeight);

    static AIPanel() => Templates.Add("ui/aipanel/aipanel", static root =>
    {
        PanelFrame.AddTo(root, PanelSlot.AIPicture, RowWidth + 2 * Grid.Gap, PictureY + PictureHeight + Grid.Gap);
        root.Add<AIPanel>();
    });

    Image targetImage = null!;
    Label status = null!;
    AIStyleType aiStyleType;
    AIProcessType processType;
    /// <summary>
    /// The latest upload, kept so that a new request or the end of the panel can abort it.
    /// </summary>
    HttpCall? upload;
    /// <summary>
    /// True only while the picture comes from ShowControlImage. Choose then swaps it at once when
    /// another kind is picked.
    /// </summary>
    bool isShowingControlImage;

    static string Folder => Path.GetFullPath(Path.Combine(Paths.Data, "..", "tmp"));

    /// <summary>
    /// Built anew at each use, always with the same three paths for the same data folder.
    /// </summary>
    static CreateAIPic Request => new()
    {
        PosePath = Path.Combine(Folder, "Pose_AI.png"),
        NormalPath = Path.Combine(Folder, "Normal_AI.png"),
        PropPath = Path.Combine(Folder, "Prop_AI.png"),
    };

    protected override void BindEvent()
    {
        Own(eventKey.AddListener(OnBtnClick));
        this.Listen(UIEvent.AI_PANEL_REFRESH_PICTURE, RefreshPicture);
        AICom.Get.Finished += OnControlImages;
    }

    protected override void Destroyed()
    {
        // AICom would otherwise keep calling a destroyed panel.
        AICom.Get.Finished -= OnControlImages;
        upload?.Abort();
    }

    protected override void Init()
    {
        var picture = AddArea("picture", PictureY, PictureHeight).New("targetImage");
        // Anchored at its middle, so that it stays centred in the area when RefreshPicture changes
        // its size.
        picture.AnchorMin = picture.AnchorMax = picture.Pivot = new(0.5f);
        targetImage = picture.Add<Image>();
        targetImage.Object.Active = false;
        status = AddArea("status", StatusY, StatusHeight).Add<Label>();
        status.BestFit = (8, (int)Look.TextSize);
        status.Text = "点击“AI生图”，从摄像机画面生成控制图";
        AddRow("leftGroup", 1, Option("色块"), Option("深度"), Option("动作", isOn: true), Push("AI生图"));
        AddRow("leftGroup1", 0, Push("关闭"), Choice("风格4").Disabled(), Choice("风格3").Disabled(), Option("大佬"), Option("弱鸡"));
    }

    static ButtonParams Option(string label, bool isOn = false) => Choice(label, isOn).Styled(ButtonDefines.mainUIToggleColor);

    void AddRow(string name, int row, params ButtonParams[] buttons)
    {
        var group = ButtonGroup.Create(AddArea(name, Grid.Gap + row * Grid.Step, Grid.Cell), Row(eventKey, buttons), curRow: 0);
        ((RectNode)group.Transform).Fill().Anchored -= new Vector2(Grid.Gap, 0);   // a row begins with a gap of its own
    }

    RectNode AddArea(string name, float y, float height)
    {
        var area = rect.New(name).Fix(RowWidth, height);
        area.Anchored = new(Grid.Gap, y);
        return area;
    }

    void OnBtnClick(bool isOn, string label)
    {
        LogTools.Log($"AI_PANEL_EVENT:{label}:{isOn}");
        switch (label)
        {
            case "AI生图": Generate(); break;
            case "关闭": EventManager.Post(UIEvent.SHOW_AI_PANEL, false); break;
            // An option also reports when it is switched off; the isOn guards ignore that, so the
            // last choice stands.
            case "弱鸡" when isOn: aiStyleType = AIStyleType.Weak; break;
            case "大佬" when isOn: aiStyleType = AIStyleType.Strong; break;
            case "动作" when isOn: Choose(AIProcessType.Pose); break;
            case "深度" when isOn: Choose(AIProcessType.Depth); break;
            case "色块" when isOn: Choose(AIProcessType.Tag); break;
        }
    }

    void Choose(AIProcessType type)
    {
        processType = type;
        if (isShowingControlImage) ShowControlImage();
    }

    void Generate()
    {
        // Stops the upload of an earlier picture, whose late failure could otherwise overwrite the
        // new status.
        upload?.Abort();
        Files.CreateFolder(Folder);
        NativeBridge.Send(Method.CreateAipic, Request);
        Prefs.Set("AI_Style", (int)aiStyleType);
        // Keeps Choose from bringing back the previous images while new ones are being made.
        isShowingControlImage = false;
        targetImage.Object.Active = false;
        status.Text = "生成中…";
    }

    void OnControlImages(CreateAIPic request)
    {
        // Finished is raised for other requests as well; the pose path tells this panel's own
        // apart.
        if (request.PosePath != Request.PosePath) return;   // the host asked for these
        if (request.Error != "") status.Text = $"控制图无法写入 {Folder}";
        else if (!LabAITools.HasServer) ShowControlImage();
        else if (ReadControlImage() is { } image)
        {
            // The window may show another view than the one of the control images.
            RefreshPicture(new(image, name: "control image"));
            // Must come after RefreshPicture, which empties the status.
            status.Text = "已上传此摄像机画面，等待AI生成…";
            var size = PaintingCom.Get.FinishedShotSize;
            // The callback handles failure only.
            upload = LabAITools.CreatePicByAI(image, processType, (int)size.X, (int)size.Y, error => status.Text = $"生成失败: {error}");
        }
    }

    /// <summary>
    /// Gives null if the file is missing or cannot be decoded, and has then already put the path in
    /// the status, so callers just stop.
    /// </summary>
    Pixels? ReadControlImage()
    {
        var path = processType switch
        {
            AIProcessType.Pose => Request.PosePath,
            AIProcessType.Depth => Request.NormalPath,
            _ => Request.PropPath,
        };
        var image = Files.Read(path) is { } file ? Pixels.Decode(file) : null;
        if (image == null) status.Text = $"无法读取 {path}";
        return image;
    }

    void ShowControlImage()
    {
        if (ReadControlImage() is not { } image) return;
        RefreshPicture(new(image, name: "control image"));
        // Set after RefreshPicture, which clears it.
        isShowingControlImage = true;
        status.Text = $"未设置AI服务器，三张控制图位于\n{Folder}";
    }

    /// <summary>Shows the picture at its own size, or smaller if it would not fit.</summary>
    void RefreshPicture(Texture texture)
    {
        LogTools.Log($"AI_PANEL_REFRESH_PICTURE:{texture.Name}:{texture.Height}{texture.Width}");
        var size = new Vector2(texture.Width, texture.Height);
        var fit = beginSize / size;
        targetImage.Texture = texture;
        // One factor for both sides keeps the proportions. A picture twice as wide as the area and
        // equally high gives fits of 0.5 and 1, and is halved; the 1 keeps small pictures from
        // being enlarged.
        targetImage.Node.Size = size * Math.Min(1, Math.Min(fit.X, fit.Y));
        targetImage.Object.Active = true;
        isShowingControlImage = false;
        status.Text = "";
    }
}
