using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>The looks that a button can take on; <see cref="BaseButtonView.SwitchView"/> tells what each is.</summary>
public enum ButtonView
{
    SelectedA, SelectedB, UnSelectedA, UnSelectedB, Pressed, Disable, DisablePurple, Click1, Selected1, Feedback,
    InputValue, InputFree, InputFloat, OverViewHide, OverViewShow, Setting,
}

/// <summary>The style sheet of the menu buttons.</summary>
public static class ButtonDefines
{
    public static readonly Vector4 enableTextColor = Look.White, disableTextColor = Look.DisabledText, purpleColor = Look.Violet;
    public static readonly Vector4 enableColor = Look.Black, disableColor = Look.Black, pressedColor = Look.Lit;
    public static readonly Vector4 click1Color = Look.Dark, selectAColor = Look.Lit, unSelectAColor = Look.Dark;

    public const int fontSize31 = 31, fontSize24 = 24, fontSize18 = 18;
    /// <summary>Seconds that a button stays lit after it has been used.</summary>
    public const float feedBackTime = 0.5f;
    public const float buttionWidth = Grid.Cell, buttionSpace = Grid.Gap;

    // Disabled, off, on.
    public static readonly ButtonView[] buttonViewSelectA = [ButtonView.Disable, ButtonView.UnSelectedA, ButtonView.SelectedA];
    public static readonly ButtonView[] buttonViewSelectB = [ButtonView.Disable, ButtonView.UnSelectedB, ButtonView.SelectedB];
    public static readonly ButtonView[] buttonViewSmallFont = [ButtonView.Disable, ButtonView.Click1, ButtonView.Selected1];
    public static readonly ButtonView[] mainUIToggleColor = [ButtonView.Disable, ButtonView.UnSelectedB, ButtonView.SelectedA];
}
