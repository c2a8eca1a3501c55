using RuruzAdi;
using Tovix.Platform;
using Tovix3;

namespace Tovix.Benchmarks;

/// <summary>A figure that follows pictures as it does in the program, but as fast as they come.</summary>
sealed class CapturedFigure(ArchiveActor actor, HumanPose start) : IDisposable
{
    const int RunsPerPhotograph = 10;
    const float PhotographSeconds = 0.1f;
    const float FramesPerSecond = 60;
    const int FramesPerPhotograph = 60;   // by then the figure has caught up

    readonly NetworkFinder finder = new(new(), NetworkFinder.ShippedWeights);
    GraphDataHolder holder = new();
    PoseView? view;

    public ArchiveActor Actor => actor;

    /// <summary>What was found in the last picture.</summary>
    public Detection Seen { get; private set; } = new();

    public void Dispose()
    {
        view?.OnStop();
        finder.Dispose();
    }

    /// <summary>Starts again, as with another photograph or film.</summary>
    public void Reset()
    {
        view?.OnStop();
        view = null;
        holder = new();
        holder.Flip();
        finder.Restart();
        actor.rig.SetHumanPose(start);
        Seen = new();
    }

    public void FollowPhotograph(Pixels picture)
    {
        Reset();
        Accept(finder.FindInPhotograph(picture), picture);
        for (var frame = 0; frame < FramesPerPhotograph; frame++) view?.Update(1 / FramesPerSecond, blinks: false);
        BenchHost.Frame();   // twisting and stretching parts follow their bones
    }

    public void Follow(Pixels picture, float seconds)
    {
        Accept(finder.Find(picture, seconds), picture);
        for (var time = 0.5f / FramesPerSecond; time < seconds; time += 1 / FramesPerSecond)
            view?.Update(1 / FramesPerSecond, blinks: false);
    }

    void Accept(Detection seen, Pixels picture)
    {
        Seen = seen;
        holder.HeightOverWidth = (float)picture.Height / picture.Width;
        if (Seen.Body != null) holder.AcceptWorldPose(Seen.Body);
        if (Seen.Face != null) holder.AcceptFace(Seen.Face);
        if (holder.HasPacket) view ??= new(actor, holder);
    }
}
