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

    public void WriteData(BlendShapePreset preset, float value)
    {
        if (shapes.TryGetValue(preset, out var shape)) shape.Set(value * FullWeight);
    }

    /// <summary>Closes the eyes for a moment, which is no part of the face's own expression. A value of 0 ends that.</summary>
    public void Blink(float value)
    {
        if (shapes.TryGetValue(BlendShapePreset.Blink, out var both)) both.Blink = value * FullWeight;
        else
            foreach (var eye in (ReadOnlySpan<BlendShapePreset>)[BlendShapePreset.Blink_L, BlendShapePreset.Blink_R])
                if (shapes.TryGetValue(eye, out var shape)) shape.Blink = value * FullWeight;
    }
}
