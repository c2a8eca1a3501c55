/*
 * Forms the frame of the model window: source toggles on top, and tabs whose pages are built here
 * and in the class's other parts. ModModel holds the current model, and the pages read its
 * materials and animations when they are opened or when the built-in model is switched. The
 * material list hands its choice to matPanel. Animations are driven through playToggle, whose
 * handler starts and stops the player, while dragging animSlider stops playback and poses the
 * model directly.
 */
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>Shows the scene settings, the materials and the animations of the current model, and the post effects.</summary>
public sealed partial class ModelView : BaseSimpleView
{
    const int Cells = 6;

    SceneObject? builtinModel;
    ChoiceList matList = null!;
    MatPanel matPanel = null!;
    ChoiceList selector = null!;
    Slider animSlider = null!;
    Toggle playToggle = null!;
    /// <summary>The chosen animation; null stands for the model's default one.</summary>
    string? currentAnimString;

    static ModelView() => LegacyWindow.RegisterHanging<ModelView>();

    static bool HasModel => ModModel.Instance.GetCurrentModel() != null;

    protected override void BindEvent() => this.Listen(UIEvent.UPDATE_MAT_VIEW, UpdateMatView);

    protected override void Init()
    {
        rect.Title("模型", Cells, rect);
        var sources = rect.Row();
        sources.Toggle("内置模型", cells: 2).Slim().Changed += ShowBuiltinModel;
        sources.Toggle("导入", cells: 2).Slim().Changed += OpenImporter;
        sources.Toggle("浮窗", cells: 2).Slim().Changed += ShowFloatWindow;

        var tabs = new TabBar(rect, Cells);
        tabs.Add("场景", BuildScenePanel);
        var materials = tabs.Add("材质", BuildMaterialPanel);
        materials.Changed += _ => OpenModelPage(materials, UpdateMatView);
        var animations = tabs.Add("动画", BuildAnimationPanel);
        animations.Changed += _ => OpenModelPage(animations, OnUpdateAnim);
        tabs.Add("后处理", BuildVolumePanel);
    }

    protected override void Destroyed()
    {
        // The view made this object itself and so destroys it; it is null or dead if the toggle
        // was never used.
        if (builtinModel.Alive()) builtinModel.Destroy();
        ModModel.Instance.ClearMatList();
    }

    static void OpenImporter(bool isOn) => EventManager.Post(UIEvent.SHOW_STARTVIEW, isOn);
    static void ShowFloatWindow(bool isOn) => EventManager.Post(UIEvent.SHOW_FLOAT_WINDOW, isOn);

    /// <summary>Lets a control inside the scroll view keep a drag to itself.</summary>
    public static void OnDisableScroll(ScrollView view) => view.Enabled = false;
    public static void OnEnableScroll(ScrollView view) => view.Enabled = true;

    public void ShowBuiltinModel(bool isOn)
    {
        // Created on first use and then only shown or hidden, so switching back doesn't build it
        // again.
        if (!builtinModel.Alive()) builtinModel = SampleModel.Create();
        builtinModel.Active = isOn;
        ModModel.Instance.model = isOn ? builtinModel : null;
        UpdateMatView();
        OnUpdateAnim();
    }

    void BuildMaterialPanel(RectNode page)
    {
        matList = new(page, Cells, lines: 3);
        matPanel = page.Row(column: true).Add<MatPanel>();
    }

    /// <summary>Closes the page again if there is no model that it could show.</summary>
    static void OpenModelPage(Toggle tab, Action update)
    {
        // Setting IsOn here can raise Changed and re-enter this method, which then does nothing
        // because the tab is off.
        if (tab.IsOn && !HasModel) tab.IsOn = false;
        else if (tab.IsOn) update();
    }

    void UpdateMatView()
    {
        LogTools.Log("更新材质球");
        if (ModModel.Instance.UpdateMatList() is not { } materials) return;
        // Keeps the edited material chosen if it is still in the list. FindIndex gives -1 for one
        // that is gone, which Max turns into the first entry.
        var chosen = Math.Max(materials.FindIndex(material => material == matPanel.Current), 0);
        matList.Show([.. materials], static material => material.Name, matPanel.SetMaterial, chosen);
        // With an empty list chosen is still 0, so indexing would throw; the panel then keeps its
        // previous material.
        if (materials.Count > 0) matPanel.SetMaterial(materials[chosen]);
    }

    void BuildAnimationPanel(RectNode page)
    {
        selector = new(page, Cells, lines: 3);
        var row = page.Row();
        playToggle = row.Toggle("播放");
        playToggle.Changed += OnPlayerAnim;
        animSlider = row.Slider(Cells - 1);
        animSlider.Changed += OnAnimSlider;
    }

    /// <summary>
    /// Falls back to the player's default clip if no animation is chosen or the lookup gives no
    /// clip; null means there is no player.
    /// </summary>
    Clip? CurrentClip => ModModel.Instance.GetAnimation() is { } player ? player[currentAnimString ?? ""]?.Clip ?? player.Default : null;

    void OnUpdateAnim()
    {
        string[] names = [.. ModModel.Instance.GetAnimation()?.States.Select(static state => state.Name) ?? []];
        // A name from the previous model is dropped if the new one lacks it. IndexOf then gives
        // -1, so no entry is marked.
        if (!names.Contains(currentAnimString)) currentAnimString = null;
        selector.Show(names, static name => name, OnChangeAnimation, Array.IndexOf(names, currentAnimString));
    }

    void OnChangeAnimation(string name)
    {
        currentAnimString = name;
        // With the toggle already on, setting it would be no change and start nothing, so the new
        // clip is played directly. Otherwise the toggle's handler plays it.
        if (playToggle.IsOn) OnPlayerAnim(true);
        else playToggle.IsOn = true;
    }

    void OnPlayerAnim(bool isOn)
    {
        if (isOn) ModModel.Instance.GetAnimation()?.Play(currentAnimString);
        else ModModel.Instance.GetAnimation()?.Stop();
    }

    /// <summary>
    /// The progress is a fraction of the clip: 0.25 of a clip of 2 seconds poses the model at 0.5
    /// seconds.
    /// </summary>
    void OnAnimSlider(float progress)
    {
        playToggle.IsOn = false;   // or the next frame would overwrite the pose
        if (CurrentClip is { } clip) clip.Pose(ModModel.Instance.model!.Transform, progress * clip.Length);
    }
}
