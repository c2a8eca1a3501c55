using System.Collections;
using Tovix.Platform;

namespace Tovix3;

/// <summary>The selected items in selection order, one per transform, with constant-time lookup by transform.</summary>
public sealed class SelectionList : IReadOnlyList<ObjTranInfo>
{
    readonly List<ObjTranInfo> items = [];
    readonly Dictionary<Transform, ObjTranInfo> byTransform = [];

    public int Count => items.Count;
    public ObjTranInfo this[int index] => items[index];

    public ObjTranInfo? Find(Transform? transform) => transform == null ? null : byTransform.GetValueOrDefault(transform);

    /// <summary>Returns the struct enumerator, so that per-frame loops do not allocate.</summary>
    public List<ObjTranInfo>.Enumerator GetEnumerator() => items.GetEnumerator();

    IEnumerator<ObjTranInfo> IEnumerable<ObjTranInfo>.GetEnumerator() => GetEnumerator();
    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();

    /// <summary>Makes the item the last one. An earlier item with the same transform is removed.</summary>
    internal void AddLast(ObjTranInfo item)
    {
        Remove(item.transform);
        items.Add(item);
        byTransform.Add(item.transform, item);
    }

    internal void Remove(Transform transform)
    {
        if (byTransform.Remove(transform, out var item)) items.Remove(item);
    }

    /// <summary>Returns the number of removed items.</summary>
    internal int RemoveAll(Predicate<ObjTranInfo> match)
    {
        foreach (var item in items)
            if (match(item)) byTransform.Remove(item.transform);
        return items.RemoveAll(match);
    }

    internal void Clear()
    {
        items.Clear();
        byTransform.Clear();
    }
}
