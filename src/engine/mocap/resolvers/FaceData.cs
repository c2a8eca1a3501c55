using System.Numerics;

namespace RuruzAdi;

/// <summary>Rolling windows that smooth face measurements. Slots that have not been written yet count as 0.</summary>
public static class FaceData
{
    public struct RollingAverage(int size)
    {
        readonly float[] data = new float[size];
        int dataIndex;

        public void Add(float value)
        {
            data[dataIndex] = value;
            dataIndex = (dataIndex + 1) % data.Length;
        }

        public readonly float Average() => data.Average();
        public readonly float Min() => data.Min();
        public readonly float Max() => data.Max();
    }

    public struct RollingAverageVector2(int size)
    {
        RollingAverage xs = new(size);
        RollingAverage ys = new(size);

        public void Add(float x, float y)
        {
            xs.Add(x);
            ys.Add(y);
        }

        public readonly Vector2 Average() => new(xs.Average(), ys.Average());
    }
}

/// <summary>An eye counts as closed when its aspect ratio stays below the threshold for this many frames.</summary>
public static class FaceConfig
{
    public const int EAR_FRAMES = 2;
    public const float EAR_TRESHHOLD = 0.15f;
}
