namespace Tovix.Platform;

/// <summary>The names of the 32 layers. Cameras and rays select layers with a mask in which bit n is layer n.</summary>
public static class Layers
{
    static readonly string[] names = new string[32];

    public static void Name(int number, string name) => names[number] = name;

    public static string NameOf(int number) => names[number] ?? "";

    /// <summary>-1 when no layer has that name.</summary>
    public static int Number(string name) => Array.IndexOf(names, name);

    public static uint Mask(params ReadOnlySpan<int> numbers)
    {
        var mask = 0u;
        foreach (var number in numbers) mask |= 1u << number;
        return mask;
    }
}
