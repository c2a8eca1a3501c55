/*
 * Carries the outcome of one scene load from Scenes, which calls End, to routines that yield it
 * and are polled in the Resume phase. Failed means something only once Ended is true.
 */
namespace Tovix.Platform;

/// <summary>A pending scene load, which routines can wait for.</summary>
public sealed class SceneLoad : Wait
{
    internal SceneLoad(string name) => Name = name;

    public string Name { get; }
    public bool Ended { get; private set; }
    public bool Failed { get; private set; }

    internal override Routines.Phase Phase => Routines.Phase.Resume;
    internal override bool IsDone => Ended;

    internal void End(bool failed)
    {
        Ended = true;
        Failed = failed;
    }
}
