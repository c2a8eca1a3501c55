using System.Numerics;
using Tovix.Platform;

namespace Tovix3.Tools;

// Engine colours are RGBA from 0 to 1; message colours are integers from 0 to 255. Neither conversion clamps.
public static partial class ProtocalTools
{
    public static NodeTransform ArchiveLocalTransform(Transform transform) => Placement.Of(transform).ToRecord();

    /// <summary>Throws without changing the transform if position, rotation or scale is missing or out of range.</summary>
    public static void SetLocalTransform(NodeTransform node, Transform transform)
    {
        if (node is not { Position: { } position, Rotation: { } rotation, Scale: { } scale })
            throw new InvalidDataException("A transform needs position, rotation and scale");
        if (!MessageNumbers.AreInRange(node)) throw new InvalidDataException("A transform has an endless number");
        var turn = new Quaternion(rotation.X, rotation.Y, rotation.Z, rotation.W);
        new Placement(StructToVector3(position), turn, StructToVector3(scale)).ApplyTo(transform);
    }

    public static Frame ArchiveFrame(IEnumerable<NodeTransform> nodes) => new() { Nodes = { nodes } };

    public static PoseLibItem ArchivePoseLibItem(string name, Frame pose) => new() { Name = name, Pose = pose };

    /// <summary>Throws when two items share a name.</summary>
    public static PoseLib ArchivePoseLib(string name, IEnumerable<PoseLibItem> items)
    {
        var lib = new PoseLib { Name = name };
        foreach (var item in items) lib.List.Add(item.Name, item);
        return lib;
    }

    public static Vector3 StructToVector3(Position? position) =>
        position == null ? Vector3.Zero : new(position.X, position.Y, position.Z);

    public static Position Vector3ToStruct(Vector3 vector) => new() { X = vector.X, Y = vector.Y, Z = vector.Z };

    public static Vector4 Color256ToColor(Color256 color) =>
        new(color.R / 255f, color.G / 255f, color.B / 255f, color.A / 255f);

    public static float[] Color256ToFloat01(Color256 color) =>
        [color.R / 255f, color.G / 255f, color.B / 255f, color.A / 255f];

    /// <summary>Keeps the channels in the range 0 to 255.</summary>
    public static Vector4 Color256ToColor32(Color256 color) => new(color.R, color.G, color.B, color.A);

    public static Color256 Color32ToColor256(Vector4 color) => new()
    {
        R = (int)(color.X * 255),
        G = (int)(color.Y * 255),
        B = (int)(color.Z * 255),
        A = (int)(color.W * 255),
    };

    /// <summary>The bounds of a layer's mask, which lists x and y alternately. Throws if it has no points.</summary>
    public static Rect MaskToRect(TovixLayer2D layer)
    {
        var mask = layer.Mask;
        var min = new Vector2(mask[0], mask[1]);
        var max = min;
        for (var i = 0; i < mask.Count; i++)
        {
            var axis = i % 2;
            min[axis] = Math.Min(min[axis], mask[i]);
            max[axis] = Math.Max(max[axis], mask[i]);
        }
        return new(min, max - min);
    }

    /// <summary>Visits the layer and its descendants depth first, parents before children.</summary>
    public static void ForeachNodes(TovixLayer2D root, Action<TovixLayer2D> visit)
    {
        visit(root);
        foreach (var node in root.Nodes) ForeachNodes(node, visit);
    }
}
