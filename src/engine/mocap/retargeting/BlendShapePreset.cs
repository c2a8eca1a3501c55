namespace RuruzAdi;

/// <summary>The facial expressions of the VRM standard. A figure's package maps these names to its blend shapes.</summary>
public enum BlendShapePreset
{
    Unknown, Neutral, A, I, U, E, O, Blink, Joy, Angry, Sorrow, Fun, LookUp, LookDown, LookLeft, LookRight, Blink_L, Blink_R,
}
