using Tovix.Platform;

namespace VuVOD;

/// <summary>Makes a scene object an entity of a <see cref="Ring"/>, where it can be found by id and by its components.</summary>
public sealed class GoEntity : Component
{
    Ring? ownerRing;

    /// <summary>Unique in its ring: the index of a scene node, or the object's own negative id.</summary>
    public int id { get; private set; }

    public int GetID() => id;

    internal void Init(Ring ring, int number)
    {
        ownerRing = ring;
        id = number;
    }

    internal void Release() => ownerRing = null;

    protected override void Destroyed()
    {
        if (ownerRing.Alive() && !Scenes.Loading)
            Log.Warn($"{Object.Name} Destroy !!! Dont Destroy GoEntity Without Using Ring Method [RemoveGoEntity].");
    }
}
