/*
 * Turns a tree of nodes into a matching tree of scene objects. The public Build runs the recursive
 * one, which creates and places an object per node and gives it a mesh if the node has geometry.
 * Materials are made on first use from the props file and then shared by name within one builder.
 * The clip is made last, once the objects exist.
 */
using System.Numerics;
using Tovix.Platform;

namespace Tovix.Content;

/// <summary>Converts assembled nodes into scene objects with meshes, materials and a clip for any spinning nodes.</summary>
sealed class ModelBuilder(PropsFile file)
{
    readonly Dictionary<string, Material> materials = [];

    public SceneObject Build(Node root)
    {
        var item = Build(root, null);
        var clip = new Clip("turn") { Wrap = ClipWrap.Loop };
        // A spin counts only on a direct child of the root, and Bind addresses that object by its
        // bare name.
        foreach (var node in root.Children)
            if (node.Spin is { } spin) Bind(clip, node, spin);
        if (clip.Curves.Count > 0) item.Add<ClipPlayer>(player => player.Default = clip);
        return item;
    }

    SceneObject Build(Node node, Transform? parent)
    {
        var item = new SceneObject(node.Name, parent);
        SetLocalTransform(item.Transform, node.ToParent);
        if (node.Positions.Count > 0)
            item.Add<MeshRenderer>(renderer =>
            {
                renderer.Mesh = new Mesh(node.Name)
                {
                    Positions = [.. node.Positions],
                    Normals = [.. node.Normals],
                    Uv = [.. node.Uv],
                    Parts = [.. node.Triangles.Values.Select(corners => new MeshPart([.. corners]))],
                };
                // Keys and Values of an unchanged dictionary run in the same order, so material i
                // belongs to mesh part i.
                renderer.Materials = [.. node.Triangles.Keys.Select(GetMaterial)];
            });
        foreach (var child in node.Children) Build(child, item.Transform);
        return item;
    }

    static void SetLocalTransform(Transform transform, in Matrix4x4 toParent)
    {
        var x = toParent.X.AsVector3();
        var y = toParent.Y.AsVector3();
        var z = toParent.Z.AsVector3();
        // Each row is where one of the node's axes ends up: (0, 0, -2) gives scale 2 and direction
        // (0, 0, -1). Lengths carry no sign, so the matrix must not mirror, and no row may be zero
        // because the rows are divided by them.
        var scale = new Vector3(x.Length(), y.Length(), z.Length());
        var turn = Matrix4x4.Identity;
        turn.X = new(x / scale.X, 0);
        turn.Y = new(y / scale.Y, 0);
        turn.Z = new(z / scale.Z, 0);
        transform.LocalPosition = toParent.Translation;
        transform.LocalRotation = Quaternion.CreateFromRotationMatrix(turn);
        transform.LocalScale = scale;
    }

    Material GetMaterial(string name)
    {
        if (materials.TryGetValue(name, out var known)) return known;
        var paint = file.Materials[name];
        var material = new Material(paint.Glow == null ? "Lit" : "Tovix/Lantern", name);
        if (paint.Glow != null) material.Set("_GlowColor", Colors.Read(paint.Glow));
        material.Set("_BaseColor", Colors.Read(paint.Color));
        if (paint.Texture != null) material.Set("_BaseMap", Textures.Get(paint.Texture));
        if (paint.Texture == "wood") material.MainScale = new(3, 1);   // The grain of furniture is fine.
        material.Set("_Smoothness", paint.Smoothness);
        material.Set("_Metallic", paint.Metallic);
        return materials[name] = material;
    }

    /// <summary>
    /// An axis that doesn't turn gets no curve. Turn (0, 0, 360) in 4 seconds gives one z curve
    /// from 0 to 360, and the loop restarts without a jump because both ends look the same.
    /// </summary>
    static void Bind(Clip clip, Node node, Spin spin)
    {
        foreach (var (axis, degrees) in new[] { ("x", spin.Turn.X), ("y", spin.Turn.Y), ("z", spin.Turn.Z) })
            if (degrees != 0) clip.Bind(node.Name, $"localEulerAngles.{axis}", new([new(0, 0), new(spin.Seconds, degrees)]));
    }
}
