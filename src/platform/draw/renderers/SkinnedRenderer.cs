using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// Draws a skinned mesh. Skinning runs on the CPU, directly into world space, once after a bone or blend shape changes. Cameras,
/// shadows, bounds and <see cref="Bake"/> share the result.
/// </summary>
public sealed class SkinnedRenderer : Renderer
{
    Mesh? mesh;
    Skinner? skinner;
    Skinner? refined;   // see PosedRefined
    Transform[] bones = [];
    float[] weights = [];
    Folds? oldFolds;
    float[] keptShares = [];   // of the old folds, by bone; empty for all
    Folds? folds;
    long weightsVersion = Changes.Next();
    long skinVersion;   // cached until the global change counter advances
    long skinVersionCheckedAt;
    long brokenMeshVersion;
    // The versions for which the skinner's results are valid.
    long appliedShapesVersion;
    long appliedPoseVersion;
    long refinedPoseVersion;
    long movedVersion;   // the last one of these in which a vertex has moved
    (Mesh? Mesh, Bounds Bounds) skull;   // at rest
    (Skinner? Skinner, long Version) shown;   // with the version of all but the pose

    /// <summary>The mesh, which must have a <see cref="Skin"/>.</summary>
    [Template]
    public Mesh? Mesh
    {
        get => mesh;
        set
        {
            if (mesh == value) return;
            mesh = value;
            skinner = null;
            weights = new float[value?.Shapes.Count ?? 0];
            oldFolds = folds = null;
            Touch();
        }
    }

    /// <summary>The bone transforms, in the order of the skin's bind poses.</summary>
    [Template]
    public Transform[] Bones
    {
        get => bones;
        set
        {
            bones = value;
            Touch();
        }
    }

    [Template]
    float[] Weights
    {
        get => weights;
        set
        {
            weights = value;
            weightsVersion = Changes.Next();
        }
    }

    internal bool CanFold => mesh is { Cloth: not null, Skin: { } skin } && bones.Length >= skin.BindPoses.Length;

    /// <summary>How far the cloth has come on its way to its last folds, from 0 to 1.</summary>
    internal float FoldedShare
    {
        get;
        set => SetFolding(ref field, value);
    }

    /// <summary>See <see cref="FoldingClothes.ShadeFolds"/>.</summary>
    internal float FoldShading
    {
        get;
        set => SetFolding(ref field, value);
    } = 1;

    void SetFolding(ref float share, float value)
    {
        if (share == value) return;
        share = value;
        weightsVersion = Changes.Next();
    }

    /// <summary>
    /// Lets the cloth move from how it lies now to other folds, or to how it was modelled. <see cref="FoldedShare"/> then takes it there.
    /// </summary>
    internal void BeginFolding(Folds? to)
    {
        oldFolds = ShownFolds;
        folds = to;
        FoldedShare = 0;
        keptShares = [];
    }

    /// <summary>Lets the old folds fade where a bone has turned since.</summary>
    /// <param name="shares">How far they stay where each bone moves the mesh, from 0 to 1.</param>
    internal void KeepFolds(float[] shares)
    {
        if (keptShares.Length == 0) keptShares = [.. shares.Select(static _ => 1f)];
        var hasChanged = false;
        foreach (var bone in mesh!.Skin!.UsedBones) hasChanged |= keptShares[bone] != shares[bone];
        if (!hasChanged) return;
        shares.CopyTo(keptShares, 0);
        weightsVersion = Changes.Next();
    }

    Folds? ShownFolds =>
        Folds.Between(keptShares.Length == 0 ? oldFolds : oldFolds?.Kept(mesh!.Refined.Skin!, keptShares), folds, FoldedShare);

    /// <summary>Returns the weight of a blend shape, from 0 to 100.</summary>
    public float GetShape(int index) => weights[index];
    public float GetShape(string name) => ShapeIndex(name) is >= 0 and var i ? weights[i] : 0;

    public void SetShape(int index, float weight)
    {
        if (weights[index] == weight) return;
        weights[index] = weight;
        weightsVersion = Changes.Next();
    }

    /// <summary>Returns false if the mesh has no blend shape with that name.</summary>
    public bool SetShape(string name, float weight)
    {
        var index = ShapeIndex(name);
        if (index < 0) return false;
        SetShape(index, weight);
        return true;
    }

    /// <summary>Returns -1 if the mesh has no blend shape with that name.</summary>
    public int ShapeIndex(string name) => mesh?.Shapes.FindIndex(s => s.Name == name) ?? -1;

    public override Bounds WorldBounds => Posed?.Bounds ?? Bounds.Empty;

    internal override long Version => Math.Max(base.Version, SkinVersion);
    internal override long GeometryVersion
    {
        get
        {
            Prepare();
            return Math.Max(base.GeometryVersion, movedVersion);
        }
    }

    internal override Mesh? OccludingMesh => Posed == null ? null : mesh;

    /// <summary>The level of detail at which a camera drew the mesh last.</summary>
    internal int ShownLevel { get; private set; }

    internal VertexOcclusion? Occlusion => Posed == null ? null : skinner!.Occlusion;

    /// <summary>
    /// A ball around the head of a character with a face: its centre in world space, and the ways from there to the crown and to the front.
    /// Otherwise zero.
    /// </summary>
    internal (Vector3 Center, Vector3 Up, Vector3 Front) Skull
    {
        get
        {
            var head = FindSkull();
            if (head < 0) return default;
            var toWorld = mesh!.Skin!.BindPoses[head] * bones[head].LocalToWorld;
            var radius = skull.Bounds.Size.Y / 2;
            return (Vector3.Transform(skull.Bounds.Center, toWorld), Vector3.TransformNormal(radius * Vector3.UnitY, toWorld),
                Vector3.TransformNormal(radius * Vector3.UnitZ, toWorld));
        }
    }

    // Returns the bone of the head, or -1 if the mesh is no character with a face.
    int FindSkull()
    {
        if (mesh is not { Skin: { } skin, OutlineShape: not null }) return -1;
        var head = Array.FindIndex(bones, static bone => bone.Object.Name == "Head");
        if (head < 0 || head >= skin.BindPoses.Length) return -1;
        if (skull.Mesh == mesh) return head;
        var jaw = Array.FindIndex(bones, static bone => bone.Object.Name == "Jaw");
        skull = (mesh, mesh.SkinnedBounds(head).With(mesh.SkinnedBounds(jaw)));
        return head;
    }

    internal override Matrix4x4 VertexToWorld(int vertex) => skinner!.VertexToWorld(vertex);

    long SkinVersion
    {
        get
        {
            if (skinVersionCheckedAt == Changes.Latest) return skinVersion;
            skinVersion = Math.Max(weightsVersion, mesh?.Version ?? 0);
            foreach (var bone in bones) skinVersion = Math.Max(skinVersion, bone.Version);
            skinVersionCheckedAt = Changes.Latest;
            return skinVersion;
        }
    }

    // A new pose often moves only a part of the body.
    private protected override Bounds TakeChange()
    {
        var all = base.TakeChange();
        var moved = skinner?.TakeMoves(ShownLevels) ?? Bounds.Empty;
        var before = shown;
        shown = (skinner, Math.Max(base.Version, mesh?.Version ?? 0));
        return shown == before ? moved : all;
    }

    /// <summary>
    /// Returns a snapshot of the posed mesh in the object's local space. Clothes have no folds in it: these may be late, and what is
    /// measured must not depend on that. Nor has the ground pressed it flat.
    /// </summary>
    public Mesh Bake()
    {
        var baked = new Mesh(mesh?.Name ?? "");
        if (Posed is not { } posed) return baked;
        var worldToObject = Transform.WorldToLocal;
        var offsets = mesh?.Cloth == null ? null : ShownFolds?.Offsets;
        baked.Positions = [.. posed.Positions.Select((_, i) =>
            Vector3.Transform(skinner!.Place(i, offsets == null ? default : -offsets[i]), worldToObject))];
        baked.Normals = Array.ConvertAll(posed.Normals, n => Maths.Normal(Vector3.TransformNormal(n, worldToObject)));
        baked.Uv = posed.Uv;
        baked.Uv2 = posed.Uv2;
        baked.Colors = posed.Colors;
        baked.Parts = posed.Parts;
        return baked;
    }

    /// <summary>
    /// The bounds that select the level of detail. The meshes of one figure use the bounds of their shared skeleton, because gaps would
    /// open between them if they switched levels at different times.
    /// </summary>
    Bounds LodBounds(in Bounds meshBounds) =>
        skinner!.Skeleton.Size.Length() > meshBounds.Size.Length() / 2 ? skinner.Skeleton : meshBounds;

    internal override void Collect(in ViewPoint from, List<DrawItem> to)
    {
        if (Posed is not { } posed) return;
        LodGenerator.Request(mesh!);
        if (!CastShadows) skinner!.Occlusion.Clear();   // only that of casters is kept up to date
        var level = from.Level(LodBounds(posed.Bounds));
        if (!from.LowestLod) ShownLevel = level;
        Collect(from.ShowsFolds ? PosedRefined! : posed, Matrix4x4.Identity, level, skinner!.Mirrored, to);
    }

    /// <summary>The current skinned mesh in world space; null if the mesh has no skin or bones are missing.</summary>
    internal Mesh? Posed => Pose(wait: true);

    /// <summary>The same on the triangles on which clothes fold. Only still pictures need it.</summary>
    internal Mesh? PosedRefined
    {
        get
        {
            if (Posed is not { } posed || mesh!.Refined == mesh) return Posed;
            if (refined?.Posed.Coarse != posed)
            {
                refined = new(mesh.Refined, mesh.Refined.Skin!);
                refined.Posed.Coarse = posed;
                refinedPoseVersion = 0;
            }
            if (refinedPoseVersion == appliedPoseVersion) return refined.Posed;
            ApplyShapes(refined);
            refined.Begin(bones, hasNewShape: true);
            refined.End();
            refinedPoseVersion = appliedPoseVersion;
            return refined.Posed;
        }
    }

    internal override void Prepare() => Pose(wait: false);

    Mesh? Pose(bool wait)
    {
        if (mesh?.Skin is not { } skin || bones.Length < skin.BindPoses.Length || brokenMeshVersion == mesh.Version) return null;
        var version = SkinVersion;
        try
        {
            if (skinner == null || appliedPoseVersion != version) skinner = BeginPose(mesh, skin, version);
            if (wait && skinner.IsPosing) skinner.End();
            return skinner.Posed;
        }
        catch (Exception e)
        {
            // Every camera and light asks for the bounds, so an exception here would freeze the whole view.
            Log.Error($"{mesh} cannot be posed, so {Object} is not drawn", e);
            brokenMeshVersion = mesh.Version;
            skinner = null;
            return null;
        }
    }

    Skinner BeginPose(Mesh mesh, Skin skin, long version)
    {
        if (skinner is { IsPosing: true }) skinner.End();   // it has moved again since
        var shapesVersion = Math.Max(weightsVersion, mesh.Version);
        var current = skinner == null || appliedShapesVersion < mesh.Version ? new(mesh, skin) : skinner;
        var hasNewShape = current.FollowBones(bones) || appliedShapesVersion != shapesVersion;
        if (hasNewShape) ApplyShapes(current);
        if (current.Begin(bones, hasNewShape)) movedVersion = version;
        appliedShapesVersion = shapesVersion;
        appliedPoseVersion = version;
        return current;
    }

    void ApplyShapes(Skinner to)
    {
        to.ApplyBlendShapes(weights);
        if (FoldShading < 1 && FindSkull() >= 0)
            to.AddToNormals(mesh!.SmoothNormalChanges ??= SmoothNormals.ChangesOf(mesh, skull.Bounds.Min.Y), 1 - FoldShading);
        // Narrow folds would make fewer triangles look crumpled.
        var shading = to == refined || mesh!.Refined == mesh ? FoldShading : 0;
        if (oldFolds != null && FoldedShare < 1) to.AddFolds(oldFolds, 1 - FoldedShare, shading, keptShares);
        if (folds != null && FoldedShare > 0) to.AddFolds(folds, FoldedShare, shading, keptShares: []);
    }
}
