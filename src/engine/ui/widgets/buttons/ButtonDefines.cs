using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>The styles of a button. <see cref="BaseButtonView.SwitchView"/> defines how each one looks.</summary>
public enum ButtonView
{
    SelectedA, SelectedB, UnSelectedA, UnSelectedB, Pressed, Disable, DisablePurple, Click1, Selected1, Feedback,
    InputValue, InputFree, InputFloat, OverViewHide, OverViewShow, Setting,
}

/// <summary>The style sheet of the menu buttons.</summary>
public static class ButtonDefines
{
    public static readonly Vector4 enableTextColor = Look.White;
    public static readonly Vector4 disableTextColor = Look.DisabledText;
    public static readonly Vector4 purpleColor = Look.Violet;
    public static readonly Vector4 enableColor = Look.Black;
    public static readonly Vector4 disableColor = Look.Black;
    public static readonly Vector4 pressedColor = Look.Lit;
    public static readonly Vector4 click1Color = Look.Dark;
    public static readonly Vector4 selectAColor = Look.Lit;
    public static readonly Vector4 unSelectAColor = Look.Dark;
    public static readonly Vector4 storageColor = Rgb(0x979797);

    // The markers of the channel box.
    public static readonly Vector4 cFF4963 = Rgb(0xFF4963);
    public static readonly Vector4 c802532 = Rgb(0x802532);
    public static readonly Vector4 cFFB000 = Rgb(0xFFB000);
    public static readonly Vector4 cFF6F00 = Rgb(0xFF6F00);
    public static readonly Vector4 c9150FF = Rgb(0x9150FF);
    public static readonly Vector4 c2AC0FF = Rgb(0x2AC0FF);

    public const int fontSize31 = 31;
    public const int fontSize24 = 24;
    public const int fontSize18 = 18;
    /// <summary>How long a button stays highlighted after use, in seconds.</summary>
    public const float feedBackTime = 0.5f;
    public const float buttionWidth = Grid.Cell;
    public const float buttionSpace = Grid.Gap;

    // Each array holds the styles for the disabled, off and on states.
    public static readonly ButtonView[] buttonViewSelectA = [ButtonView.Disable, ButtonView.UnSelectedA, ButtonView.SelectedA];
    public static readonly ButtonView[] buttonViewSelectB = [ButtonView.Disable, ButtonView.UnSelectedB, ButtonView.SelectedB];
    public static readonly ButtonView[] buttonViewSmallFont = [ButtonView.Disable, ButtonView.Click1, ButtonView.Selected1];
    public static readonly ButtonView[] mainUIToggleColor = [ButtonView.Disable, ButtonView.UnSelectedB, ButtonView.SelectedA];

    static Vector4 Rgb(int hex) => new Vector4(hex >> 16, (hex >> 8) & 0xFF, hex & 0xFF, 0xFF) / 0xFF;
}
