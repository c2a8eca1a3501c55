using Tovix3;

namespace RuruzAdi;

/// <summary>Reads and writes a figure's face by preset, with values from 0 to 1. Presets that the figure lacks are ignored.</summary>
public sealed class FaceProxyWrapper
{
    const float FullWeight = 100;

    static readonly Dictionary<string, BlendShapePreset> _presets = Enum.GetValues<BlendShapePreset>().ToDictionary(static p => $"{p}");

    readonly Dictionary<BlendShapePreset, ShapeNode> shapes = [];

    public FaceProxyWrapper(MorphComponent face)
    {
        foreach (var row in face.GetFaceConfig())
            if (_presets.TryGetValue(row.shape_name, out var preset) && face.shapeDict.TryGetValue(row.map_name, out var shape))
                shapes[preset] = shape;
    }

    /// <summary>A figure without a shape for <see cref="BlendShapePreset.Blink"/> closes each eye with its own.</summary>
    public void WriteData(BlendShapePreset preset, float value)
    {
        if (shapes.TryGetValue(preset, out var shape)) shape.Set(value * FullWeight);
        else if (preset == BlendShapePreset.Blink)
        {
            WriteData(BlendShapePreset.Blink_L, value);
            WriteData(BlendShapePreset.Blink_R, value);
        }
    }

    public void WriteData(IReadOnlyDictionary<string, float> values)
    {
        foreach (var (name, value) in values)
            if (_presets.TryGetValue(name, out var preset)) WriteData(preset, value);
    }

    /// <summary>The presets that are not zero, by name.</summary>
    public Dictionary<string, float> ReadData() =>
        shapes.Where(static s => s.Value.GetValue() != 0).ToDictionary(static s => $"{s.Key}", static s => s.Value.GetValue() / FullWeight);
}
