using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>Maths and hierarchy helpers shared by commands, menus and nodes.</summary>
public static class TovixUtils
{
    /// <summary>The interface's reference size in portrait orientation. Width and height swap in landscape.</summary>
    public const float UIWidth = 1125;
    public const float UIHeight = 2436;

    /// <summary>Maps a slider value from 0 to 100 to the range.</summary>
    public static float ToLerp(float x, float min, float max) => min + (max - min) * (Math.Clamp(x, 0, 100) * 0.01f);

    /// <summary>Maps a value of the range to a slider value from 0 to 100. An empty range gives 0.</summary>
    public static float ToOneHundred(float x, float min, float max) =>
        min == max ? 0 : 100 * ((Within(x, min, max) - min) / (max - min));

    /// <summary>The slider value, rounded half to even.</summary>
    public static int ToOneHundredInt(float x, float min, float max) => (int)MathF.Round(ToOneHundred(x, min, max));

    /// <summary>The integer form, which truncates instead of rounding.</summary>
    public static int ToOneHundred(int x, float min, float max) => (int)ToOneHundred((float)(int)Within(x, min, max), min, max);

    // The range may run downwards.
    static float Within(float x, float min, float max) => Math.Clamp(x, Math.Min(min, max), Math.Max(min, max));

    /// <summary>Whether bit <paramref name="cur"/> is set. Bit 31 always counts as not set.</summary>
    public static bool IsComBit(int state, int cur) => (state & 1 << cur) > 0;

    /// <summary>Wraps degrees into [0, 360).</summary>
    public static float To360(float x) => Maths.Repeat(x, 360);

    public static Vector3 GetEulers(Transform target) => target.LocalEuler;
    public static void SetEulers(Transform box, Vector3 angle) => box.LocalEuler = angle;

    /// <summary>The rotation by these degrees about Z, then X, then Y.</summary>
    public static Quaternion eulerAngles(Vector3 eulers) => Maths.FromEuler(eulers);

    /// <summary>The same from radians.</summary>
    public static Quaternion FromEulerRad(Vector3 euler) => Maths.FromEuler(euler * Maths.Degrees);

    /// <summary>Local Euler angles for display: whole degrees from -180 to 180, with X beyond 90 for upside-down objects.</summary>
    public static Vector3 GetInpectorEulers(Transform target)
    {
        var angles = GetSignedEulers(target);
        return new(MathF.Round(angles.X), MathF.Round(angles.Y), MathF.Round(angles.Z));
    }

    /// <summary>The same without rounding.</summary>
    public static Vector3 GetSignedEulers(Transform target)
    {
        const float Rounding = 1e-4f;   // An object that lies on its side is not upside down.
        var euler = target.LocalEuler;
        if (target.Up.Y < -Rounding && (euler.X is <= 90 or >= 270))
            euler = new(180 - euler.X, euler.Y + 180, euler.Z + 180);   // the same rotation
        return new(Maths.SignedDegrees(euler.X), Maths.SignedDegrees(euler.Y), Maths.SignedDegrees(euler.Z));
    }

    /// <summary>The point at <paramref name="t"/> on a quadratic Bézier curve.</summary>
    public static Vector3 GetPoint(Vector3 p0, Vector3 p1, Vector3 p2, float t)
    {
        t = Math.Clamp(t, 0, 1);
        return Vector3.Lerp(Vector3.Lerp(p0, p1, t), Vector3.Lerp(p1, p2, t), t);
    }

    /// <summary>The tangent of a quadratic Bézier curve, not normalized. It extrapolates beyond the ends.</summary>
    public static Vector3 GetFirstDerivative(Vector3 p0, Vector3 p1, Vector3 p2, float t) => 2 * (1 - t) * (p1 - p0) + 2 * t * (p2 - p1);

    /// <summary>The point at <paramref name="t"/> on a cubic Bézier curve.</summary>
    public static Vector3 GetPoint(Vector3 p0, Vector3 p1, Vector3 p2, Vector3 p3, float t)
    {
        t = Math.Clamp(t, 0, 1);
        var u = 1 - t;
        return u * u * u * p0 + 3 * u * u * t * p1 + 3 * u * t * t * p2 + t * t * t * p3;
    }

    /// <summary>The tangent of a cubic Bézier curve, not normalized.</summary>
    public static Vector3 GetFirstDerivative(Vector3 p0, Vector3 p1, Vector3 p2, Vector3 p3, float t)
    {
        t = Math.Clamp(t, 0, 1);
        var u = 1 - t;
        return 3 * u * u * (p1 - p0) + 6 * u * t * (p2 - p1) + 3 * t * t * (p3 - p2);
    }

    /// <summary>Creates an active copy under the parent, with an identity local transform.</summary>
    public static Transform InstanChild(Transform child, Transform parent)
    {
        var copy = child.Object.Copy(parent);
        Placement.Identity.ApplyTo(copy.Transform);
        copy.Active = true;
        return copy.Transform;
    }

    /// <summary>Includes inactive descendants.</summary>
    public static void ChangeSelfAndChildLayer(Transform trans, int layer) => trans.Object.SetLayer(layer, deep: true);

    /// <summary>The first descendant with that name, depth first, including inactive ones.</summary>
    public static Transform? FindDeepChild(Transform parent, string name)
    {
        foreach (var child in parent.Children)
        {
            if (child.Object.Name == name && child.Alive()) return child;
            if (FindDeepChild(child, name) is { } found) return found;
        }
        return null;
    }

    /// <summary>The first component of that type on the object or below it, depth first, including inactive objects.</summary>
    public static T? GetRequiredComponentInChildren<T>(Transform currentTransform) where T : Component =>
        currentTransform.Object.Below<T>(hidden: true);

    /// <summary>Returns the object's component of that type, adding one if it has none.</summary>
    public static T CheckGetComponent<T>(Transform tran) where T : Component, new() => tran.Get<T>() ?? tran.Add<T>();

    public static void CheckRemoveComponent<T>(Transform tran) where T : Component => tran.Get<T>()?.DestroyNow();

    public static string[] ListToArray(List<string> texts) => [.. texts];

    /// <summary>
    /// The path "a/b/c" relative to the root, or from the top of the scene if the root is not an ancestor. Empty without an object.
    /// </summary>
    public static string GetPath(Transform? tran, Transform? root)
    {
        if (tran == null)
        {
            Log.Error("对象为空");
            return "";
        }
        var path = tran.Object.Name;
        for (var above = tran.Parent; above != null && above != root; above = above.Parent) path = $"{above.Object.Name}/{path}";
        return path;
    }

    /// <summary>The same, but empty for the root itself.</summary>
    public static string GetPathNameInParent(Transform tran, Transform root) => tran == root ? "" : GetPath(tran, root);

    public static Vector3 GetRectWordPos(RectNode rect) => rect.Centre;

    /// <summary>The world bounding box of the mesh renderers of the object and its descendants.</summary>
    public static Bounds CalculateBounds(Transform transform)
    {
        var bounds = Bounds.Empty;
        foreach (var renderer in transform.Object.AllBelow<MeshRenderer>()) bounds = bounds.With(renderer.WorldBounds);
        return bounds.IsEmpty ? default : bounds;
    }

    /// <summary>The triangle count of the object and its descendants, including skinned meshes.</summary>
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
        dic.Values.FirstOrDefault()?.Where(t => IsComParent(t, dic)).MinBy(Depth);

    /// <summary>Whether there are lists, and the transform occurs in all of them.</summary>
    public static bool IsComParent(Transform parent, Dictionary<Transform, List<Transform>> dic) =>
        dic.Count > 0 && dic.Values.All(list => list.Contains(parent));

    static int Depth(Transform transform)
    {
        var depth = 0;
        for (var t = transform.Parent; t != null; t = t.Parent) depth++;
        return depth;
    }
}
