using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>Arithmetic that commands, menus and nodes share.</summary>
public static class TovixUtils
{
    /// <summary>The interface's size in upright windows; in wide ones they change places.</summary>
    public const float UIWidth = 1125, UIHeight = 2436;

    /// <summary>A slider from 0 to 100 as a value of the range.</summary>
    public static float ToLerp(float x, float min, float max) => min + (max - min) * (Math.Clamp(x, 0, 100) * 0.01f);

    /// <summary>A value of the range as a slider from 0 to 100; 0 in a range without length.</summary>
    public static float ToOneHundred(float x, float min, float max) =>
        min == max ? 0 : 100 * ((Math.Clamp(x, Math.Min(min, max), Math.Max(min, max)) - min) / (max - min));

    /// <summary>Rounded, halves to the even neighbour.</summary>
    public static int ToOneHundredInt(float x, float min, float max) => (int)MathF.Round(ToOneHundred(x, min, max));

    /// <summary>Whole numbers all the way, cut and not rounded.</summary>
    public static int ToOneHundred(int x, float min, float max) => (int)ToOneHundred((float)(int)Math.Clamp(x, min, max), min, max);

    /// <summary>Bit 31 counts as not set.</summary>
    public static bool IsComBit(int state, int cur) => (state & 1 << cur) > 0;

    /// <summary>The local rotation as an artist reads it: whole degrees around zero, upside-down objects as a turn about x past 90.</summary>
    public static Vector3 GetInpectorEulers(Transform target)
    {
        var angles = GetSignedEulers(target);
        return new(MathF.Round(angles.X), MathF.Round(angles.Y), MathF.Round(angles.Z));
    }

    /// <summary>The same without rounding.</summary>
    public static Vector3 GetSignedEulers(Transform target)
    {
        var euler = target.LocalEuler;
        if (target.Up.Y < 0 && (euler.X is <= 90 or >= 270))
            euler = new(180 - euler.X, euler.Y + 180, euler.Z + 180);   // the same rotation
        return new(Maths.SignedDegrees(euler.X), Maths.SignedDegrees(euler.Y), Maths.SignedDegrees(euler.Z));
    }

    /// <summary>On the curve from <paramref name="p0"/> to <paramref name="p3"/>, which the other two pull.</summary>
    public static Vector3 GetPoint(Vector3 p0, Vector3 p1, Vector3 p2, Vector3 p3, float t)
    {
        t = Math.Clamp(t, 0, 1);
        var u = 1 - t;
        return u * u * u * p0 + 3 * u * u * t * p1 + 3 * u * t * t * p2 + t * t * t * p3;
    }

    /// <summary>The direction of the curve there; its length is the speed.</summary>
    public static Vector3 GetFirstDerivative(Vector3 p0, Vector3 p1, Vector3 p2, Vector3 p3, float t)
    {
        t = Math.Clamp(t, 0, 1);
        var u = 1 - t;
        return 3 * u * u * (p1 - p0) + 6 * u * t * (p2 - p1) + 3 * t * t * (p3 - p2);
    }

    /// <summary>A shown copy under the parent, at its origin.</summary>
    public static Transform InstanChild(Transform child, Transform parent)
    {
        var copy = child.Object.Copy(parent);
        (copy.Transform.LocalPosition, copy.Transform.LocalScale, copy.Transform.LocalRotation) = (Vector3.Zero, Vector3.One, Quaternion.Identity);
        copy.Active = true;
        return copy.Transform;
    }

    /// <summary>Hidden children too.</summary>
    public static void ChangeSelfAndChildLayer(Transform trans, int layer) => trans.Object.SetLayer(layer, deep: true);

    /// <summary>The first of that name below, depth first, hidden ones too.</summary>
    public static Transform? FindDeepChild(Transform parent, string name)
    {
        foreach (var child in parent.Children)
        {
            if (child.Object.Name == name && child.Alive()) return child;
            if (FindDeepChild(child, name) is { } found) return found;
        }
        return null;
    }

    /// <summary>"a/b/c" from below the root; from the top of the scene when the root is no ancestor.</summary>
    public static string GetPath(Transform tran, Transform? root)
    {
        var path = tran.Object.Name;
        for (var above = tran.Parent; above != null && above != root; above = above.Parent) path = $"{above.Object.Name}/{path}";
        return path;
    }

    /// <summary>The same, but empty for the root itself.</summary>
    public static string GetPathNameInParent(Transform tran, Transform root) => tran == root ? "" : GetPath(tran, root);

    public static Vector3 GetRectWordPos(RectNode rect) => rect.Centre;

    /// <summary>Around everything drawn on the object and below it.</summary>
    public static Bounds CalculateBounds(Transform transform)
    {
        var bounds = Bounds.Empty;
        foreach (var renderer in transform.Object.AllBelow<MeshRenderer>()) bounds = bounds.With(renderer.WorldBounds);
        return bounds.IsEmpty ? default : bounds;
    }

    /// <summary>Figures count too.</summary>
    public static int GetAllTris(Transform tran)
    {
        var indices = 0;
        foreach (var renderer in tran.Object.AllBelow<Renderer>())
            foreach (var part in ((renderer as MeshRenderer)?.Mesh ?? (renderer as SkinnedRenderer)?.Mesh)?.Parts ?? [])
                if (part.Topology == Topology.Triangles) indices += part.Indices.Length;
        return indices / 3;
    }

    /// <summary>The transform nearest the top of the scene that occurs in every list; null when none does.</summary>
    public static Transform? GetComParent(Dictionary<Transform, List<Transform>> dic) =>
        dic.Values.FirstOrDefault()?.Where(t => dic.Values.All(list => list.Contains(t))).MinBy(Depth);

    static int Depth(Transform transform)
    {
        var depth = 0;
        for (var t = transform.Parent; t != null; t = t.Parent) depth++;
        return depth;
    }
}
