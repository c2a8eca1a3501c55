/*
 * Keeps a bounded list of vectors whose sum, normalized, is the average, so longer samples weigh
 * more. Adding a sample and lowering the limit both trim the tail, where the oldest are.
 */
namespace Zarn;

/// <summary>The most recent directions, newest first.</summary>
public sealed class Vec3Samples
{
    readonly List<Vector3> samples = [];

    public int NumSamples => samples.Count;
    public int MaxNumSamples { get; private set; } = 2;

    public void AddSample(Vector3 sample)
    {
        samples.Insert(0, sample);
        DropOldest();
    }

    public void SetMaxNumSamples(int maxNumSamples)
    {
        // A limit of zero discards each sample as it is added.
        MaxNumSamples = Math.Max(maxNumSamples, 0);
        DropOldest();
    }

    /// <summary>The average direction, or zero without samples.</summary>
    public Vector3 GetAverage() => samples.Aggregate(Vector3.Zero, Vector3.Add).Normalized();

    void DropOldest()
    {
        if (samples.Count > MaxNumSamples) samples.RemoveRange(MaxNumSamples, samples.Count - MaxNumSamples);
    }
}
