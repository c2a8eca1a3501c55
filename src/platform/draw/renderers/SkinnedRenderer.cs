using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// Shows a mesh that hangs on bones. It is skinned on the processor, straight into the world,
/// once after a bone or a shape weight has changed: cameras, shadows, bounds and <see cref="Bake"/> share the result.
/// </summary>
public sealed class SkinnedRenderer : Renderer
{
    Mesh? mesh;
    Skinner? skinner;
    Transform[] bones = [];
    float[] weights = [];
    long weightsVersion = Changes.Next();
    long skinVersion, skinVersionAsOf;   // asked often, so worked out once per change of anything
    long shapedAt, posedAt;   // the versions that the skinner's results stand for

    /// <summary>With its <see cref="Skin"/>.</summary>
    [Template]
    public Mesh? Mesh
    {
        get => mesh;
        set
        {
            if (mesh == value) return;
            (mesh, skinner) = (value, null);
            weights = new float[value?.Shapes.Count ?? 0];
            Touch();
        }
    }

    /// <summary>In the order of the mesh's skin.</summary>
    [Template]
    public Transform[] Bones
    {
        get => bones;
        set { bones = value; Touch(); }
    }

    [Template]
    float[] Weights
    {
        get => weights;
        set { weights = value; weightsVersion = Changes.Next(); }
    }

    /// <summary>0 to 100.</summary>
    public float GetShape(int index) => weights[index];
    public float GetShape(string name) => ShapeIndex(name) is >= 0 and var i ? weights[i] : 0;

    public void SetShape(int index, float weight)
    {
        if (weights[index] == weight) return;
        weights[index] = weight;
        weightsVersion = Changes.Next();
    }

    /// <summary>False when the mesh has no shape of that name.</summary>
    public bool SetShape(string name, float weight)
    {
        var index = ShapeIndex(name);
        if (index < 0) return false;
        SetShape(index, weight);
        return true;
    }

    /// <summary>-1 when the mesh has no shape of that name.</summary>
    public int ShapeIndex(string name) => mesh?.Shapes.FindIndex(s => s.Name == name) ?? -1;

    public override Bounds WorldBounds => Posed?.Bounds ?? Bounds.Empty;

    internal override long Version => Math.Max(base.Version, SkinVersion);
    internal override long PlaceVersion => Math.Max(base.PlaceVersion, SkinVersion);

    long SkinVersion
    {
        get
        {
            if (skinVersionAsOf == Changes.Latest) return skinVersion;
            skinVersion = Math.Max(weightsVersion, mesh?.Version ?? 0);
            foreach (var bone in bones) skinVersion = Math.Max(skinVersion, bone.Version);
            skinVersionAsOf = Changes.Latest;
            return skinVersion;
        }
    }

    /// <summary>The mesh as it stands now, in the object's own space.</summary>
    public Mesh Bake()
    {
        var baked = new Mesh(mesh?.Name ?? "");
        if (Posed is not { } now) return baked;
        var worldToObject = Transform.WorldToLocal;
        baked.Positions = Array.ConvertAll(now.Positions, p => Vector3.Transform(p, worldToObject));
        baked.Normals = Array.ConvertAll(now.Normals, n => Maths.Normal(Vector3.TransformNormal(n, worldToObject)));
        (baked.Uv, baked.Uv2, baked.Colors, baked.Parts) = (now.Uv, now.Uv2, now.Colors, now.Parts);
        return baked;
    }

    /// <summary>
    /// What tells how light the mesh may be. Parts of one figure share their bones, and go by these:
    /// they must change to a lighter level together, or gaps open between them.
    /// </summary>
    Bounds Figure(in Bounds own) => skinner!.Skeleton.Size.Length() > own.Size.Length() / 2 ? skinner.Skeleton : own;

    internal override void Collect(in ViewPoint from, List<DrawItem> to)
    {
        if (Posed is not { } now) return;
        LevelMaker.Order(mesh!);
        Collect(now, Matrix4x4.Identity, from.Level(Figure(now.Bounds)), skinner!.Mirrored, to);
    }

    /// <summary>In the world, up to date; null while the mesh has no skin or bones are missing.</summary>
    internal Mesh? Posed
    {
        get
        {
            if (mesh?.Skin is not { } skin || bones.Length < skin.BindPoses.Length) return null;
            var version = SkinVersion;
            if (skinner != null && posedAt == version) return skinner.Posed;
            var shapesAt = Math.Max(weightsVersion, mesh.Version);
            if (skinner == null || shapedAt < mesh.Version) skinner = new(mesh, skin);
            if (shapedAt != shapesAt) skinner.Shape(weights);
            skinner.Pose(bones);
            (shapedAt, posedAt) = (shapesAt, version);
            return skinner.Posed;
        }
    }
}
