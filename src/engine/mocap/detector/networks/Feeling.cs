namespace RuruzAdi.Vision;

/// <summary>What the network <see cref="FaceGraphs.Feelings"/> tells apart, in the order of its outputs.</summary>
enum Feeling
{
    Neutral, Happy, Sad, Angry, Fearful, Disgusted, Surprised,
}
