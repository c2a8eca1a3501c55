using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>Keeps the plate of a note as large as its title, with round corners whatever the length.</summary>
public sealed class NotePlate : Component, ILateUpdate
{
    const float TextSize = 0.2f, Margin = 0.11f;   // metres, for a note ten metres away
    const int CornerSteps = 6;

    [Template] TextRenderer? text;
    [Template] MeshRenderer? plate;
    [Template] BoxCollider? box;
    Vector2 shown;

    public static void Build(SceneObject root)
    {
        // The note turns its +Z to the camera, but text is read along its own +Z.
        var text = new SceneObject("text", root.Transform);
        var plate = new SceneObject("bg", root.Transform);
        text.Transform.LocalEuler = plate.Transform.LocalEuler = new(0, 180, 0);
        plate.Transform.LocalPosition = new(0, 0, -0.01f);
        root.Add<NotePlate>(note =>
        {
            note.text = text.Add<TextRenderer>(t => (t.Size, t.CastShadows) = (TextSize, false));
            note.plate = plate.Add<MeshRenderer>(p =>
            {
                var material = new Material("Tovix/Picture", "note");
                material.Set("_Color", new Vector4(0x10 / 255f, 0x10 / 255f, 0x10 / 255f, 0.85f));
                (p.Materials, p.CastShadows) = ([material], false);
            });
            note.box = root.Add<BoxCollider>(b => b.Size = new(TextSize));
        });
        root.SetLayer(SceneLayers.Note, deep: true);
    }

    void ILateUpdate.LateUpdate(in Tovix.Platform.Frame frame)
    {
        if (text?.Extent is not { } size || size == shown) return;
        shown = size;
        size += new Vector2(2 * Margin, Margin);
        if (plate != null) plate.Mesh = RoundPlate(size);
        if (box != null) box.Size = new(size, 0.02f);
    }

    static Mesh RoundPlate(Vector2 size)
    {
        var radius = size.Y / 3;
        var builder = new MeshBuilder();
        var middle = builder.Vertex(default, -Vector3.UnitZ, new(0.5f));
        var rim = new List<int>();
        for (var i = 0; i < 4 * (CornerSteps + 1); i++)
        {
            var corner = i / (CornerSteps + 1);
            var (sin, cos) = MathF.SinCos((corner + i % (CornerSteps + 1) / (float)CornerSteps) * MathF.PI / 2);
            var center = (size / 2 - new Vector2(radius)) * new Vector2(corner is 0 or 3 ? 1 : -1, corner < 2 ? 1 : -1);
            rim.Add(builder.Vertex(new(center + new Vector2(cos, sin) * radius, 0), -Vector3.UnitZ, new(0.5f)));
        }
        for (var i = 0; i < rim.Count; i++) builder.Triangle(middle, rim[(i + 1) % rim.Count], rim[i]);
        return builder.Build("note");
    }
}
