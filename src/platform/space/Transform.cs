using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// Place in the scene: local values are stored, world values are derived and right at once after a write.
/// Values without an end are not taken: they would reach everything below, and the file.
/// </summary>
public class Transform : Component
{
    readonly List<Transform> children = [];
    Vector3 position, scale = Vector3.One;
    Quaternion rotation = Quaternion.Identity;

    // The last change of the stored values; Version adds the ancestors' and is worked out once per change of anything.
    long ownVersion = Changes.Next(), version, versionAsOf;

    // Derived, valid while builtAt equals Version.
    Matrix4x4 localToWorld;
    Quaternion worldRotation;
    long builtAt;

    public Transform? Parent { get; private set; }
    public IReadOnlyList<Transform> Children => children;

    [Template]
    public virtual Vector3 LocalPosition
    {
        get => position;
        set { if (position != value && Maths.IsFinite(value)) { position = value; Touch(); } }
    }

    [Template]
    public Quaternion LocalRotation
    {
        get => rotation;
        set { if (rotation != value && Maths.IsFinite(value)) { rotation = value; Touch(); } }
    }

    [Template]
    public Vector3 LocalScale
    {
        get => scale;
        set { if (scale != value && Maths.IsFinite(value)) { scale = value; Touch(); } }
    }

    /// <summary>Degrees about Z, then X, then Y; read back in [0, 360).</summary>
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
            version = Parent == null ? ownVersion : Math.Max(ownVersion, Parent.Version);
            versionAsOf = Changes.Latest;
            return version;
        }
    }

    public Matrix4x4 LocalToWorld { get { Build(); return localToWorld; } }
    public Matrix4x4 WorldToLocal => Matrix4x4.Invert(LocalToWorld, out var inverse) ? inverse : default;

    public Vector3 Position
    {
        get => LocalToWorld.Translation;
        // Written back as read it must rest; the way through the parent would round it.
        set { if (value != Position) LocalPosition = Parent == null ? value : Parent.ToLocal(value); }
    }

    public Quaternion Rotation
    {
        get { Build(); return worldRotation; }
        set { if (value != Rotation) LocalRotation = Parent == null ? value : Quaternion.Normalize(Quaternion.Inverse(Parent.Rotation) * value); }
    }

    public Vector3 Euler
    {
        get => Maths.ToEuler(Rotation);
        set => Rotation = Maths.FromEuler(value);
    }

    /// <summary>How long the own axes are in the world, signs kept; shear is left out.</summary>
    public Vector3 WorldScale
    {
        get
        {
            Build();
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

    /// <summary>Turns about an axis of its own.</summary>
    public void Turn(Vector3 localAxis, float degrees) =>
        LocalRotation = Quaternion.Normalize(LocalRotation * Maths.AngleAxis(degrees, localAxis));

    /// <summary>Turns about a world axis through a world point.</summary>
    public void TurnAround(Vector3 point, Vector3 axis, float degrees)
    {
        var turn = Maths.AngleAxis(degrees, axis);
        Position = point + Vector3.Transform(Position - point, turn);
        Rotation = Quaternion.Normalize(turn * Rotation);
    }

    public void LookAt(Vector3 point, Vector3? up = null) => Rotation = Maths.Look(point - Position, up ?? Vector3.UnitY);

    /// <summary>Moves it last among the parent's children; false when the parent is itself or below it, or one of them is gone.</summary>
    public bool SetParent(Transform? parent, bool keepWorld = true)
    {
        if (Object.Gone || parent != null && (parent.Object.Gone || parent.IsWithin(this))) return false;
        if (parent == Parent) { if (Parent != null) Index = int.MaxValue; return true; }
        // From the world's own space into the same nothing is worked out anew, or every save and load would change a digit.
        keepWorld &= !(IsWorld(Parent) && IsWorld(parent));
        var (at, turn, size) = (Position, Rotation, WorldScale);
        Detach();
        Attach(parent);
        if (keepWorld) (Position, Rotation, WorldScale) = (at, turn, size);
        Object.RefreshActivity();
        return true;
    }

    static bool IsWorld(Transform? space) => space == null || space.GetType() == typeof(Transform) && space.LocalToWorld.IsIdentity;

    /// <summary>True for the ancestor itself too.</summary>
    public bool IsWithin(Transform ancestor)
    {
        for (var t = this; t != null; t = t.Parent)
            if (t == ancestor) return true;
        return false;
    }

    /// <summary>The place among the parent's children; written values are cut to what there is.</summary>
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

    /// <summary>By names below this one, "a/b", inactive ones too; null when missing.</summary>
    public Transform? Child(string path)
    {
        var at = this;
        foreach (var range in path.AsSpan().Split('/'))
        {
            at = at.ChildNamed(path.AsSpan()[range]);
            if (at == null) return null;
        }
        return at;
    }

    Transform? ChildNamed(ReadOnlySpan<char> name)
    {
        foreach (var child in children)
            if (!child.Object.Doomed && name.SequenceEqual(child.Object.Name)) return child;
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

    /// <summary>For interface nodes, whose layout and painting follow the order of their children.</summary>
    protected virtual void ChildrenChanged() { }

    /// <summary>Every write that alters the place ends here.</summary>
    protected virtual void Touch() => ownVersion = Changes.Next();

    void Build()
    {
        var now = Version;
        if (builtAt == now) return;
        builtAt = now;
        var local = Maths.Compose(LocalPosition, rotation, scale);
        localToWorld = Parent == null ? local : local * Parent.LocalToWorld;
        worldRotation = Parent == null ? rotation : Quaternion.Normalize(Parent.Rotation * rotation);
    }
}
