using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>Resizes a note's rounded background plate and its collider to fit the title.</summary>
public sealed class NotePlate : Component, ILateUpdate
{
    const float TextSize = 0.2f;   // metres, for a note ten metres away
    const float Margin = 0.11f;   // metres, for a note ten metres away
    const int CornerSteps = 6;

    [Template] TextRenderer? text;
    [Template] MeshRenderer? plate;
    [Template] BoxCollider? box;
    Vector2 fittedExtent;

    public static void Build(SceneObject root)
    {
        // The note points +Z at the camera, but text is readable when looking along +Z, so both children are flipped.
        var text = new SceneObject("text", root.Transform);
        var plate = new SceneObject("bg", root.Transform);
        text.Transform.LocalEuler = plate.Transform.LocalEuler = new(0, 180, 0);
        plate.Transform.LocalPosition = new(0, 0, -0.01f);
        root.Add<NotePlate>(note =>
        {
            note.text = text.Add<TextRenderer>(renderer =>
            {
                renderer.Size = TextSize;
                renderer.Text = "注解";
                renderer.CastShadows = false;
            });
            note.plate = plate.Add<MeshRenderer>(p =>
            {
                var material = new Material("Tovix/Picture", "note");
                material.Set("_Color", new Vector4(0x10 / 255f, 0x10 / 255f, 0x10 / 255f, 0.85f));
                p.Materials = [material];
                p.CastShadows = false;
            });
            note.box = root.Add<BoxCollider>(b => b.Size = new(TextSize));
        });
    }

    void ILateUpdate.LateUpdate(in Tovix.Platform.Frame frame)
    {
        if (text?.Extent is not { } size || size == fittedExtent) return;
        fittedExtent = size;
        size = SizeFor(text);
        if (plate != null) plate.Mesh = BuildRoundedRectangle(size);
        if (box != null) box.Size = new(size, 0.02f);
    }

    /// <summary>The size of the plate behind a title, in metres, for a note ten metres away.</summary>
    internal static Vector2 SizeFor(TextRenderer title) => title.Extent + new Vector2(2 * Margin, Margin);

    static Mesh BuildRoundedRectangle(Vector2 size)
    {
        var radius = size.Y / 3;
        var builder = new MeshBuilder();
        var centerVertex = builder.Vertex(default, -Vector3.UnitZ, new(0.5f));
        var outline = new List<int>();
        for (var i = 0; i < 4 * (CornerSteps + 1); i++)
        {
            var corner = i / (CornerSteps + 1);
            var (sin, cos) = MathF.SinCos((corner + i % (CornerSteps + 1) / (float)CornerSteps) * MathF.PI / 2);
            var center = (size / 2 - new Vector2(radius)) * new Vector2(corner is 0 or 3 ? 1 : -1, corner < 2 ? 1 : -1);
            outline.Add(builder.Vertex(new(center + new Vector2(cos, sin) * radius, 0), -Vector3.UnitZ, new(0.5f)));
        }
        for (var i = 0; i < outline.Count; i++) builder.Triangle(centerVertex, outline[(i + 1) % outline.Count], outline[i]);
        return builder.Build("note");
    }
}
