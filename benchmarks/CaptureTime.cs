using System.Diagnostics;
using RuruzAdi;
using Tovix.Platform;
using Tovix3;

namespace Tovix.Benchmarks;

/// <summary>What motion capture needs for a picture of a webcam, from its pixels to the landmarks of the body and the face.</summary>
static class CaptureTime
{
    const double GoalMs = 30;
    const int Pictures = 60;

    public static void Print()
    {
        BenchScenes.Empty();
        BenchHost.Send(Method.AddActor, new AddActor { Id = "mira", Path = "ch/movable/mira" });
        BenchHost.RunUntil(static () => SceneObject.All<ArchiveActor>().Any(), "the figure");
        var actor = SceneObject.All<ArchiveActor>().Single();
        var camera = Studio.NewCamera();
        Limits.PrintTitle("Motion capture: milliseconds for a picture, body and face");
        camera.AimAtBody(actor, degrees: 0);
        var quality = Quality.Still;   // a moving picture shows too little of so small a face
        Print("a person from head to foot", camera.Photograph(quality: quality));
        camera.Aim(actor, actor.rig.GetBindingNode(BonePath.Neck)!.Position, distance: 1, degrees: 0);
        Print("a person at a desk", camera.Photograph());
        camera.Object.Destroy();
    }

    static void Print(string name, Pixels picture)
    {
        using var finder = new NetworkFinder(new(), NetworkFinder.ShippedWeights);
        var times = new List<double>();
        for (var i = 0; i < Pictures; i++)
        {
            picture.Bytes[0]++;   // the same picture would not be searched for long
            var start = Stopwatch.GetTimestamp();
            var detection = finder.Find(picture, 1 / 30f);
            times.Add(Stopwatch.GetElapsedTime(start).TotalMilliseconds);
            if (detection.Body == null || detection.Face == null) throw new InvalidOperationException($"{name} was not found");
        }
        Limits.PrintRow(name, times.Order().ElementAt(Pictures / 2), GoalMs);
    }
}
