using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>
/// Merges primitive shapes into one mesh for a node's icon. Icons are unlit so that they remain visible in dark scenes; soft top lighting
/// is baked into their vertex colours instead.
/// </summary>
sealed class IconBuilder
{
    static readonly Vector3 toLight = Vector3.Normalize(new(0.4f, 1, 0.5f));

    readonly List<Vector3> positions = [];
    readonly List<Vector3> normals = [];
    readonly List<Vector4> colors = [];
    readonly List<int> indices = [];

    public IconBuilder Add(Mesh shape, Vector4 color, Vector3 position = default, Vector3 euler = default,
        Vector3? scale = null, bool isEmissive = false)
    {
        var baseVertex = positions.Count;
        var rotation = Maths.FromEuler(euler);
        var size = scale ?? Vector3.One;
        foreach (var p in shape.Positions) positions.Add(Vector3.Transform(p * size, rotation) + position);
        foreach (var n in shape.Normals)
        {
            var normal = Vector3.Transform(Maths.Normal(n / size), rotation);
            var light = isEmissive ? 1 : 0.82f + 0.18f * Vector3.Dot(normal, toLight);
            normals.Add(normal);
            colors.Add(new(color.AsVector3() * light, color.W));
        }
        foreach (var index in shape.Parts[0].Indices) indices.Add(baseVertex + index);
        return this;
    }

    public Mesh Build(string name) => new(name)
    {
        Positions = [.. positions],
        Normals = [.. normals],
        Colors = [.. colors],
        Parts = [new([.. indices])],
    };
}
