using Tovix.Platform;
using Tovix3;

namespace RuruzAdi;

public static class AnimTools
{
    /// <summary>Joins the names from below the root down to the transform. The topmost transform stands in for an unrelated root.</summary>
    public static string GetRelativePath(Transform tr, Transform root)
    {
        List<string> names = [];
        for (; tr != root && tr.Parent != null; tr = tr.Parent) names.Insert(0, tr.Object.Name);
        return string.Join('/', names);
    }

    /// <summary>
    /// Returns the object whose clip animates the transform: its scene node, or else the topmost transform. Stopping at the node gives
    /// each figure of a group its own clip.
    /// </summary>
    public static Transform GetOwner(Transform tr) => tr.Get<ArchiveBase>() != null || tr.Parent == null ? tr : GetOwner(tr.Parent);
}
