/*
 * Trains one network in steps: the lessons find gradients in parallel, each in its own batch, and
 * only then does the optimizer change the network they share.
 */
using RuruzAdi.Vision;

namespace Tovix.Lifter;

static class Training
{
    const int Threads = 4;
    const float InitialRate = 0.002f;

    /// <summary>The seeds are fixed, but another processor may round differently.</summary>
    public static DepthLifter Run(LinkModel model, Func<Random, Sample> nextSample, int samples)
    {
        var lifter = new DepthLifter(model);
        var optimizer = new AdamOptimizer(lifter.Network, new Random(1));
        // Each lesson owns a generator, seeded 2 to 5, because Random is not thread-safe.
        var lessons = Enumerable.Range(2, Threads).Select(seed => new Lesson(model, lifter, nextSample, new Random(seed))).ToArray();
        var batches = Array.ConvertAll(lessons, static lesson => lesson.Batch);
        // Rounds down: 9,000,000 / 512 gives 17,578 steps.
        var steps = samples / (Threads * Lesson.Samples);
        for (var step = 0; step < steps; step++)
        {
            Parallel.ForEach(lessons, static lesson => lesson.FindGradients());
            optimizer.Step(batches, InitialRate * (1 - (float)step / steps));
        }
        return lifter;
    }
}
