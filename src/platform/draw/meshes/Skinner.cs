using System.Numerics;
using System.Runtime.Intrinsics;

namespace Tovix.Platform;

/// <summary>Skins one mesh on the CPU, which under a software renderer is ten times faster than a compute shader.</summary>
sealed unsafe class Skinner
{
    const int ChunkSize = 2048;   // vertices per parallel work item
    const float SoftMetres = 0.04f;   // What has sunk into the ground further than that is there on purpose, with all of its body.
    const float PressedMetres = 0.006f;   // where it ends up; a sharp edge at the ground would be jagged

    readonly Mesh mesh;
    readonly Skin skin;
    readonly Matrix4x4[] restToWorld;
    readonly bool[] isUsed;     // for each bone, whether a vertex follows it
    readonly Bounds[] bounds;   // of each chunk
    readonly Bounds[] left;     // the old places of those vertices of each chunk that have moved
    readonly VertexMarks moved;
    readonly BackgroundLoop loop;
    readonly float[] jointWeights;
    readonly float[] hangingWeights;
    Vector3[] restPositions;
    Vector3[] restNormals;
    float softMetres;   // how deep the ground flattens this pose
    (Vector3[] Positions, Vector3[] Normals) shaped;   // reused for all blend shapes, because a bending joint changes them in every frame

    public Skinner(Mesh mesh, Skin skin)
    {
        this.mesh = mesh;
        this.skin = skin;
        restToWorld = new Matrix4x4[skin.BindPoses.Length];
        isUsed = new bool[restToWorld.Length];
        for (var i = 0; i < skin.Bones.Length; i++)
            if (skin.Weights[i] != 0) isUsed[skin.Bones[i]] = true;
        bounds = new Bounds[(mesh.Positions.Length + ChunkSize - 1) / ChunkSize];
        left = new Bounds[bounds.Length];
        Array.Fill(left, Bounds.Empty);
        moved = new(mesh.Positions.Length);
        loop = new(SkinChunk);
        jointWeights = new float[mesh.JointShapes.Length];
        hangingWeights = new float[mesh.HangingShapes.Length];
        restPositions = mesh.Positions;
        restNormals = mesh.Normals;
        Posed = mesh.ShareAttributes();
    }

    /// <summary>
    /// The skinned mesh in world space. Its normals are not normalized; the shaders do that. What has sunk into the ground a little is
    /// pressed flat: a painted ground would not hide it.
    /// </summary>
    public Mesh Posed { get; }

    /// <summary>Whether <see cref="End"/> has to be called before the results can be read.</summary>
    public bool IsPosing { get; private set; }

    /// <summary>The bounding box of the bone positions.</summary>
    public Bounds Skeleton { get; private set; }

    /// <summary>Whether the bones mirror the mesh, which reverses its winding order.</summary>
    public bool Mirrored { get; private set; }

    public VertexOcclusion Occlusion => field ??= new(mesh, Posed);

    /// <summary>Returns the bounds in which triangles have moved since the last call, from their old to their new places.</summary>
    public Bounds TakeMoves(int levels)
    {
        var all = moved.Take(Posed, levels);
        foreach (var part in left) all = all.With(part);
        Array.Fill(left, Bounds.Empty);
        return all;
    }

    /// <summary>Where a vertex of the rest pose is in the current pose, even if that is in the ground.</summary>
    /// <param name="offset">Moves it in the rest pose.</param>
    public Vector3 Place(int vertex, Vector3 offset = default) => Vector3.Transform(restPositions[vertex] + offset, VertexToWorld(vertex));

    /// <summary>The blended matrix of one vertex in the current pose.</summary>
    public Matrix4x4 VertexToWorld(int vertex)
    {
        Matrix4x4 sum = default;
        for (var k = vertex * 4; k < vertex * 4 + 4; k++) sum += restToWorld[skin.Bones[k]] * skin.Weights[k];
        return sum;
    }

    /// <summary>Returns whether a joint has bent, or a bone was tilted, so that its blend shapes change.</summary>
    public bool FollowBones(Transform[] bones)
    {
        var hasChanged = false;
        for (var i = 0; i < jointWeights.Length; i++)
        {
            var joint = mesh.JointShapes[i];
            hasChanged |= Change(ref jointWeights[i], joint.WeightAt(bones[joint.Bone].LocalRotation));
        }
        for (var i = 0; i < hangingWeights.Length; i++)
        {
            var hanging = mesh.HangingShapes[i];
            hasChanged |= Change(ref hangingWeights[i], hanging.WeightAt(bones[hanging.Bone].Rotation));
        }
        return hasChanged;
    }

    static bool Change(ref float weight, float to)
    {
        var hasChanged = weight != to;
        weight = to;
        return hasChanged;
    }

    /// <summary>Sets the blend shape weights (0 to 100) for all following poses.</summary>
    public void ApplyBlendShapes(float[] weights)
    {
        restPositions = mesh.Positions;
        restNormals = mesh.Normals;
        Array.Clear(Posed.Creases);
        if (Posed.FoldLines.Length > 0)
        {
            Array.Clear(Posed.FoldLines);
            Posed.Buffers.Invalidate(MeshBuffers.FoldLine);
        }
        if (mesh.OutlineShape != null) AddLines(mesh.OutlineShape, 1);
        for (var i = 0; i < weights.Length; i++)
        {
            var factor = weights[i] / 100;
            foreach (var correction in mesh.Corrections)
                if (correction.Replaced == i) factor *= 1 - correction.WeightAt(weights);
            AddBlendShape(mesh.Shapes[i], factor);
        }
        foreach (var correction in mesh.Corrections) AddBlendShape(correction.Shape, correction.WeightAt(weights));
        for (var i = 0; i < jointWeights.Length; i++) AddBlendShape(mesh.JointShapes[i].Shape, jointWeights[i]);
        for (var i = 0; i < hangingWeights.Length; i++) AddBlendShape(mesh.HangingShapes[i].Shape, hangingWeights[i]);
    }

    /// <summary>Call this after <see cref="ApplyBlendShapes"/>.</summary>
    /// <param name="shading">How far the light shows the folds.</param>
    /// <param name="keptShares">See <see cref="SkinnedRenderer.KeepFolds"/>. Empty for all.</param>
    public void AddFolds(Folds folds, float factor, float shading, float[] keptShares)
    {
        if (Posed.Creases.Length == 0) Posed.Creases = new float[restPositions.Length];
        CopyRestPose();
        if (folds.Offsets.Length > 0) MakeFoldLines();
        for (var i = 0; i < restPositions.Length; i++)
        {
            var share = keptShares.Length == 0 ? factor : factor * skin.Blend(i, keptShares);
            Posed.Creases[i] += folds.Creases[i] * share;
            restNormals[i] += Vector3.Lerp(folds.DrawnNormalChanges[i], folds.NormalChanges[i], shading) * share;
            if (folds.Offsets.Length == 0) continue;
            var line = shading > 0.5f ? folds.CreaseLines[i] : folds.Lines[i];
            Posed.FoldLines[i] += line with { Y = line.Y * share };
            restPositions[i] += folds.Offsets[i] * share;
        }
    }

    /// <summary>Call this after <see cref="ApplyBlendShapes"/>.</summary>
    public void AddToNormals(Vector3[] changes, float factor)
    {
        CopyRestPose();
        for (var i = 0; i < changes.Length; i++) restNormals[i] += changes[i] * factor;
    }

    void CopyRestPose()
    {
        if (restPositions != mesh.Positions) return;
        shaped.Positions ??= new Vector3[mesh.Positions.Length];
        shaped.Normals ??= new Vector3[mesh.Normals.Length];
        mesh.Positions.CopyTo(shaped.Positions, 0);
        mesh.Normals.CopyTo(shaped.Normals, 0);
        (restPositions, restNormals) = shaped;
    }

    void MakeFoldLines()
    {
        if (Posed.FoldLines.Length == 0) Posed.FoldLines = new Vector2[restPositions.Length];
        Posed.Buffers.Invalidate(MeshBuffers.FoldLine);
    }

    void AddLines(BlendShape shape, float factor)
    {
        if (shape.Lines == null) return;
        MakeFoldLines();
        for (var k = 0; k < shape.Lines.Length; k++)
        {
            // A sum of two places would lie on neither line.
            ref var line = ref Posed.FoldLines[shape.Vertices[k]];
            var thickness = shape.Lines[k].Y * factor;
            if (MathF.Abs(thickness) > MathF.Abs(line.Y)) line = shape.Lines[k] with { Y = thickness };
        }
    }

    void AddBlendShape(BlendShape shape, float factor)
    {
        if (factor == 0) return;
        CopyRestPose();
        AddLines(shape, factor);
        for (var k = 0; k < shape.Vertices.Length; k++) restPositions[shape.Vertices[k]] += shape.Positions[k] * factor;
        for (var k = 0; k < shape.Normals?.Length; k++) restNormals[shape.Vertices[k]] += shape.Normals[k] * factor;
    }

    /// <summary>Starts to pose the mesh on other threads. Returns false if it already has that pose.</summary>
    public bool Begin(Transform[] bones, bool hasNewShape)
    {
        Skeleton = Bounds.Empty;
        var hasMoved = hasNewShape;
        for (var i = 0; i < restToWorld.Length; i++)
        {
            var boneToWorld = bones[i].LocalToWorld;
            var toWorld = skin.BindPoses[i] * boneToWorld;
            // A dragged hand moves neither the hair nor the trousers.
            hasMoved |= isUsed[i] && toWorld != restToWorld[i];
            restToWorld[i] = toWorld;
            Skeleton = Skeleton.With(boneToWorld.Translation);
        }
        var soft = Skeleton.Min.Y > -SoftMetres ? SoftMetres : 0;
        hasMoved |= soft != softMetres;
        softMetres = soft;
        if (!hasMoved) return false;
        var count = restPositions.Length;
        if (Posed.Positions.Length != count)
        {
            Posed.Positions = new Vector3[count];
            Posed.Normals = new Vector3[count];
        }
        Mirrored = restToWorld.Length > 0 && restToWorld[0].GetDeterminant() < 0;
        IsPosing = true;
        loop.Start(bounds.Length);
        return true;
    }

    /// <summary>Waits for the result.</summary>
    public void End()
    {
        IsPosing = false;
        loop.Join();
        Posed.MarkGeometryChanged();
        var all = Bounds.Empty;
        foreach (var part in bounds) all = all.With(part);
        Posed.Bounds = all;
    }

    void SkinChunk(int chunk)
    {
        var first = chunk * ChunkSize;
        var end = Math.Min(restPositions.Length, (chunk + 1) * ChunkSize);
        var (min, max) = (new Vector4(float.PositiveInfinity), new Vector4(float.NegativeInfinity));
        var (leftMin, leftMax) = (min, max);
        var hasNormals = restNormals.Length == restPositions.Length;
        fixed (Matrix4x4* matrices = restToWorld)
        fixed (ushort* bone = skin.Bones)
        fixed (float* weight = skin.Weights)
        fixed (Vector3* from = restPositions, fromNormal = restNormals, to = Posed.Positions, toNormal = Posed.Normals)
            for (var v = first; v < end; v++)
            {
                // Each matrix is blended as two vectors of two rows each.
                Vector256<float> upper = default, lower = default;
                for (var k = v * 4; k < v * 4 + 4; k++)
                {
                    var factor = Vector256.Create(weight[k]);
                    var m = (float*)(matrices + bone[k]);
                    upper = Vector256.MultiplyAddEstimate(Vector256.Load(m), factor, upper);
                    lower = Vector256.MultiplyAddEstimate(Vector256.Load(m + 8), factor, lower);
                }
                var x = upper.GetLower().AsVector4();
                var y = upper.GetUpper().AsVector4();
                var z = lower.GetLower().AsVector4();
                var w = lower.GetUpper().AsVector4();
                var position = x * from[v].X + y * from[v].Y + z * from[v].Z + w;
                if (position.Y < 0 && position.Y > -softMetres) position.Y *= PressedMetres / (PressedMetres - position.Y);
                min = Vector4.Min(min, position);
                max = Vector4.Max(max, position);
                var before = to[v].AsVector4();
                to[v] = position.AsVector3();
                if (before != to[v].AsVector4())
                {
                    leftMin = Vector4.Min(leftMin, before);
                    leftMax = Vector4.Max(leftMax, before);
                    moved.Add(v);
                }
                if (hasNormals) toNormal[v] = (x * fromNormal[v].X + y * fromNormal[v].Y + z * fromNormal[v].Z).AsVector3();
            }
        bounds[chunk] = new(min.AsVector3(), max.AsVector3());
        left[chunk] = left[chunk].With(new Bounds(leftMin.AsVector3(), leftMax.AsVector3()));
    }
}
