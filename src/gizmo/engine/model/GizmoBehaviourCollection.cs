/*
 * Keeps behaviours in the order they were added and finds them by type. The lookups by T or Type
 * also accept derived types and go from the front, so the earliest match wins, while FindExact
 * searches from the back.
 */
using System.Collections;

namespace Zarn;

public sealed class GizmoBehaviourCollection : IReadOnlyList<IGizmoBehaviour>
{
    readonly List<IGizmoBehaviour> behaviours = [];

    public int Count => behaviours.Count;
    public IGizmoBehaviour this[int index] => behaviours[index];

    public bool Add(IGizmoBehaviour behaviour)
    {
        // Only the same behaviour is turned away; two different ones of one type can both be
        // added.
        if (Contains(behaviour)) return false;
        behaviours.Add(behaviour);
        return true;
    }

    public bool Remove(IGizmoBehaviour behaviour) => behaviours.Remove(behaviour);
    public bool Contains(IGizmoBehaviour behaviour) => behaviours.Contains(behaviour);

    /// <summary>
    /// The result is a new list, so a caller can add or remove behaviours while going through it.
    /// </summary>
    public List<T> GetBehavioursOfType<T>() where T : class, IGizmoBehaviour => [.. behaviours.OfType<T>()];
    public List<IGizmoBehaviour> GetBehavioursOfType(Type type) => behaviours.FindAll(type.IsInstanceOfType);
    public T? GetFirstBehaviourOfType<T>() where T : class, IGizmoBehaviour => behaviours.OfType<T>().FirstOrDefault();
    public IGizmoBehaviour? GetFirstBehaviourOfType(Type type) => behaviours.Find(type.IsInstanceOfType);

    /// <summary>The behaviour added last whose type is exactly this one, not a derived one.</summary>
    internal T? FindExact<T>() where T : class => (T?)behaviours.FindLast(static behaviour => behaviour.GetType() == typeof(T));

    /// <summary>
    /// This walks the live list: adding or removing a behaviour inside the loop makes its next step
    /// throw.
    /// </summary>
    public IEnumerator<IGizmoBehaviour> GetEnumerator() => behaviours.GetEnumerator();
    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();
}
