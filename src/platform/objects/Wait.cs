namespace Tovix.Platform;

/// <summary>What a routine waits for before it goes on.</summary>
public abstract class Wait
{
    /// <summary>The next frame.</summary>
    public static readonly Wait Frame = new Moment(Routines.Phase.Resume);
    /// <summary>The end of this frame, after drawing.</summary>
    public static readonly Wait FrameEnd = new Moment(Routines.Phase.End);
    /// <summary>The end of a frame that is drawn as a still picture: for whoever reads pixels.</summary>
    public static readonly Wait Picture = new Moment(Routines.Phase.Picture);
    /// <summary>The next fixed step.</summary>
    public static readonly Wait Fixed = new Moment(Routines.Phase.Fixed);

    public static Wait Seconds(double seconds)
    {
        var end = Clock.Now + seconds;
        return new Test(() => Clock.Now >= end);
    }

    public static Wait Until(Func<bool> test) => new Test(test);
    public static Wait For(Routine routine) => new Test(() => routine.Ended);
    public static Wait For(SceneLoad load) => load;

    internal abstract Routines.Phase Phase { get; }
    internal virtual bool Over => true;

    sealed class Moment(Routines.Phase phase) : Wait
    {
        internal override Routines.Phase Phase => phase;
    }

    sealed class Test(Func<bool> test) : Wait
    {
        internal override Routines.Phase Phase => Routines.Phase.Resume;
        internal override bool Over => test();
    }
}
