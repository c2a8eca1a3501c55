using Tovix.Platform;

namespace VuVOD;

/// <summary>Makes a scene object findable in a ring: by its number, and by the components it carries.</summary>
public sealed class GoEntity : Component
{
    Ring? home;

    /// <summary>Unique in its ring: the index of a scene node, or the object's own negative id.</summary>
    public int id { get; private set; }

    public int GetID() => id;

    internal void Init(Ring ring, int number) => (home, id) = (ring, number);

    internal void Release() => home = null;

    protected override void Destroyed()
    {
        if (home.Alive() && !Scenes.Loading)
            Log.Warn($"{Object.Name} Destroy !!! Dont Destroy GoEntity Without Using Ring Method [RemoveGoEntity].");
    }
}
