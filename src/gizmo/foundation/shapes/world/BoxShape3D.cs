/*
 * Models a box in world space as a center, a size and a rotation, and lets callers draw it, cast
 * rays at it and test points against it. The dimensions, half size, corners and face centers are
 * worked out from those three on each read, and the ones that can be set write back to Center or
 * Size. Queries hand the current state and Epsilon to BoxMath, and the wire frame is drawn from
 * GetOBB, so a change takes effect in the next call without an update step.
 */
namespace Zarn;

public sealed class BoxShape3D : PlacedShape3D
{
    public enum WireRenderMode { Wire, WireCorners }

    public sealed class WireRenderDescriptor
    {
        public WireRenderMode WireMode { get; set; }
        /// <summary>
        /// Used only in WireCorners mode. Values outside 0 to 1 are pulled in, so 1.5 is stored as
        /// 1.
        /// </summary>
        public float CornerLinePercentage { get; set => field = Math.Clamp(value, 0, 1); } = 0.2f;
    }

    public static Vector3 ModelCenter => Vector3.Zero;

    public Vector3 Center { get; set; }
    /// <summary>
    /// Replaces only the setter; reads still come from the base property.
    /// </summary>
    public override Quaternion Rotation { set => base.Rotation = QuaternionEx.Normalize(value); }
    /// <summary>
    /// Drops the sign of each component. Width, Height, Depth and the corner setters all write
    /// through here, so a Width of -3 is stored as 3.
    /// </summary>
    public Vector3 Size { get; set => field = Vector3.Abs(value); } = Vector3.One;
    public float Width { get => Size.X; set => Size = Size with { X = value }; }
    public float Height { get => Size.Y; set => Size = Size with { Y = value }; }
    public float Depth { get => Size.Z; set => Size = Size with { Z = value }; }
    public Vector3 Extents => Size / 2;
    public WireRenderDescriptor WireRenderDesc { get; } = new();
    public BoxEpsilon Epsilon { get; set; }
    public Vector3 SizeEps { get => Epsilon.SizeEps; set => Epsilon = Epsilon with { SizeEps = value }; }
    public float WidthEps { get => Epsilon.WidthEps; set => Epsilon = Epsilon with { WidthEps = value }; }
    public float HeightEps { get => Epsilon.HeightEps; set => Epsilon = Epsilon with { HeightEps = value }; }
    public float DepthEps { get => Epsilon.DepthEps; set => Epsilon = Epsilon with { DepthEps = value }; }

    /// <summary>A corner of the box without its rotation, as is <see cref="Max"/>.</summary>
    public Vector3 Min { get => Center - Extents; set => SetCorners(value, Max); }
    public Vector3 Max { get => Center + Extents; set => SetCorners(Min, value); }

    public void AlignWidth(Vector3 axis) => Align(Right, axis, Up);
    public void AlignHeight(Vector3 axis) => Align(Up, axis, Right);
    public void AlignDepth(Vector3 axis) => Align(Look, axis, Right);
    public Vector3 GetFaceCenter(BoxFace face) => BoxMath.CalcBoxFaceCenter(Center, Size, Rotation, face);

    /// <summary>Moves the whole box.</summary>
    public void SetFaceCenter(BoxFace face, Vector3 newCenter) => Center += newCenter - GetFaceCenter(face);

    /// <summary>The projection of the box's diagonal. It equals the box's extent only along the box's own axes.</summary>
    public float GetSizeAlongDirection(Vector3 direction) => direction.AbsDot(Vector3.Transform(Size, Rotation));

    public void FromOBB(OBB obb)
    {
        Center = obb.Center;
        Size = obb.Size;
        Rotation = obb.Rotation;
    }

    public OBB GetOBB() => new(Center, Size, Rotation);

    /// <summary>Ignores the rotation; <see cref="GetOBB"/> has it.</summary>
    public override AABB GetAABB() => new(Center, Size);

    public bool ContainsPoint(Vector3 point) => BoxMath.ContainsPoint(point, Center, Size, Rotation, Epsilon);
    public override bool Raycast(Ray ray, out float t) => BoxMath.Raycast(ray, out t, Center, Size, Rotation, Epsilon);
    public override void RenderSolid() => Draw(MeshPool.Get.UnitBox, Center, Size);

    public override void RenderWire()
    {
        if (WireRenderDesc.WireMode == WireRenderMode.Wire) GraphicsEx.DrawWireBox(GetOBB());
        else GraphicsEx.DrawWireCornerBox(GetOBB(), WireRenderDesc.CornerLinePercentage);
    }

    /// <summary>
    /// If an axis runs from -1 to 1, setting Min to -3 gives center -1 and size 4, and Max stays at
    /// 1. Corners that cross swap roles, because Size drops the sign: setting Min to 3 gives center
    /// 2 and size 2, so Min then reads 1 and Max 3.
    /// </summary>
    void SetCorners(Vector3 min, Vector3 max)
    {
        Center = (min + max) / 2;
        Size = max - min;
    }
}
