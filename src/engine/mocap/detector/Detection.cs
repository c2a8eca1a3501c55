namespace RuruzAdi;

/// <summary>The landmarks in one picture; null for a part that was not found. Left is the person's left. Nothing is mirrored.</summary>
/// <param name="Body">
/// In metres from the middle of the hips. Only shoulders, elbows, wrists, hips, knees, ankles, the nose, eyes and ears are filled in.
/// Those that were not seen lie where they are likely to be.
/// </param>
/// <param name="Face">
/// x and z as fractions of the picture's width, y of its height. Only points 0, 2, 10, 17, 152, 234 and 454 are filled in.
/// </param>
/// <param name="LeftHand">In the units of the face. A hand is complete or absent.</param>
public sealed record Detection(
    Landmark[]? Body = null, Landmark[]? Face = null, Landmark[]? LeftHand = null, Landmark[]? RightHand = null,
    FaceExpression? Expression = null)
{
    public const int BodyPoints = 33;
    public const int FacePoints = 468;
    public const int HandPoints = 21;

    public bool IsEmpty => Body == null && Face == null && LeftHand == null && RightHand == null;
}
