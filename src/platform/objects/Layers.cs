namespace Tovix.Platform;

/// <summary>The 32 layers and their names. A camera or a ray takes them as a mask: bit n stands for layer n.</summary>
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
