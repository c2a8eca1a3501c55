/*
 * Keeps a position and rotation in two Pose objects, one for the world and one for the screen,
 * linked by one shared parent and child list. The public properties forward to Pose setters, which
 * store the assigned value, derive its local or world counterpart, and publish. Publishing
 * re-derives and publishes the children first, then raises Changed on the owner, so a change runs
 * down the whole subtree before the moved transform's own listeners hear of it. While a pose
 * notifies, its setters ignore writes. SetParent instead keeps the world values and derives new
 * local ones.
 */
namespace Zarn;

public delegate void GizmoEntityTransformChangedHandler(GizmoTransform transform, GizmoTransform.ChangeData changeData);

/// <summary>
/// The pose of a gizmo or of one of its parts, in two independent frames: one in the world and one on the screen. Unlike a scene
/// transform it has no scale, and it updates its children and tells its listeners at once.
/// </summary>
public sealed class GizmoTransform
{
    public enum ChangeReason { TRSChange, ParentChange }

    /// <summary>
    /// TRSDimension names the frame that changed. It is None for a ParentChange, which concerns
    /// both frames.
    /// </summary>
    public readonly record struct ChangeData(ChangeReason ChangeReason, GizmoDimension TRSDimension);

    readonly List<GizmoTransform> children = [];
    readonly Pose world;
    readonly Pose screen;

    public GizmoTransform()
    {
        world = new(this, GizmoDimension.Dim3D);
        screen = new(this, GizmoDimension.Dim2D);
    }

    /// <summary>A listener cannot change the frame that it is being told about; such writes are ignored.</summary>
    public event GizmoEntityTransformChangedHandler? Changed;

    /// <summary>
    /// Writes to a frame are dropped silently while its listeners run, so a caller that must know
    /// whether a write will count asks here first.
    /// </summary>
    public bool CanChange3D => !world.IsNotifying;
    public bool CanChange2D => !screen.IsNotifying;
    public GizmoTransform? Parent { get; private set; }
    public int NumChildren => children.Count;
    /// <summary>
    /// A copy, so callers can reparent children while looping over it, and editing it leaves the
    /// hierarchy alone.
    /// </summary>
    public List<GizmoTransform> Children => [.. children];

    public Vector3 Position3D { get => world.Position; set => world.SetPosition(value); }
    public Vector3 LocalPosition3D { get => world.LocalPosition; set => world.SetLocalPosition(value); }
    public Quaternion Rotation3D { get => world.Rotation; set => world.SetRotation(value); }
    public Quaternion LocalRotation3D { get => world.LocalRotation; set => world.SetLocalRotation(value); }
    public Vector3 Right3D => TransformVector3D(Vector3.UnitX);
    public Vector3 Up3D => TransformVector3D(Vector3.UnitY);
    public Vector3 Look3D => TransformVector3D(Vector3.UnitZ);

    public Vector2 Position2D { get => screen.Position.AsVector2(); set => screen.SetPosition(value.ToVector3()); }
    public Vector2 LocalPosition2D { get => screen.LocalPosition.AsVector2(); set => screen.SetLocalPosition(value.ToVector3()); }
    public float Rotation2DDegrees { get => screen.Degrees; set => screen.SetDegrees(value); }
    public float LocalRotation2DDegrees { get => screen.LocalDegrees; set => screen.SetLocalDegrees(value); }
    public Quaternion Rotation2D => screen.Rotation;
    public Quaternion LocalRotation2D => screen.LocalRotation;
    public Vector2 Right2D => TransformVector2D(Vector2.UnitX);
    public Vector2 Up2D => TransformVector2D(Vector2.UnitY);

    /// <summary>The transforms that have no ancestor among the others.</summary>
    public static List<GizmoTransform> FilterParentsOnly(IEnumerable<GizmoTransform>? transforms)
    {
        List<GizmoTransform> all = [.. transforms ?? []];
        // Ancestors are searched at any depth. In a chain A, B, C the input {A, C} gives only A,
        // although B, the link between them, is not in the input. A null input gives an empty
        // list.
        return all.FindAll(transform => !transform.HasAncestorAmong(all));
    }

    /// <summary>Keeps the world values. A parent that would close a cycle is ignored.</summary>
    public void SetParent(GizmoTransform? parent)
    {
        // The cycle check climbs from the new parent. Without it, MoveChildren and IsChildOf could
        // recurse without end. A null parent is accepted and detaches the transform.
        if (!CanChange3D || parent == Parent || parent == this || parent != null && parent.IsChildOf(this)) return;
        Parent?.children.Remove(this);
        // Both ends of the link must be updated before Reparent runs, because each Pose finds its
        // parent through this property.
        Parent = parent;
        parent?.children.Add(this);
        world.Reparent();
        screen.Reparent();
        // Sent once and through the screen pose, so during a ParentChange it is the screen frame
        // that ignores writes, while CanChange3D is unaffected by it.
        screen.Notify(new(ChangeReason.ParentChange, GizmoDimension.None));
    }

    /// <summary>True for an ancestor at any depth.</summary>
    public bool IsChildOf(GizmoTransform ancestor) => Parent != null && (Parent == ancestor || Parent.IsChildOf(ancestor));

    internal bool HasAncestorAmong(List<GizmoTransform> others) =>
        Parent != null && (others.Contains(Parent) || Parent.HasAncestorAmong(others));

    /// <summary>
    /// The new rotation multiplies from the left, so it is applied after the current one and turns
    /// about the world axes, not the transform's own.
    /// </summary>
    public void Rotate3D(Quaternion rotation) => Rotation3D = rotation * Rotation3D;
    /// <summary>
    /// Goes through SetDegrees, so the sum wraps: 350 plus 20 is stored as 10. Turning by 0 changes
    /// nothing and tells nobody.
    /// </summary>
    public void Rotate2D(float degrees) => Rotation2DDegrees += degrees;
    public void Rotate2D(Quaternion rotation) => Rotate2D(rotation.ConvertTo2DRotation());

    /// <summary>
    /// The third argument is the next axis in the cycle, which is perpendicular to the one being
    /// aligned; for index 2 it is (2 + 1) % 3 = 0, the X axis.
    /// </summary>
    public void AlignAxis3D(int axisIndex, AxisSign sign, Vector3 axis) =>
        Rotate3D(QuaternionEx.FromToRotation3D(GetAxis3D(axisIndex, sign), axis, GetAxis3D((axisIndex + 1) % 3, sign)));

    /// <summary>Tells the listeners even if the axis already points there.</summary>
    public void AlignAxis2D(int axisIndex, AxisSign sign, Vector2 axis) =>
        screen.ChangeDegrees(Rotation2DDegrees + QuaternionEx.FromToRotation2D(GetAxis2D(axisIndex, sign), axis).ConvertTo2DRotation());

    /// <summary>
    /// Builds a unit vector and rotates it. Index 1 with Negative starts as (0, -1, 0) and gives
    /// the opposite of Up3D.
    /// </summary>
    public Vector3 GetAxis3D(int axisIndex, AxisSign sign) => TransformVector3D(Vector3.Zero.WithElement(axisIndex, sign.Factor()));
    public Vector2 GetAxis2D(int axisIndex, AxisSign sign) => TransformVector2D(Vector2.Zero.WithElement(axisIndex, sign.Factor()));
    public Vector3 GetAxis3D(AxisDescriptor axis) => GetAxis3D(axis.Index, axis.Sign);
    public Vector2 GetAxis2D(AxisDescriptor axis) => GetAxis2D(axis.Index, axis.Sign);
    public Vector3[] GetAxes3D() => [Right3D, Up3D, Look3D];
    public Vector2[] GetAxes2D() => [Right2D, Up2D];

    public Plane GetPlane3D(PlaneDescriptor plane) => GetPlane3D(plane.Id, plane.Quadrant);

    /// <summary>
    /// The normal is the cross product of the two signed axes, so the quadrant decides which way it
    /// points: +X and +Y give +Z, but -X and +Y give -Z. The plane passes through Position3D.
    /// </summary>
    public Plane GetPlane3D(PlaneId planeId, PlaneQuadrantId quadrant)
    {
        var (first, second) = GetQuadrantAxes(planeId, quadrant);
        return PlaneEx.FromNormalAndPoint(Vector3.Cross(first, second), Position3D);
    }

    internal (Vector3 First, Vector3 Second) GetQuadrantAxes(PlaneId planeId, PlaneQuadrantId quadrant) => (
        GetAxis3D(PlaneIdHelper.PlaneIdToFirstAxisIndex(planeId), PlaneIdHelper.GetFirstAxisSign(planeId, quadrant)),
        GetAxis3D(PlaneIdHelper.PlaneIdToSecondAxisIndex(planeId), PlaneIdHelper.GetSecondAxisSign(planeId, quadrant)));

    public PlaneQuadrantId Get3DQuadrantFacingCamera(PlaneId planeId, Camera camera)
    {
        var first = FacingSign(PlaneIdHelper.PlaneIdToFirstAxisIndex(planeId));
        var second = FacingSign(PlaneIdHelper.PlaneIdToSecondAxisIndex(planeId));
        return PlaneIdHelper.GetQuadrantFromAxesSigns(planeId, first, second);

        // Only the positive direction is tested. If it does not face the camera, the negative one
        // is taken without a test of its own.
        AxisSign FacingSign(int axisIndex) =>
            camera.IsPointFacingCamera(Position3D, GetAxis3D(axisIndex, AxisSign.Positive)) ? AxisSign.Positive : AxisSign.Negative;
    }

    /// <summary>
    /// Vectors are only rotated and keep their length; points are also moved by the position, and
    /// normals are rescaled to length 1.
    /// </summary>
    public Vector3 TransformVector3D(Vector3 vector) => vector.Rotated(Rotation3D);
    public Vector3 TransformNormal3D(Vector3 normal) => TransformVector3D(normal).Normalized();
    public Vector3 InverseTransformNormal3D(Vector3 normal) => normal.Rotated(Rotation3D.Inverse()).Normalized();
    public Vector3 TransformPoint3D(Vector3 point) => world.ToWorld(point);
    public Vector3 InverseTransformPoint3D(Vector3 point) => world.ToLocal(point);

    public Vector2 TransformVector2D(Vector2 vector) => Vector2.Transform(vector, Rotation2D);
    public Vector2 TransformNormal2D(Vector2 normal) => TransformVector2D(normal).Normalized();
    public Vector2 InverseTransformNormal2D(Vector2 normal) => Vector2.Transform(normal, Rotation2D.Inverse()).Normalized();
    public Vector2 TransformPoint2D(Vector2 point) => screen.ToWorld(point.ToVector3()).AsVector2();
    public Vector2 InverseTransformPoint2D(Vector2 point) => screen.ToLocal(point.ToVector3()).AsVector2();

    /// <summary>One of the two frames. The screen frame lies at z = 0 and turns about Z.</summary>
    sealed class Pose(GizmoTransform owner, GizmoDimension dimension)
    {
        public Vector3 Position { get; private set; }
        public Vector3 LocalPosition { get; private set; }
        public Quaternion Rotation { get; private set; } = Quaternion.Identity;
        public Quaternion LocalRotation { get; private set; } = Quaternion.Identity;
        /// <summary>
        /// True while the owner's listeners are being told about this frame. The setters below
        /// check it before they write anything.
        /// </summary>
        public bool IsNotifying { get; private set; }

        // Only meaningful on the screen. Stored, so that an assigned angle reads back as it was given.
        public float Degrees { get; private set; }
        /// <summary>
        /// Overwritten with an angle computed from the quaternion when the world angle or the
        /// parent changes, so an assigned value such as 370 lasts only until then.
        /// </summary>
        public float LocalDegrees { get; private set; }

        Pose? Parent => owner.Parent is { } parent ? SameFrameOf(parent) : null;
        Quaternion ParentRotation => Parent?.Rotation ?? Quaternion.Identity;

        public Vector3 ToWorld(Vector3 point) => point.Rotated(Rotation) + Position;
        /// <summary>
        /// The inverse of ToWorld, so the position must come off before the rotation is undone.
        /// With this pose at (10, 0, 0) and turned 180 degrees about Z, (9, 0, 0) becomes (-1, 0,
        /// 0) and then (1, 0, 0).
        /// </summary>
        public Vector3 ToLocal(Vector3 point) => (point - Position).Rotated(Rotation.Inverse());

        public void SetPosition(Vector3 value)
        {
            if (IsNotifying || value.IsSame(Position)) return;
            Position = value;
            // Derived before publishing, so that listeners see local and world values that agree.
            DeriveLocalPosition();
            Publish();
        }

        public void SetLocalPosition(Vector3 value)
        {
            if (IsNotifying || value.IsSame(LocalPosition)) return;
            LocalPosition = value;
            DerivePosition();
            Publish();
        }

        /// <summary>
        /// Reached only through the world frame. It leaves Degrees alone, so the screen frame has
        /// to turn through the degree setters instead.
        /// </summary>
        public void SetRotation(Quaternion value)
        {
            // Normalised before the comparison, since IsSame measures the distance between
            // quaternions and a different length would look like a different rotation.
            value = QuaternionEx.Normalize(value);
            if (IsNotifying || IsSame(value, Rotation)) return;
            Rotation = value;
            DeriveLocalRotation();
            Publish();
        }

        public void SetLocalRotation(Quaternion value)
        {
            value = QuaternionEx.Normalize(value);
            if (IsNotifying || IsSame(value, LocalRotation)) return;
            LocalRotation = value;
            DeriveRotation();
            Publish();
        }

        public void SetDegrees(float value)
        {
            if (value != Degrees) ChangeDegrees(value);
        }

        /// <summary>
        /// Has no equality check, unlike SetDegrees, so it publishes even if the angle stays the
        /// same.
        /// </summary>
        public void ChangeDegrees(float value)
        {
            if (IsNotifying) return;
            // The remainder keeps its sign: 370 becomes 10 and -370 becomes -10.
            Degrees = value % 360;
            Rotation = Maths.AngleAxis(Degrees, Vector3.UnitZ);
            DeriveLocalRotation();
            Publish();
        }

        public void SetLocalDegrees(float value)
        {
            if (IsNotifying || value == LocalDegrees) return;
            // Stored without wrapping, unlike Degrees. The world angle then follows from the
            // quaternion in DeriveRotation.
            LocalDegrees = value;
            LocalRotation = Maths.AngleAxis(value, Vector3.UnitZ);
            DeriveRotation();
            Publish();
        }

        public void Reparent()
        {
            DeriveLocalPosition();
            DeriveLocalRotation();
            // The world values of this pose have not moved, yet its descendants are still
            // re-derived and their listeners get a TRSChange.
            MoveChildren();
        }

        public void Notify(ChangeData change)
        {
            // Notifications can nest, for example when a child's listener moves the parent, which
            // publishes the child again. Restoring the old value, not false, keeps the outer
            // call's block in place, and the finally block does so even if a listener throws.
            var wasNotifying = IsNotifying;
            IsNotifying = true;
            try { owner.Changed?.Invoke(owner, change); }
            finally { IsNotifying = wasNotifying; }
        }

        void Publish()
        {
            // Children go first, so the owner's listeners find the whole subtree already up to
            // date.
            MoveChildren();
            Notify(new(ChangeReason.TRSChange, dimension));
        }

        void MoveChildren()
        {
            // An index is used because a listener may reparent a child during the loop, and a
            // foreach over the list would then throw. Each child publishes before the next is
            // derived, so its listeners can still see later siblings at their old pose.
            for (var i = 0; i < owner.children.Count; i++)
            {
                var child = SameFrameOf(owner.children[i]);
                child.DerivePosition();
                child.DeriveRotation();
                child.Publish();
            }
        }

        /// <summary>
        /// Without a parent, local and world values are equal. With a parent at (10, 0, 0) turned
        /// 180 degrees about Z, local (1, 0, 0) lands at (9, 0, 0).
        /// </summary>
        void DerivePosition() => Position = Parent?.ToWorld(LocalPosition) ?? LocalPosition;
        void DeriveLocalPosition() => LocalPosition = Parent?.ToLocal(Position) ?? Position;

        void DeriveRotation()
        {
            // The parent's rotation stands on the left, so the local one is applied first.
            // Normalising keeps rounding errors from building up along the chain.
            Rotation = QuaternionEx.Normalize(ParentRotation * LocalRotation);
            if (dimension == GizmoDimension.Dim2D) Degrees = Rotation.ConvertTo2DRotation();
        }

        void DeriveLocalRotation()
        {
            // Solves parent * local = world for local, which is why the inverse stands on the
            // left.
            LocalRotation = QuaternionEx.Normalize(ParentRotation.Inverse() * Rotation);
            if (dimension == GizmoDimension.Dim2D) LocalDegrees = LocalRotation.ConvertTo2DRotation();
        }

        Pose SameFrameOf(GizmoTransform other) => dimension == GizmoDimension.Dim3D ? other.world : other.screen;

        // Within about 1e-5 degrees, whatever the signs.
        static bool IsSame(Quaternion a, Quaternion b) => Math.Min((a - b).LengthSquared(), (a + b).LengthSquared()) < 1e-14f;
    }
}
