namespace Tovix.Platform;

/// <summary>The condition that a routine yields and waits for.</summary>
public abstract class Wait
{
    /// <summary>The next frame.</summary>
    public static readonly Wait Frame = new PhaseWait(Routines.Phase.Resume);
    /// <summary>The end of this frame, after drawing.</summary>
    public static readonly Wait FrameEnd = new PhaseWait(Routines.Phase.FrameEnd);
    /// <summary>The end of a frame rendered as a full-quality still picture. For routines that read pixels.</summary>
    public static readonly Wait Picture = new PhaseWait(Routines.Phase.Picture);
    /// <summary>The next fixed step.</summary>
    public static readonly Wait Fixed = new PhaseWait(Routines.Phase.Fixed);

    public static Wait Seconds(double seconds)
    {
        var end = Clock.Now + seconds;
        return new ConditionWait(() => Clock.Now >= end);
    }

    public static Wait Until(Func<bool> condition) => new ConditionWait(condition);
    public static Wait For(Routine routine) => new ConditionWait(() => routine.Ended);
    public static Wait For(SceneLoad load) => load;

    internal abstract Routines.Phase Phase { get; }
    internal virtual bool IsDone => true;

    sealed class PhaseWait(Routines.Phase phase) : Wait
    {
        internal override Routines.Phase Phase => phase;
    }

    sealed class ConditionWait(Func<bool> condition) : Wait
    {
        internal override Routines.Phase Phase => Routines.Phase.Resume;
        internal override bool IsDone => condition();
    }
}
