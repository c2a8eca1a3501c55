using System.Numerics;
using SkiaSharp;
using Tovix.Platform;

namespace Tovix.Content;

/// <summary>Paints a flat model as an image, in the plain colours of its materials.</summary>
static class FlatImage
{
    const float PixelsPerMetre = 1000;

    /// <param name="frame">The part of the model to show, seen from +z, where +x is on the left.</param>
    public static Texture Of(MeshRenderer model, Rect frame)
    {
        var size = frame.Size * PixelsPerMetre;
        using var surface = SKSurface.Create(new SKImageInfo((int)size.X, (int)size.Y, SKColorType.Rgba8888));
        var positions = model.Mesh!.Positions;
        var normals = model.Mesh.Normals;
        var parts = model.Mesh.Parts.Zip(model.Materials).OrderBy(part => positions[part.First.Indices[0]].Z);   // the nearest last
        foreach (var (part, material) in parts)
        {
            // One path for all triangles leaves no seams between them.
            using var triangles = new SKPathBuilder();
            foreach (var corners in part.Indices.Chunk(3))
                if (normals[corners[0]].Z > 0) triangles.AddPoly([.. corners.Select(ToPixel)]);   // backs would cancel the fronts
            using var path = triangles.Detach();
            var color = material.Get<Vector4>("_BaseColor") * 255;
            using var paint = new SKPaint { IsAntialias = true, Color = new((byte)color.X, (byte)color.Y, (byte)color.Z) };
            surface.Canvas.DrawPath(path, paint);
        }
        using var image = surface.PeekPixels();
        using var png = image.Encode(SKEncodedImageFormat.Png, 100)!;
        return new(Pixels.Decode(png.ToArray())!, name: model.Object.Name);

        SKPoint ToPixel(int corner)
        {
            var place = (positions[corner].AsVector2() - frame.Min) / frame.Size;
            return new((1 - place.X) * size.X, (1 - place.Y) * size.Y);
        }
    }
}
