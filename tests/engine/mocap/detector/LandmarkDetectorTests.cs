/*
 * Tests the detector's worker thread with a GatedFinder in place of the networks. A closed gate
 * holds the worker inside Find, so a test can push pictures or stop the detector at a known
 * moment. The finder turns the first byte of a picture into the position of a body, and the queue
 * of bodies thus shows which pictures were processed and in which order.
 */
using System.Collections.Concurrent;
using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Xunit;

namespace Tovix.Tests;

public sealed class LandmarkDetectorTests : IDisposable
{
    readonly Func<DetectorOptions, ILandmarkFinder> originalFactory = LandmarkDetector.FinderFactory;
    readonly GatedFinder finder = new();
    readonly ConcurrentQueue<float> bodies = [];
    readonly LandmarkDetector detector;

    public LandmarkDetectorTests()
    {
        // The factory is static, so it must be replaced before the detector is made, and Dispose
        // puts the old one back for other tests.
        LandmarkDetector.FinderFactory = _ => finder;
        detector = new(new());
        detector.PoseWorldLandmarksOutput += body => bodies.Enqueue(body[0].Position.X);
    }

    public void Dispose()
    {
        detector.Stop();
        // A test may end with the gate closed, and the worker would then wait in Find for ever.
        finder.Gate.Set();
        LandmarkDetector.FinderFactory = originalFactory;
    }

    [Fact]
    public void A_busy_worker_keeps_its_picture_and_then_takes_only_the_newest()
    {
        finder.Gate.Reset();
        var reused = Picture(1);
        detector.Push(reused);
        // Until the worker has taken the first picture, the next push could replace it.
        Stage.WaitUntil(() => finder.IsBusy);
        for (byte value = 2; value <= 4; value++)
        {
            reused.Bytes[0] = value;
            detector.Push(reused);
        }
        // The pushed object is changed afterwards, so the detector needs its own copy; otherwise
        // 99 would turn up among the bodies. Of 2, 3 and 4, pushed while the worker was busy, the
        // last alone is processed.
        reused.Bytes[0] = 99;
        finder.Gate.Set();
        Stage.WaitUntil(() => detector.PicturesDone == 2);
        Assert.Equal([1f, 4f], bodies);
    }

    [Fact]
    public void A_film_that_starts_again_makes_the_finder_forget_even_if_its_first_picture_is_skipped()
    {
        finder.Gate.Reset();
        detector.Push(Picture(1));
        Stage.WaitUntil(() => finder.IsBusy);
        detector.Push(Picture(2), beginsFilm: true);
        // This replaces the waiting picture 2, but the mark that a film begins must pass on to
        // picture 3.
        detector.Push(Picture(3));
        Assert.Equal(0, finder.Restarts);
        finder.Gate.Set();
        Stage.WaitUntil(() => detector.PicturesDone == 2);
        // One more picture shows that the restart is not repeated.
        Process(4);
        Assert.Equal(1, finder.Restarts);
    }

    [Fact]
    public void Stopping_does_not_wait_for_the_worker_and_no_handler_is_called_afterwards()
    {
        finder.Gate.Reset();
        detector.Push(Picture(1));
        Stage.WaitUntil(() => finder.IsBusy);
        detector.Stop();
        Assert.False(finder.IsDisposed);
        finder.Gate.Set();
        // The finder is disposed after the worker has left Find, so by now a handler for picture 1
        // would have been called.
        Stage.WaitUntil(() => finder.IsDisposed);
        Assert.Empty(bodies);
    }

    [Fact]
    public void A_handler_that_throws_does_not_end_the_worker()
    {
        LoggedErrors.Expect("broken handler");
        detector.PoseWorldLandmarksOutput += static _ => throw new InvalidOperationException("broken handler");
        Process(1, 2);
        // The handler from the constructor still receives both pictures, and the failure of the
        // other one does not count as an error of the detector.
        Assert.Equal([1f, 2f], bodies);
        Assert.Null(detector.Error);
    }

    [Fact]
    public void The_user_is_told_while_nobody_is_in_the_picture_but_not_of_a_short_loss()
    {
        Process(1, 0);
        Assert.Null(detector.Notice);
        // One empty picture was not enough, but three in a row are. Somebody who is found clears
        // the notice at once.
        Process(0, 0);
        Assert.Equal(LandmarkDetector.NobodyFound, detector.Notice);
        Process(1);
        Assert.Null(detector.Notice);
        Process(OnlyFace, OnlyFace, OnlyFace);
        Assert.Equal(LandmarkDetector.OnlyFaceFound, detector.Notice);
    }

    [Fact]
    public void Without_weights_the_detector_says_what_is_missing_and_how_to_get_it()
    {
        LandmarkDetector.FinderFactory = static options => new NetworkFinder(options, Path.Combine(Paths.Data, "no weights"));
        var failing = new LandmarkDetector(new());
        Stage.WaitUntil(() => failing.Error != null);
        Assert.False(failing.IsReady);
        Assert.StartsWith("缺少身体和脸部模型", failing.Error);
        Assert.Contains("npm", failing.Error);
    }

    const byte OnlyFace = 255;

    static Pixels Picture(byte value) => new(1, 1, [value, 0, 0, 255]);

    /// <summary>
    /// Waits for each picture before pushing the next, because a push replaces a picture that is
    /// still waiting.
    /// </summary>
    void Process(params byte[] values)
    {
        foreach (var value in values)
        {
            var before = detector.PicturesDone;
            detector.Push(Picture(value));
            Stage.WaitUntil(() => detector.PicturesDone > before);
        }
    }

    /// <summary>Waits at its gate, then reports the picture's first byte as a body; 0 stands for nobody.</summary>
    sealed class GatedFinder : ILandmarkFinder
    {
        public readonly ManualResetEventSlim Gate = new(true);
        public volatile bool IsBusy;
        public volatile bool IsDisposed;
        public volatile int Restarts;

        public void Restart() => Restarts++;

        public Detection Find(Pixels picture, float seconds)
        {
            // Set before the wait and not reset, so it tells a test that the first picture has
            // arrived but nothing about later ones.
            IsBusy = true;
            Gate.Wait();
            return picture.Bytes[0] switch
            {
                0 => new(),
                OnlyFace => new(Face: []),
                var value => new([new(new Vector3(value))]),
            };
        }

        public void Dispose() => IsDisposed = true;
    }
}
