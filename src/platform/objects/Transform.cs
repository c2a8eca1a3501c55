using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// An object's position, rotation, scale and place in the hierarchy. Local values are stored; world values are derived on demand and always
/// current. Non-finite values are ignored, because they would spread to all descendants and into saved files.
/// </summary>
public class Transform : Component
{
    readonly List<Transform> children = [];
    Vector3 position;
    Vector3 scale = Vector3.One;
    Quaternion rotation = Quaternion.Identity;

    // The change number of the last write to the local values. Version combines it with the ancestors' and caches the result until anything
    // changes.
    long localVersion = Changes.Next();
    long version;
    long versionAsOf;

    // Cached world values, valid while cachedVersion equals Version.
    Matrix4x4 localToWorld;
    Quaternion worldRotation;
    long cachedVersion;

    public Transform? Parent { get; private set; }
    public IReadOnlyList<Transform> Children => children;

    [Template]
    public virtual Vector3 LocalPosition
    {
        get => position;
        set
        {
            if (position == value || !Maths.IsFinite(value)) return;
            position = value;
            Touch();
        }
    }

    [Template]
    public Quaternion LocalRotation
    {
        get => rotation;
        set
        {
            if (rotation == value || !Maths.IsFinite(value)) return;
            var worldScale = IsBelowStretched ? WorldScale : default;
            rotation = value;
            Touch();
            if (IsBelowStretched) WorldScale = worldScale;
        }
    }

    [Template]
    public Vector3 LocalScale
    {
        get => scale;
        set
        {
            if (scale == value || !Maths.IsFinite(value)) return;
            scale = value;
            Touch();
        }
    }

    /// <summary>Set it for what must stay in shape when it is turned below a stretched parent, which would shear it otherwise.</summary>
    public bool KeepsShape { get; set; }

    bool IsBelowStretched => KeepsShape && Parent is { WorldScale: var s } && Vector3.Distance(s, new(s.X)) > 1e-4f * Math.Abs(s.X);

    /// <summary>Euler angles in degrees, applied about Z, then X, then Y. They read back in [0, 360).</summary>
    public Vector3 LocalEuler
    {
        get => Maths.ToEuler(LocalRotation);
        set => LocalRotation = Maths.FromEuler(value);
    }

    /// <summary>The change number of the last write that altered the world pose.</summary>
    public long Version
    {
        get
        {
            if (versionAsOf == Changes.Latest) return version;
            version = Parent == null ? localVersion : Math.Max(localVersion, Parent.Version);
            versionAsOf = Changes.Latest;
            return version;
        }
    }

    public Matrix4x4 LocalToWorld
    {
        get
        {
            UpdateWorldCache();
            return localToWorld;
        }
    }

    public Matrix4x4 LocalToParent => Maths.Compose(LocalPosition, rotation, scale);
    public Matrix4x4 WorldToLocal => Matrix4x4.Invert(LocalToWorld, out var inverse) ? inverse : default;

    /// <summary>
    /// Returns the matrix to the space of an ancestor. Through the world, it would have rounding errors that depend on where that stands.
    /// </summary>
    public Matrix4x4 LocalTo(Transform ancestor)
    {
        var result = Matrix4x4.Identity;
        for (var t = this; t != ancestor; t = t.Parent)
        {
            if (t == null) return result * ancestor.WorldToLocal;
            result *= t.LocalToParent;
        }
        return result;
    }

    public Vector3 Position
    {
        get => LocalToWorld.Translation;
        // Assigning the current value must change nothing, but converting it to local space would add rounding errors.
        set { if (value != Position) LocalPosition = Parent == null ? value : Parent.ToLocal(value); }
    }

    public Quaternion Rotation
    {
        get
        {
            UpdateWorldCache();
            return worldRotation;
        }
        set
        {
            if (value == Rotation) return;
            LocalRotation = Parent == null ? value : Quaternion.Normalize(Quaternion.Inverse(Parent.Rotation) * value);
        }
    }

    public Vector3 Euler
    {
        get => Maths.ToEuler(Rotation);
        set => Rotation = Maths.FromEuler(value);
    }

    /// <summary>The signed lengths of the local axes in world space. Shear is ignored.</summary>
    public Vector3 WorldScale
    {
        get
        {
            UpdateWorldCache();
            return AxisLengths(localToWorld);
        }
        set
        {
            if (value == WorldScale) return;
            var unit = Matrix4x4.CreateFromQuaternion(rotation);
            if (Parent != null) unit *= Parent.LocalToWorld;
            var lengths = AxisLengths(unit);
            LocalScale = new(Ratio(value.X, lengths.X), Ratio(value.Y, lengths.Y), Ratio(value.Z, lengths.Z));
            static float Ratio(float a, float b) => Math.Abs(b) < 1e-12f ? 0 : a / b;
        }
    }

    Vector3 AxisLengths(in Matrix4x4 toWorld) => new(
        Vector3.Dot(Vector3.TransformNormal(Vector3.UnitX, toWorld), Right),
        Vector3.Dot(Vector3.TransformNormal(Vector3.UnitY, toWorld), Up),
        Vector3.Dot(Vector3.TransformNormal(Vector3.UnitZ, toWorld), Forward));

    public Vector3 Right => Vector3.Transform(Vector3.UnitX, Rotation);
    public Vector3 Up => Vector3.Transform(Vector3.UnitY, Rotation);
    public Vector3 Forward => Vector3.Transform(Vector3.UnitZ, Rotation);

    public Vector3 ToWorld(Vector3 localPoint) => Vector3.Transform(localPoint, LocalToWorld);
    public Vector3 ToLocal(Vector3 worldPoint) => Vector3.Transform(worldPoint, WorldToLocal);

    /// <summary>Rotates about an axis given in local space.</summary>
    public void Turn(Vector3 localAxis, float degrees) =>
        LocalRotation = Quaternion.Normalize(LocalRotation * Maths.AngleAxis(degrees, localAxis));

    /// <summary>Rotates about a world-space axis through a world-space point.</summary>
    public void TurnAround(Vector3 point, Vector3 axis, float degrees)
    {
        var delta = Maths.AngleAxis(degrees, axis);
        Position = point + Vector3.Transform(Position - point, delta);
        Rotation = Quaternion.Normalize(delta * Rotation);
    }

    public void LookAt(Vector3 point, Vector3? up = null) => Rotation = Maths.Look(point - Position, up ?? Vector3.UnitY);

    /// <summary>Makes this the parent's last child. Returns false when that would create a cycle or either object is destroyed.</summary>
    public bool SetParent(Transform? parent, bool keepWorld = true)
    {
        if (Object.IsDestroyed || parent != null && (parent.Object.IsDestroyed || parent.IsWithin(this))) return false;
        if (parent == Parent)
        {
            if (Parent != null) Index = int.MaxValue;
            return true;
        }
        // Between two identity spaces the local values are kept. Recomputing them would add rounding errors on every save and load.
        keepWorld &= !(IsIdentitySpace(Parent) && IsIdentitySpace(parent));
        var oldPosition = Position;
        var oldRotation = Rotation;
        var oldScale = WorldScale;
        Detach();
        Attach(parent);
        if (keepWorld)
        {
            Position = oldPosition;
            Rotation = oldRotation;
            WorldScale = oldScale;
        }
        Object.RefreshActivity();
        return true;
    }

    static bool IsIdentitySpace(Transform? space) => space == null || space.GetType() == typeof(Transform) && space.LocalToWorld.IsIdentity;

    /// <summary>Whether this is the given transform or one of its descendants.</summary>
    public bool IsWithin(Transform ancestor)
    {
        for (var t = this; t != null; t = t.Parent)
            if (t == ancestor) return true;
        return false;
    }

    /// <summary>The sibling index. Assigned values are clamped to the valid range.</summary>
    public int Index
    {
        get => Parent?.children.IndexOf(this) ?? Scenes.Roots.IndexOf(Object);
        set
        {
            if (Parent is not { } parent) return;
            var index = Math.Clamp(value, 0, parent.children.Count - 1);
            if (parent.children.IndexOf(this) == index) return;
            parent.children.Remove(this);
            parent.children.Insert(index, this);
            parent.ChildrenChanged();
        }
    }

    /// <summary>Finds a descendant by a path such as "a/b", including inactive ones. Returns null when there is none.</summary>
    public Transform? Child(string path)
    {
        var current = this;
        foreach (var range in path.AsSpan().Split('/'))
        {
            current = current.ChildNamed(path.AsSpan()[range]);
            if (current == null) return null;
        }
        return current;
    }

    Transform? ChildNamed(ReadOnlySpan<char> name)
    {
        foreach (var child in children)
            if (!child.Object.IsMarkedForDestroy && name.SequenceEqual(child.Object.Name)) return child;
        return null;
    }

    internal void Attach(Transform? parent)
    {
        Parent = parent;
        if (parent == null) Scenes.Roots.Add(Object);
        else
        {
            parent.children.Add(this);
            parent.ChildrenChanged();
        }
        Touch();
    }

    internal void Detach()
    {
        if (Parent == null) Scenes.Roots.Remove(Object);
        else
        {
            Parent.children.Remove(this);
            Parent.ChildrenChanged();
        }
        Parent = null;
    }

    /// <summary>Unlinks the objects of a destroyed tree, so that a reference to one of them does not keep all others in memory.</summary>
    internal void Dismantle()
    {
        foreach (var child in children)
        {
            child.Dismantle();
            child.Parent = null;
        }
        children.Clear();
    }

    /// <summary>Lets UI nodes update their layout and paint order when their children change.</summary>
    protected virtual void ChildrenChanged() { }

    /// <summary>Called after every change to the local values or the parent.</summary>
    protected virtual void Touch() => localVersion = Changes.Next();

    void UpdateWorldCache()
    {
        var now = Version;
        if (cachedVersion == now) return;
        cachedVersion = now;
        localToWorld = Parent == null ? LocalToParent : LocalToParent * Parent.LocalToWorld;
        worldRotation = Parent == null ? rotation : Quaternion.Normalize(Parent.Rotation * rotation);
        if (IsBelowStretched) localToWorld = Maths.Compose(localToWorld.Translation, worldRotation, AxisLengths(localToWorld));
    }
}
