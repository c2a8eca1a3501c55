/*
 * Lets the user pick a group of blend shapes and set their weights. A click in the type list posts
 * CHANGE_TYPE; OnChangeType then reads that group's controls from the configuration, rebuilds the
 * category toggles and passes the controls to OnSetRes. That method stores the filtered controls
 * in the shared FloatViewModel, from which the slider rows read them by index.
 */
using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>The blend shape window: a list of types, the sliders of the chosen type, and a bar that filters them by category.</summary>
public sealed class FloatView : BaseSimpleView
{
    const int TypeCells = 2;
    const int SliderCells = 5;
    const int Lines = 8;

    RecyclingList typeScrollView = null!;
    RecyclingList sliderScrollView = null!;
    RectNode topBar = null!;
    BS_TYPE_CONFIG? chosenType;

    static FloatViewModel Model => FloatViewModel.Instance;

    // At the left, because the model view that opens it takes the right edge.
    static FloatView() => LegacyWindow.Register<FloatView>(Vector2.UnitY, LegacyWindow.BesideToolbar);

    protected override void BindEvent() => this.Listen(FLOAT_VIEW_EVENT.CHANGE_TYPE, OnChangeType);

    protected override void Init()
    {
        using var config = new StreamReader(typeof(FloatView).Assembly.GetManifestResourceStream("shapes.json")!);
        // Must come before the type list is built, because its row count is taken from this
        // configuration.
        Model.config = config.ReadToEnd();

        var header = rect.Row();
        // Takes 4 of the 7 cells and leaves 3 for the three buttons.
        header.Title("形变", TypeCells + SliderCells - 3, rect);
        header.Button("分类").Slim().Clicked += H;
        header.Button("清零").Slim().Clicked += ClearAllShape;
        header.Button("关闭").Slim().Clicked += static () => EventManager.Post(UIEvent.SHOW_FLOAT_WINDOW, false);

        var filterRow = rect.Row();
        filterRow.Line("筛选", TypeCells);
        topBar = filterRow.Row();
        // The lit category can be switched off again, which is the way back to the unfiltered
        // list.
        topBar.Add<ToggleGroup>(static group => group.AllowNone = true);

        var lists = rect.Row();
        typeScrollView = lists.List(TypeCells, Lines, FloatViewCellType.Build);
        typeScrollView.Fill = (row, index) => row.Get<FloatViewCellType>()!.onUpdateItem(index, chosenType);
        typeScrollView.Count = FloatViewCellType.Rows().Length;
        sliderScrollView = lists.List(SliderCells, Lines, FloatViewCellType2.Build);
        sliderScrollView.Fill = static (row, index) => row.Get<FloatViewCellType2>()!.onUpdateItem(index);
    }

    void OnChangeType(BS_TYPE_CONFIG type)
    {
        // A type whose list is missing leaves the former choice and sliders in place.
        if (Model.GetConfig<BS_CONFIG>(type.config_name) is not { } controls)
        {
            LogTools.LogError($"The blend shape configuration has no list \"{type.config_name}\"");
            return;
        }
        chosenType = type;
        typeScrollView.Refresh();
        // Iterates over a copy, since destroying a toggle may change the children during the loop.
        foreach (var toggle in topBar.Children.ToArray()) toggle.Object.Destroy();
        // One toggle per category: controls of the types "eye", "", "eye" and "mouth" give two.
        // Those without a category appear only in the unfiltered list.
        foreach (var category in controls.Select(static control => control.control_type).Distinct())
        {
            if (string.IsNullOrEmpty(category)) continue;
            topBar.Toggle(category, topBar.Get<ToggleGroup>()).Slim().Changed += isOn => OnSetRes(isOn ? category : "", controls);
        }
        // The new toggles all start off, so the list starts unfiltered to match.
        OnSetRes("", controls);
    }

    void OnSetRes(string filter, List<BS_CONFIG> controls)
    {
        Model.show_configs = controls.FindAll(control => filter == "" || control.control_type == filter);
        sliderScrollView.Count = Model.show_configs.Count;
    }

    public void ClearAllShape()
    {
        Model.Clear();
        // The rows hold their old slider positions until they are filled again from the cleared
        // weights.
        sliderScrollView.Refresh();
    }

    /// <summary>Shows or hides the category bar.</summary>
    public void H() => topBar.Parent!.Object.Active ^= true;
}
