using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi.Vision;

/// <summary>Runs MoveNet Thunder and decodes its four heads into the points of the people in a crop.</summary>
sealed class BodyNetwork(string weightsFolder) : IDisposable
{
    public const int GridSide = BodyGraph.InputSide / 4;
    const int CellCount = GridSide * GridSide;
    const float DistanceBias = 1.8f;
    const float MinPersonScore = 0.1f;
    const int PeakRadius = 2;
    // In grid cells. Two peaks with their noses nearer to each other are the same person.
    const float DistanceBetweenPeople = 5;
    // At this distance from the expected place, a nose or a joint loses two thirds of its score. Joints lose little nearby, where they
    // usually are, and all of it at a neighbour's.
    const float NoseFalloff = 3;
    const float JointFalloff = 5;

    const float CellsBetweenJoints = 4.5f;
    const float CellsBetweenHips = 3;   // of somebody who is not seen from the side
    const float MinScoreOfOther = 0.25f;
    const float ShareOfOther = 0.5f;
    const float WeightOfScore = 0.2f;

    static readonly int[] PairedJoints = [LinkModel.Wrist, LinkModel.Knee, LinkModel.Ankle];

    readonly ImageNetwork network = new(BodyGraph.Build(weightsFolder), mean: new(127.5f), deviation: new(127.5f));
    float[] centerMap = [];
    float[] heatmaps = [];
    float[] regressions = [];
    float[] offsets = [];
    int[] peaks = [];   // The cells in the middle of people, or of things that look a little like people.

    /// <summary>
    /// The points of the person in the middle of the crop, in the order of <see cref="LinkModel.Body"/>, with raw scores. It may be nobody.
    /// </summary>
    public KeyPoint[] Detect(Pixels picture, Crop crop)
    {
        Run(picture, crop);
        return Decode(BestCell(centerMap, new(GridSide / 2), isAlone: true), crop);
    }

    /// <summary>
    /// The points of several people: of those who are seen best, or of the one whose nose is nearest to a place in the picture and of their
    /// neighbours. Some may be nobody.
    /// </summary>
    public KeyPoint[][] DetectAll(Pixels picture, Crop crop, int maxPeople, Vector2? nose = null, bool isAlone = false)
    {
        Run(picture, crop);
        var expected = nose is { } position ? crop.ToCrop(position) * GridSide : default;
        var people = new List<int>();
        foreach (var cell in peaks.OrderByDescending(cell => nose == null
            ? Score(cell)
            : Score(cell) * MathF.Exp(-Vector2.Distance(NoseOf(cell), expected) / NoseFalloff)))
            if (people.Count < maxPeople && !people.Exists(person => IsSamePerson(person, cell))) people.Add(cell);
        return [.. people.Select(person => Decode(person, crop, isAlone))];
    }

    public void Dispose() => network.Dispose();

    /// <summary>
    /// If the knees are together, the network does not know which foot is the left one. The shins cross only where one leg lies on the
    /// other, and then its foot hangs higher.
    /// </summary>
    public static void UncrossShins(int[] cells, float[] scores)
    {
        const int Left = LinkModel.Ankle;
        const int Right = Left + 1;
        if (Distance(cells[LinkModel.Knee], cells[LinkModel.Knee + 1]) >= CellsBetweenJoints) return;
        var hips = PositionOf(cells[LinkModel.Hip + 1]) - PositionOf(cells[LinkModel.Hip]);
        var feet = PositionOf(cells[Right]) - PositionOf(cells[Left]);
        var isLevel = MathF.Abs(feet.Y) < MathF.Abs(feet.X) / 2;
        if (!isLevel || MathF.Abs(hips.X) < CellsBetweenHips || hips.X * feet.X > 0) return;
        (cells[Left], cells[Right]) = (cells[Right], cells[Left]);
        (scores[Left], scores[Right]) = (scores[Right], scores[Left]);
    }

    static Vector2 PositionOf(int cell) => new(cell % GridSide, cell / GridSide);

    /// <summary>Adds a point's vector to the position of a cell. The field has two planes per point, y before x.</summary>
    static Vector2 Displace(int cell, float[] field, int point) =>
        PositionOf(cell) + new Vector2(field[(2 * point + 1) * CellCount + cell], field[2 * point * CellCount + cell]);

    void Run(Pixels picture, Crop crop)
    {
        var outputs = network.Run(picture, crop);
        (centerMap, heatmaps, regressions, offsets) = (outputs[0].Values, outputs[1].Values, outputs[2].Values, outputs[3].Values);
        peaks = [.. Enumerable.Range(0, CellCount).Where(IsPeak)];
    }

    float Score(int cell) => ImageNetwork.Sigmoid(centerMap[cell]);

    bool IsPerson(int cell) => Score(cell) > MinPersonScore;

    Vector2 NoseOf(int cell) => Displace(cell, regressions, LinkModel.Nose);

    bool IsSamePerson(int cell, int other) => Vector2.Distance(NoseOf(cell), NoseOf(other)) < DistanceBetweenPeople;

    bool IsPeak(int cell)
    {
        var (row, column) = Math.DivRem(cell, GridSide);
        for (var y = Math.Max(0, row - PeakRadius); y <= Math.Min(GridSide - 1, row + PeakRadius); y++)
            for (var x = Math.Max(0, column - PeakRadius); x <= Math.Min(GridSide - 1, column + PeakRadius); x++)
                if (centerMap[y * GridSide + x] > centerMap[cell]) return false;
        return true;
    }

    /// <param name="person">The cell in their middle.</param>
    KeyPoint[] Decode(int person, Crop crop, bool isAlone = false)
    {
        var seemsAlone = isAlone || !Array.Exists(peaks, other => IsPerson(other) && !IsSamePerson(other, person));
        var cells = new int[LinkModel.BodyKeyPoints];
        var scores = new float[cells.Length];
        for (var i = 0; i < cells.Length; i++)
        {
            cells[i] = BestCell(heatmaps.AsSpan(i * CellCount, CellCount), Displace(person, regressions, i), seemsAlone);
            scores[i] = ScoreOf(i, cells[i]);
        }
        // Otherwise, the other place may be a neighbour's.
        if (isAlone)
        {
            foreach (var left in PairedJoints) Separate(cells, scores, left);
            UncrossShins(cells, scores);
        }
        return [.. cells.Select((cell, i) => new KeyPoint(crop.ToPicture(Displace(cell, offsets, i) / GridSide), scores[i]))];
    }

    /// <summary>
    /// The network often takes one foot for both. If it sees the other one, too, but is not sure whose it is, each belongs to the knee that
    /// is nearer. Hands and knees are told apart in the same way.
    /// </summary>
    /// <param name="left">The right joint follows it, and those before them on the limbs come two earlier.</param>
    void Separate(int[] cells, float[] scores, int left)
    {
        var right = left + 1;
        if (Distance(cells[left], cells[right]) >= CellsBetweenJoints) return;
        var score = MathF.Max(MinScoreOfOther, ShareOfOther * MathF.Min(scores[left], scores[right]));
        var other = -1;
        for (var cell = 0; cell < CellCount; cell++)
        {
            var highest = MathF.Max(ScoreOf(left, cell), ScoreOf(right, cell));
            if (highest < score || MathF.Min(Distance(cell, cells[left]), Distance(cell, cells[right])) < CellsBetweenJoints) continue;
            score = highest;
            other = cell;
        }
        if (other < 0) return;
        var moved = Strain(other, cells[right]) < Strain(cells[left], other) ? left : right;
        cells[moved] = other;
        scores[moved] = score;

        float Strain(int leftCell, int rightCell) => StrainOf(left, leftCell) + StrainOf(right, rightCell);

        float StrainOf(int joint, int cell) =>
            Vector2.DistanceSquared(PositionOf(cell), PositionOf(cells[joint - 2])) * (1 - WeightOfScore * ScoreOf(joint, cell));
    }

    static float Distance(int cell, int other) => Vector2.Distance(PositionOf(cell), PositionOf(other));

    float ScoreOf(int point, int cell) => ImageNetwork.Sigmoid(heatmaps[point * CellCount + cell]);

    /// <summary>
    /// The cell with the highest score, weighted by its nearness to the expected position. A joint of somebody who is alone may be far from
    /// there, as in a high kick. In company, that would be a neighbour's.
    /// </summary>
    static int BestCell(ReadOnlySpan<float> logits, Vector2 expected, bool isAlone)
    {
        var best = 0;
        var bestScore = 0f;
        for (var cell = 0; cell < CellCount; cell++)
        {
            var distance = Vector2.Distance(PositionOf(cell), expected);
            var nearness = isAlone ? 1 / (distance + DistanceBias) : MathF.Exp(-distance * distance / (JointFalloff * JointFalloff));
            var score = ImageNetwork.Sigmoid(logits[cell]) * nearness;
            if (score <= bestScore) continue;
            best = cell;
            bestScore = score;
        }
        return best;
    }
}
