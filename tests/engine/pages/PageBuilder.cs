/*
 * Builds the layer trees and images that the page tests feed to the engine. Tree puts the paper at
 * index 0 of the root, so the first panel has index 1. The layers are plain mutable messages, and
 * tests adjust opacity, path or mask after building them.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix3;
using Tovix3.Tools;
using static Tovix3.TovixLayer2D.Types;

namespace Tovix.Tests;

/// <summary>Builds small layer trees.</summary>
static class PageBuilder
{
    public const int Multiply = 2;

    public static readonly Vector4 Red = new(1, 0, 0, 1);
    public static readonly Vector4 Green = new(0, 1, 0, 1);
    public static readonly Vector4 Blue = new(0, 0, 1, 1);
    public static readonly Vector4 Yellow = new(1, 1, 0, 1);
    public static readonly Vector4 Black = new(0, 0, 0, 1);

    /// <summary>A page whose first panel is the paper.</summary>
    public static TovixLayer2D Tree(Vector4 paper, params TovixLayer2D[] panels) =>
        new() { Visible = true, Nodes = { Fill(paper), panels } };

    /// <summary>
    /// The mask lists the corners as x and y in turn, around the rectangle from its minimum.
    /// Columns 1 to 7 of a page 3 high give 1,0, 8,0, 8,3, 1,3.
    /// </summary>
    public static TovixLayer2D Panel(Rect place, params TovixLayer2D[] layers) => new()
    {
        Visible = true,
        Opacity = 1,
        Shape = ShapeType.Quad,
        Mask = { place.Min.X, place.Min.Y, place.Max.X, place.Min.Y, place.Max.X, place.Max.Y, place.Min.X, place.Max.Y },
        Nodes = { layers },
    };

    /// <summary>
    /// Marks the place of the 3D image among its siblings: nodes before it lie below the image,
    /// nodes after it above.
    /// </summary>
    public static TovixLayer2D Scene3D() => new() { Visible = true, LayerType = LayerType.Render };
    public static TovixLayer2D Fill(Vector4 color) => new() { Visible = true, BgColor = ProtocalTools.Color32ToColor256(color) };
    public static TovixLayer2D Layer(string path, int mode = 0) => new() { Visible = true, Opacity = 1, Path = path, BlendMode = mode };

    /// <summary>A transparent image with one rectangle of colour.</summary>
    public static Pixels Patch(Vector2 size, Rect area, Vector4 color)
    {
        var image = new Pixels((int)size.X, (int)size.Y);
        // The maximum is exclusive: an area from 1 to 3 colours pixels 1 and 2. Nothing is
        // clipped, so the area has to lie within the image.
        for (var y = (int)area.Min.Y; y < area.Max.Y; y++)
            for (var x = (int)area.Min.X; x < area.Max.X; x++) image[x, y] = color;
        return image;
    }
}
