namespace RuruzAdi;

/// <summary>What a face shows besides the opening of its mouth, which its landmarks tell. Never changes.</summary>
/// <param name="Weights">From 0 to 1, for blend shapes by name. Left is the person's left.</param>
public sealed record FaceExpression(IReadOnlyDictionary<string, float> Weights)
{
    const string Left = "Left";
    const string Right = "Right";

    public FaceExpression Mirrored() => new(Weights.ToDictionary(static shape => OtherSide(shape.Key), static shape => shape.Value));

    static string OtherSide(string name) =>
        name.EndsWith(Left, StringComparison.Ordinal) ? name[..^Left.Length] + Right
        : name.EndsWith(Right, StringComparison.Ordinal) ? name[..^Right.Length] + Left
        : name;
}
