namespace Tovix.Platform;

/// <summary>An avatar's named expressions, such as "blink" or "happy". Each one drives blend shapes of several meshes.</summary>
public sealed class FacePresets : Component
{
    /// <param name="FullWeight">The blend shape's weight, from 0 to 100, when the preset is fully applied.</param>
    readonly record struct Binding(string Preset, SkinnedRenderer Renderer, int Shape, float FullWeight);

    readonly List<Binding> bindings = [];
    readonly OrderedDictionary<string, float> amounts = new(StringComparer.OrdinalIgnoreCase);

    public IReadOnlyList<string> Names => amounts.Keys;

    /// <summary>Applies a preset by an amount from 0 to 1. Presets that share a blend shape add up. Unknown names are ignored.</summary>
    public void Set(string preset, float amount)
    {
        if (!amounts.ContainsKey(preset)) return;
        amounts[preset] = Math.Clamp(amount, 0, 1);
        foreach (var (_, renderer, shape, _) in bindings) renderer.SetShape(shape, 0);
        foreach (var (name, renderer, shape, fullWeight) in bindings)
            renderer.SetShape(shape, renderer.GetShape(shape) + amounts[name] * fullWeight);
    }

    internal void Bind(string preset, SkinnedRenderer renderer, int shape, float fullWeight)
    {
        amounts[preset] = 0;
        bindings.Add(new(preset, renderer, shape, fullWeight));
    }
}
