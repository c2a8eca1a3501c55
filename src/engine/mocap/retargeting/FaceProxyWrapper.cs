using Tovix3;

namespace RuruzAdi;

/// <summary>Reads and writes a figure's face by preset, with values from 0 to 1. Presets that the figure lacks are ignored.</summary>
public sealed class FaceProxyWrapper
{
    const float FullWeight = 100;

    static readonly Dictionary<string, BlendShapePreset> _presets = Enum.GetValues<BlendShapePreset>().ToDictionary(static p => $"{p}");

    readonly Dictionary<BlendShapePreset, ShapeNode> shapes = [];
    readonly ShapeNode[] eyes;   // a figure without a shape for BlendShapePreset.Blink closes each eye with its own

    public FaceProxyWrapper(MorphComponent face)
    {
        foreach (var row in face.GetFaceConfig())
            if (_presets.TryGetValue(row.shape_name, out var preset) && face.shapeDict.TryGetValue(row.map_name, out var shape))
                shapes[preset] = shape;
        BlendShapePreset[] blink = shapes.ContainsKey(BlendShapePreset.Blink)
            ? [BlendShapePreset.Blink]
            : [BlendShapePreset.Blink_L, BlendShapePreset.Blink_R];
        eyes = [.. blink.Where(shapes.ContainsKey).Select(preset => shapes[preset])];
    }

    public void WriteData(BlendShapePreset preset, float value)
    {
        if (preset == BlendShapePreset.Blink)
            foreach (var eye in eyes) eye.Set(value * FullWeight);
        else if (shapes.TryGetValue(preset, out var shape)) shape.Set(value * FullWeight);
    }

    /// <summary>Sets several presets by name. Unknown names are ignored.</summary>
    public void WriteData(IReadOnlyDictionary<string, float> values)
    {
        foreach (var (name, value) in values)
            if (_presets.TryGetValue(name, out var preset)) WriteData(preset, value);
    }

    /// <summary>The presets that are not zero, by name. A blink that is going on is not included.</summary>
    public Dictionary<string, float> ReadData() =>
        shapes.Where(static s => s.Value.GetValue() != 0).ToDictionary(static s => $"{s.Key}", static s => s.Value.GetValue() / FullWeight);

    /// <summary>Closes the eyes for a moment, which is no part of the face's own expression. A value of 0 ends that.</summary>
    public void Blink(float value)
    {
        foreach (var eye in eyes) eye.Blink = value * FullWeight;
    }
}
