using System.Numerics;

namespace Tovix3;

/// <summary>
/// Finds the place on a piece of furniture where the hips are above it, as much as possible of the body rests on it, and as little as
/// possible is inside it. All that is weighed in cells: a place that is farther away has to offer more of them.
/// </summary>
/// <param name="hasRoom">Whether a move leaves room for the legs, or for the hands of those who lean on them.</param>
sealed class SeatSearch(Underside body, Relief seat, Predicate<Vector3> hasRoom)
{
    public const float MaxSlideMetres = 1.5f;   // half a bed, and the legs
    public const float PrecisionMetres = 0.01f;
    const float MaxHeightMetres = 0.9f;   // above a table
    const float UnevenMetres = 0.02f;
    const float StairMetres = 0.2f;   // the hips can be above a higher one than the feet

    const float MostShared = 0.1f;   // with the arms of a neighbour

    const int CellsPerObstacle = 10;
    const int CellsPerMetre = 300;
    const int CellsPerMetreAside = 30;   // besides, or a softer edge of a bed would draw those aside who sit down on it
    const int CellsPerMetreLying = 40;   // everything should rest, rather than stay near
    const int CellsPerOverhangLying = 2;   // Feet should not stick out at the end of a bed.
    const int CellsPerMetreTooHigh = 2000;   // only parts of the body would rest, on a backrest or an armrest
    const int CellsPerMetreTooLow = 30;

    const int Levels = 130;
    const int LevelsInContact = 5;   // the underside of a body is round

    /// <summary>All moves in cells. The nearest come first.</summary>
    static readonly (int X, int Z, float Metres)[] moves = [.. Moves().OrderBy(static move => move.Metres)];

    readonly int[] cellsByLevel = new int[Levels];
    readonly int cellsPerMetre = body.Lies ? CellsPerMetreLying : CellsPerMetre;
    readonly int cellsPerOverhang = body.Lies ? CellsPerOverhangLying : 0;
    readonly Vector3 right = Vector3.Cross(Vector3.UnitY, body.Forward);
    readonly float lowest = seat.Floor - body.Ground - (body.Sits ? Seat.GiveMetres : 0);

    float best;
    Vector3? found;

    /// <summary>What the latest place offers, in cells.</summary>
    public float Value => best;

    public float ToFloor => seat.Floor - body.Ground;

    static IEnumerable<(int X, int Z, float Metres)> Moves()
    {
        const int Reach = (int)(MaxSlideMetres / Underside.CellMetres);
        for (var x = -Reach; x <= Reach; x++)
            for (var z = -Reach; z <= Reach; z++)
                if (x * x + z * z <= Reach * Reach) yield return (x, z, Underside.CellMetres * MathF.Sqrt(x * x + z * z));
    }

    /// <summary>
    /// Returns how the body has to move, or null if there is no such place. The height is up to a centimetre too high. Whoever is in that
    /// place stays there in the next search: all others have been compared with it, and staying costs nothing.
    /// </summary>
    public Vector3? Find() => Find(hasRoom) ?? Find(static _ => true);

    Vector3? Find(Predicate<Vector3> hasRoom)
    {
        best = float.NegativeInfinity;
        found = null;
        foreach (var (x, z, metres) in moves)
        {
            if (body.Cells.Length - cellsPerMetre * metres <= best) break;
            var move = new Vector3(x, 0, z) * Underside.CellMetres;
            var height = seat.SeatAt(body.Hips + move);
            if (height - seat.Floor is < Seat.GiveMetres or > MaxHeightMetres) continue;
            var hipsLift = height - body.Hips.Y;
            var (shared, overhang) = CountLevels(x, z);
            if (shared > MostShared * body.Cells.Length) continue;
            var (value, lift) = BestLift(hipsLift);
            value -= cellsPerMetre * (metres + height - seat.Floor) + cellsPerOverhang * overhang
                + CellsPerMetreAside * Math.Abs(Vector3.Dot(move, right));
            if (value <= best || !hasRoom(move with { Y = ReachesFloor(hipsLift) ? ToFloor : hipsLift })) continue;
            best = value;
            found = move with { Y = lift };
        }
        return found;
    }

    /// <summary>Whether somebody who sits has the feet near the floor after a lift. Cushions give way until they are on it.</summary>
    public bool ReachesFloor(float lift) => body.Sits && Math.Abs(lift - ToFloor) <= Seat.GiveMetres;

    /// <summary>
    /// Sorts the body's cells by how far it would have to rise there to be on the seat. Returns how many are where somebody else is,
    /// and how many stick out beyond the seat.
    /// </summary>
    (int Shared, int Overhang) CountLevels(int x, int z)
    {
        var (shared, overhang) = (0, 0);
        Array.Clear(cellsByLevel);
        foreach (var cell in body.Cells)
        {
            var level = (seat[cell.X + x, cell.Z + z] - cell.Height - lowest) / PrecisionMetres;
            if (level >= 0) cellsByLevel[(int)Math.Min(level, Levels - 1)]++;
            if (float.IsPositiveInfinity(level)) shared++;
            if (float.IsNegativeInfinity(level)) overhang++;
        }
        return (shared, overhang);
    }

    /// <summary>Compares all heights in one place. Returns the best and what it offers, in cells.</summary>
    /// <param name="hipsLift">How far the hips have to rise to be on the seat.</param>
    (float Value, float Lift) BestLift(float hipsLift)
    {
        var best = (Value: float.NegativeInfinity, Lift: 0f);
        var obstacles = 0;
        for (var level = Levels - 1; level >= 0; level--)
        {
            var lift = lowest + (level + 1) * PrecisionMetres;
            var contact = 0;
            for (var i = level; i >= 0 && i > level - LevelsInContact; i--) contact += cellsByLevel[i];
            var value = contact - CellsPerObstacle * obstacles
                - CellsPerMetreTooHigh * Math.Max(0, lift - hipsLift - UnevenMetres)
                - CellsPerMetreTooLow * Math.Max(0, hipsLift - lift);
            if (value > best.Value && lift > hipsLift - StairMetres) best = (value, lift);
            obstacles += cellsByLevel[level];
        }
        return best;
    }
}
