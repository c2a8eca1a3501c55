/*
 * Builds the scene page and edits the two background colours through one shared colour window. A
 * colour button opens the window, each pick is written straight to the settings, and a cancel
 * writes back the pair saved in oldColors. Background is looked up again at each use, so nothing
 * holds on to the settings of an earlier scene.
 */
using System.Numerics;
using Tovix.Platform;
using Zarn;

namespace RuruzAdi;

// The grid and the background of the gizmo toolkit. The controls do nothing in a scene without it.
public sealed partial class ModelView
{
    ColorWindow colorWindow = null!;
    PushButton bgUpBtn = null!;
    PushButton bgGroundBtn = null!;
    bool isEditingGround;
    (Vector4 Upper, Vector4 Ground) oldColors;

    static CameraBackgroundSettings? Background => ZarnCameraBackground.Get?.Settings;

    void BuildScenePanel(RectNode page)
    {
        // A missing grid gives null, which compares unequal to true, so the switch starts off.
        page.SwitchLine("网格", Cells, ZarnSceneGrid.Get?.Settings.IsVisible == true).Changed += SwitchGridLine;
        page.SwitchLine("背景", Cells, Background?.IsVisible == true).Changed += SwitchBackground;
        var colors = page.Row();
        bgUpBtn = colors.Button("顶部颜色", Cells / 2);
        bgUpBtn.Clicked += () => EditBackground(isGround: false);
        bgGroundBtn = colors.Button("地面颜色", Cells / 2);
        bgGroundBtn.Clicked += () => EditBackground(isGround: true);
        colorWindow = new(page);
        colorWindow.picker.Picked += OnOpenBGColorPicker;
        colorWindow.Closed += OnChangeBgColor;
        ShowBackgroundColors();
    }

    static void SwitchGridLine(bool isOn) => ZarnSceneGrid.Get?.Settings.IsVisible = isOn;

    void SwitchBackground(bool isOn)
    {
        Background?.IsVisible = isOn;
        ShowBackgroundColors();
    }

    void EditBackground(bool isGround)
    {
        if (Background is not { } background) return;
        // Cancelling must precede the next two assignments: an unfinished edit of the other colour
        // is undone from the oldColors it started with.
        colorWindow.Close(isConfirmed: false);
        isEditingGround = isGround;
        oldColors = (background.FirstColor, background.SecondColor);
        colorWindow.Open(isGround ? oldColors.Ground : oldColors.Upper);
    }

    void OnOpenBGColorPicker(Vector4 color)
    {
        // isEditingGround tells which button opened the window, since the picker passes nothing
        // but a colour.
        if (isEditingGround) Background?.SecondColor = color;
        else Background?.FirstColor = color;
        ShowBackgroundColors();
    }

    void OnChangeBgColor(bool isChange)
    {
        if (isChange) return;
        // Both colours are restored, so it doesn't matter which one was edited; the other gets the
        // value it had at opening.
        Background?.FirstColor = oldColors.Upper;
        Background?.SecondColor = oldColors.Ground;
        ShowBackgroundColors();
    }

    void ShowBackgroundColors()
    {
        if (Background is not { } background) return;
        bgUpBtn.Face!.Color = background.FirstColor with { W = 1 };
        bgGroundBtn.Face!.Color = background.SecondColor with { W = 1 };
    }
}
