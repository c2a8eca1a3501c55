namespace Zarn;

/// <summary>The colour that tints whatever is drawn in the GUI pass, with a stack to restore it.</summary>
public static class GUIEx
{
    static readonly Stack<Vector4> previousColors = [];

    public static Vector4 Color { get; private set; } = Vector4.One;

    public static void PushColor(Vector4 color)
    {
        previousColors.Push(Color);
        Color = color;
    }

    public static void PopColor()
    {
        if (previousColors.TryPop(out var color)) Color = color;
    }
}
