using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>Tells where the legs that hang from a seat are in front of it. Both are seen from the front, in cells.</summary>
sealed class LegRoom
{
    readonly List<Collider> seat;
    readonly Vector3 forward;
    readonly Vector3 right;
    readonly float farMetres;
    readonly Vector3[] legs;
    readonly Dictionary<(int Aside, int Height), float> fronts = [];

    public LegRoom(Underside body, List<Collider> seat)
    {
        this.seat = seat;
        forward = body.Forward;
        right = Vector3.Cross(Vector3.UnitY, forward);
        var box = seat.Aggregate(Bounds.Empty, static (box, surface) => box.With(surface.WorldBounds));
        farMetres = Vector3.Dot(box.Center, forward) + box.Size.Length();
        // The backs of the legs, relative to the feet: they have the same cells wherever the body is.
        legs = [.. from point in body.HangingLegs
                   let fromBody = point - body.Place
                   let aside = Underside.Cell(Vector3.Dot(fromBody, right))
                   let height = Underside.Cell(fromBody.Y)
                   group Vector3.Dot(fromBody, forward) by (aside, height) into cell
                   select body.Place + Underside.Centre(cell.Key.aside) * right + Underside.Centre(cell.Key.height) * Vector3.UnitY
                       + cell.Min() * forward];
    }

    /// <summary>Whether no part of the seat is in front of the legs or in them after a move.</summary>
    public bool IsFree(Vector3 move)
    {
        foreach (var leg in legs)
            if (Vector3.Dot(leg + move, forward) < FrontAt(leg + move)) return false;
        return true;
    }

    /// <summary>How far forward the seat reaches beside and at the height of a point.</summary>
    float FrontAt(Vector3 point)
    {
        var cell = (Aside: Underside.Cell(Vector3.Dot(point, right)), Height: Underside.Cell(point.Y));
        if (!fronts.TryGetValue(cell, out var front))
        {
            var start = Underside.Centre(cell.Aside) * right + Underside.Centre(cell.Height) * Vector3.UnitY + farMetres * forward;
            front = Physics.Ray(new(start, -forward), seat, out var hit) ? farMetres - hit.Distance : float.NegativeInfinity;
            fronts.Add(cell, front);
        }
        return front;
    }
}
