namespace Tovix.Platform;

/// <summary>A scene on its way; routines can wait for it.</summary>
public sealed class SceneLoad : Wait
{
    internal SceneLoad(string name) => Name = name;

    public string Name { get; }
    public bool Ended { get; private set; }
    public bool Failed { get; private set; }

    internal override Routines.Phase Phase => Routines.Phase.Resume;
    internal override bool Over => Ended;

    internal void End(bool failed) => (Ended, Failed) = (true, failed);
}
