using System.Numerics;
using Tovix3;

namespace RuruzAdi;

/// <summary>A drawing of a part of the body, with the places of its buttons.</summary>
/// <param name="Side">The side shown. <see cref="BodySide.Middle"/> shows both; the left side shows the drawing mirrored.</param>
/// <param name="Centre">The point of the drawing that lies in the middle of the view.</param>
/// <param name="Scale">Canvas units per unit of the drawing.</param>
sealed record Diagram(LineDrawing Drawing, BodySide Side, Vector2 Centre, float Scale, Spot[] Spots)
{
    /// <summary>The range of y, from invisible to opaque, over which the drawing fades in at the top.</summary>
    public (float From, float To)? FadeIn { get; init; }

    /// <summary>The range of y, from opaque to invisible, over which the drawing fades out at the bottom.</summary>
    public (float From, float To)? FadeOut { get; init; }

    /// <summary>The blur radius of the shading, in the drawing's units.</summary>
    public required float Softness { get; init; }

    /// <summary>Converts a point of the drawing to canvas units from the middle of the view, with y up.</summary>
    public Vector2 ToView(Vector2 point) => (point - Centre) * new Vector2(Side == BodySide.Left ? -Scale : Scale, -Scale);
}
