using System.Numerics;

namespace Tovix.Platform;

/// <summary>A copy of how a figure stands, from which another thread can fold its clothes.</summary>
/// <remarks>All positions are relative to the figure, so that its folds do not depend on where it stands.</remarks>
sealed class DressedPose
{
    /// <param name="ToRest">The matrix that moves each particle from the figure's space to the rest pose.</param>
    /// <param name="Skinned">Where the bones put the cloth, with the normal of the skin there.</param>
    /// <param name="Under">What the cloth lies on: the skin below each particle, with its hollows spanned.</param>
    readonly record struct Layer(Garment Garment, Matrix4x4[] ToRest, ContactPoint[] Skinned, ContactPoint[] Under);

    const float ShallowCrease = 0.0003f;   // in metres, below the middle of a particle's neighbours
    const float DeepCrease = 0.0025f;
    const int CreaseBlurRounds = 2;        // Without them, shadows would be as ragged as the triangles.
    const float CreaseDarkness = 0.15f;

    const int NormalRounds = 1;            // Fewer would show the triangles.
    const int SoftNormalRounds = 2;        // for hems
    const int EvenNormalRounds = 5;        // for whole folds
    const int DrawnNormalRounds = 20;      // Two tones would make islands of folds.
    const float EdgeShade = 0.5f;          // More would paint dark stripes on who stands.
    const float FoldingSlack = 0.015f;     // in metres; collars have less

    const float InsideDepth = 2;           // How many times deeper folds push the inside of a hem, which would come out between them.

    const int SpanningRounds = 8;
    const int EveningRounds = 4;           // Straight ways across hollows end in bumps, which would dent the cloth above.
    const float DeepestSpan = 0.04f;       // in metres; a deeper hollow lies between limbs

    const float ShoulderRounding = 0.001f;   // in metres

    const int Moments = 20;  // of the way into the pose; limbs may pass the cloth between fewer

    const float SeatCosine = 0.85f;        // The backs of legs that lean while somebody stands face down less.

    readonly Lazy<Garment>[] clothes;
    readonly Mesh skin;
    readonly bool[] onlyPresses;   // by bone
    readonly float[] arms;         // by bone, like ContactPoint.Arm

    /// <param name="clothes">From the innermost to the outermost.</param>
    public DressedPose(List<SkinnedRenderer> clothes, SkinnedRenderer skin, Transform figure)
    {
        this.clothes = [.. clothes.Select(static renderer => renderer.Mesh!.Garment)];
        this.skin = skin.Mesh!;
        Bones = new(skin.Bones, figure);
        // Hands lie on clothes. A knee or an elbow, next to what clothes cover, can also be below them.
        bool IsDressed(Transform? bone) =>
            Array.IndexOf(skin.Bones, bone) is >= 0 and var i && clothes.Exists(renderer => renderer.Mesh!.Skin!.UsedBones.Contains(i));
        onlyPresses = Array.ConvertAll(skin.Bones, bone => !IsDressed(bone) && !IsDressed(bone.Parent));
        arms = FindArms(skin, figure);
    }

    public FoldedPose Bones { get; }

    /// <summary>Returns the folds of each piece of clothing, and at last the shadows of their hems on the skin.</summary>
    public Folds[] Fold()
    {
        var layers = new Layer[clothes.Length];
        Parallel.For(0, layers.Length, i => layers[i] = Dress(clothes[i].Value));
        var bareAtRest = BareAtRest();
        var skinMotions = Blend(skin, [.. Enumerable.Range(0, bareAtRest.Length)], Bones.BonesToFigure);
        var bare = Move(bareAtRest, skinMotions);
        // Only limbs that clothes cover in part can get below these on the way, such as thighs.
        int[] beyond = [.. Enumerable.Range(0, bare.Length)
            .Where(v => layers.Any(layer => layer.Garment.Bones.Contains(skin.Skin!.Bones[v * 4])))];
        ContactPoint[] uncovered = [.. bare.Select((point, v) => point with { OnlyPresses = onlyPresses[skin.Skin!.Bones[v * 4]] })];
        ContactPoint[][] touchedAtRest =
        [
            .. layers.Select(static layer => Move(layer.Under[..layer.Garment.Coarse.Count], layer.ToRest)),
            [.. beyond.Select(v => bareAtRest[v])],
        ];
        var way = new BodyContact[Moments][];
        Parallel.For(0, Moments, moment => way[moment] = OnTheWay(moment / (float)Moments, layers, beyond, touchedAtRest));
        ContactPoint[][] covered = [.. layers.Select(static layer => layer.Under)];
        var seat = FindSeat(layers.SelectMany(static layer => layer.Under));
        // What touches them needs no finer surface than the coarse grid.
        ContactPoint[][] Surfaces(Range range) =>
            [.. layers[range].Zip(covered[range], static (layer, points) => points[..layer.Garment.Coarse.Count])];
        var simulations = new ClothSimulation[layers.Length];
        Parallel.For(0, layers.Length, i =>
        {
            simulations[i] = new(layers[i].Garment, Bones.Down, seat);
            simulations[i].Follow([.. way.Select(moment => moment[i])], layers[i].Skinned);
        });
        var results = new Task<Folds>[layers.Length];
        for (var i = 0; i < layers.Length; i++)
        {
            var (garment, _, skinned, _) = layers[i];
            var range = RangeOf(skinned, garment);
            var settled = simulations[i].Settle(new(skinned,
                Clothes: new(range, Surfaces(..i)),
                Skin: new(range, [.. Surfaces(i..), uncovered])));
            var layer = layers[i];
            results[i] = Task.Run(() => ToRest(layer, settled));   // while the next layer settles
            covered[i] = SurfaceOf(garment, settled);   // The next layer lies on it.
        }
        Folds[] folds =
        [
            .. results.Select(static result => result.Result),
            new([], new Vector3[bare.Length], new Vector3[bare.Length], new float[bare.Length], [], []),
        ];
        for (var i = 0; i < layers.Length; i++) AddHemShadow(i);
        return folds;

        void AddHemShadow(int layer)
        {
            var garment = layers[layer].Garment;
            var shadow = new HemShadow(garment, covered[layer]);
            for (var k = 0; k < layer; k++)
            {
                var (below, places) = (layers[k].Garment, covered[k]);
                shadow.AddTo(folds[k].Creases, particle => places[below.Particles[particle]]);
            }
            ContactPoint PlaceOf(int vertex) => garment.Bones.Contains(skin.Skin!.Bones[vertex * 4]) ? bare[vertex] : default;
            shadow.AddTo(folds[^1].Creases, PlaceOf);
            shadow.Tilt(folds[^1].DrawnNormalChanges, PlaceOf, skinMotions);
        }
    }

    /// <summary>In the rest pose, the bones of arms are beside the shoulders, and so are their helpers.</summary>
    float[] FindArms(SkinnedRenderer skin, Transform figure)
    {
        var shoulder = Array.IndexOf(skin.Bones, figure.Object.Get<Humanoid>()?.Bone(HumanBone.RightUpperArm));
        if (shoulder < 0) return new float[skin.Bones.Length];
        float[] aside = [.. this.skin.Skin!.BindPoses.Select(static restToBone => Inverse(restToBone).Translation.X)];
        // Hands press from above alone, so that they push no cloth off the hips.
        return [.. aside.Select((x, bone) => onlyPresses[bone] || MathF.Abs(x) < aside[shoulder] - ShoulderRounding ? 0 : MathF.Sign(x))];
    }

    /// <summary>Returns what each layer can touch at a share of the way into the pose.</summary>
    /// <param name="touchedAtRest">What each layer's coarse grid covers, and then the skin beyond.</param>
    BodyContact[] OnTheWay(float share, Layer[] layers, int[] beyond, ContactPoint[][] touchedAtRest)
    {
        var bones = Bones.OnTheWay(skin.Skin!.BindPoses, share);
        var skinned = new ContactPoint[layers.Length][];
        var touched = new ContactPoint[layers.Length + 1][];
        foreach (var (i, layer) in layers.Index())
        {
            var motions = Blend(layer.Garment.Mesh, layer.Garment.Vertices[..layer.Garment.Coarse.Count], bones);
            skinned[i] = Skinned(layer.Garment, motions);
            touched[i] = Move(touchedAtRest[i], motions);
        }
        touched[^1] = Move(touchedAtRest[^1], Blend(skin, beyond, bones));
        return [.. layers.Select((layer, i) =>
        {
            var range = RangeOf(skinned[i], layer.Garment);
            return new BodyContact(skinned[i], new(range, touched[..i]), new(range, touched[i..]));
        })];
    }

    static Bounds RangeOf(ContactPoint[] skinned, Garment garment) =>
        Bounds.Of([.. skinned.Select(static point => point.Position)]).Grown(new(garment.Reach));

    /// <summary>Returns where the bones put the first particles of a garment.</summary>
    ContactPoint[] Skinned(Garment garment, Matrix4x4[] motions) => [.. motions.Select((motion, i) =>
        PointOf(garment, i, garment.Mesh.Positions[garment.Vertices[i]], garment.Normals[i]).Moved(motion))];

    static ContactPoint[] Move(ContactPoint[] points, Matrix4x4[] motions) => [.. points.Select((point, i) => point.Moved(motions[i]))];

    /// <summary>The skin in the rest pose, with the shapes of its joints.</summary>
    ContactPoint[] BareAtRest()
    {
        Vector3[] rest = [.. skin.Positions];
        foreach (var joint in skin.JointShapes)   // The other blend shapes only move the face.
        {
            var weight = FoldedPose.Round(joint.WeightAt(Bones.Rotations[joint.Bone]));
            for (var k = 0; k < joint.Shape.Vertices.Length; k++) rest[joint.Shape.Vertices[k]] += joint.Shape.Positions[k] * weight;
        }
        return [.. rest.Select((position, v) => new ContactPoint(position, skin.Normals[v]) { Arm = skin.Skin!.Blend(v, arms) })];
    }

    /// <summary>Returns a garment's particles, or the skin below them, as a surface.</summary>
    ContactPoint[] SurfaceOf(Garment garment, Vector3[] positions)
    {
        var normals = garment.NormalsAt(positions);
        return [.. positions.Select((position, i) => PointOf(garment, i, position, normals[i]))];
    }

    ContactPoint PointOf(Garment garment, int particle, Vector3 position, Vector3 normal) =>
        new(position, normal) { Arm = garment.Mesh.Skin!.Blend(garment.Vertices[particle], arms) };

    /// <summary>
    /// Returns how far down a figure sits or lies, which it does if its lowest dressed part faces down. Returns null for others.
    /// </summary>
    float? FindSeat(IEnumerable<ContactPoint> body)
    {
        var lowest = body.MaxBy(point => Vector3.Dot(point.Position, Bones.Down));
        return Vector3.Dot(lowest.Normal, Bones.Down) > SeatCosine ? Vector3.Dot(lowest.Position, Bones.Down) : null;
    }

    /// <summary>Returns the matrices that move some of a mesh's vertices from the rest pose to the figure's space.</summary>
    static Matrix4x4[] Blend(Mesh mesh, int[] vertices, Matrix4x4[] bonesToFigure)
    {
        var skin = mesh.Skin!;
        Matrix4x4[] restToFigure = [.. skin.BindPoses.Zip(bonesToFigure, static (restToBone, toFigure) => restToBone * toFigure)];
        var result = new Matrix4x4[vertices.Length];
        for (var i = 0; i < vertices.Length; i++)
            for (var k = vertices[i] * 4; k < vertices[i] * 4 + 4; k++)
                if (skin.Weights[k] > 0) result[i] += restToFigure[skin.Bones[k]] * skin.Weights[k];
        return result;
    }

    Layer Dress(Garment garment)
    {
        var blend = Blend(garment.Mesh, garment.Vertices, Bones.BonesToFigure);
        var skinned = Skinned(garment, blend);
        var under = SpanHollows(garment, [.. garment.Under.Select((p, i) => Vector3.Transform(p, blend[i]))], skinned);
        return new(garment, Array.ConvertAll(blend, Inverse), skinned, SurfaceOf(garment, under));
    }

    /// <summary>Fills hollows of the skin that cloth does not follow, as between buttocks, or a belly and a lap.</summary>
    static Vector3[] SpanHollows(Garment garment, Vector3[] skin, ContactPoint[] skinned)
    {
        var lifts = new Vector3[garment.Coarse.Count];
        for (var round = 0; round < SpanningRounds + EveningRounds; round++)
        {
            Vector3[] spanned = [.. lifts.Select((lift, i) => skin[i] + lift)];
            Vector3[] means = [.. spanned];
            garment.BlurWidely(means, 1);
            for (var i = 0; i < lifts.Length; i++)
            {
                var outward = skinned[i].Normal;
                var height = Vector3.Dot(means[i] - skin[i], outward);
                if (round < SpanningRounds)
                    foreach (var (left, right, share) in garment.Sides[i])
                        height = Math.Max(height, Vector3.Dot(Vector3.Lerp(spanned[left], spanned[right], share) - skin[i], outward));
                lifts[i] = outward * Math.Clamp(height, 0, DeepestSpan);
            }
        }
        return [.. garment.Fill(lifts).Zip(skin, static (lift, point) => point + lift)];
    }

    /// <summary>Returns the difference between the settled and the skinned cloth, as what to add before skinning.</summary>
    static Folds ToRest(in Layer layer, Vector3[] settled)
    {
        var garment = layer.Garment;
        var normals = garment.NormalsAt(settled);
        garment.Blur(normals, NormalRounds);
        Vector3[] soft = [.. normals];
        garment.BlurWidely(soft, SoftNormalRounds);
        Vector3[] even = [.. soft];
        garment.BlurWidely(even, EvenNormalRounds - SoftNormalRounds);
        Vector3[] drawn = [.. even];
        garment.BlurWidely(drawn, DrawnNormalRounds - EvenNormalRounds);
        // Between the legs, the normals of both sides cancel out. What is left points down, and would be an island of shade.
        for (var i = 0; i < drawn.Length; i++) drawn[i].Y += 1.8f * MathF.Max(0.85f - drawn[i].Length(), 0);
        var depths = Depths(garment, settled, normals);
        var lines = new FoldLines(garment, settled, even).Find(depths);
        var (creaseLines, tilts, dents) = new FoldLines(garment, settled, even)
            .FindCreases(depths, PulledCloth.FoldsAt(garment, layer.Skinned, settled, even));
        var offsets = new Vector3[garment.Particles.Length];
        var normalChanges = new Vector3[offsets.Length];
        var drawnNormalChanges = new Vector3[offsets.Length];
        for (var i = 0; i < offsets.Length; i++)
        {
            var particle = garment.Particles[i];
            ref readonly var toRest = ref layer.ToRest[particle];
            var inward = garment.Mesh.Positions[i] - garment.Mesh.Positions[garment.Vertices[particle]];   // for the inside of a hem
            offsets[i] = Vector3.TransformNormal(settled[particle] - layer.Skinned[particle].Position, toRest) + inward * InsideDepth;
            // Hems are sewn double. Their small triangles would show every unevenness.
            var folded = Vector3.Lerp(normals[particle], soft[particle], garment.HemShares[particle]);
            // Artists shade the edges of folds more strongly than they are deep.
            var edge = normals[particle] - even[particle];
            folded = Vector3.Lerp(folded + edge * (EdgeShade * FoldingShare(garment, particle)), drawn[particle], dents[particle]);
            var normal = Maths.Normal(Maths.Normal(folded) + tilts[particle]);
            normalChanges[i] = Vector3.TransformNormal(normal, toRest) - garment.Normals[particle];
            drawnNormalChanges[i] = Vector3.TransformNormal(Maths.Normal(drawn[particle]), toRest) - garment.Normals[particle];
        }
        return new(offsets, normalChanges, drawnNormalChanges,
            [.. garment.Particles.Select(particle => CreaseOf(depths[particle]) * (1 - dents[particle]))],
            [.. garment.Particles.Select(particle => lines[particle])], [.. garment.Particles.Select(particle => creaseLines[particle])]);
    }

    public static Matrix4x4 Inverse(Matrix4x4 matrix) => Matrix4x4.Invert(matrix, out var result) ? result : default;

    static float CreaseOf(float depth) => CreaseDarkness * Math.Clamp((depth - ShallowCrease) / (DeepCrease - ShallowCrease), 0, 1);

    /// <summary>Finds the valleys between folds: how far each particle lies below its neighbours.</summary>
    static float[] Depths(Garment garment, Vector3[] settled, Vector3[] normals)
    {
        Vector3[] means = [.. settled];
        garment.BlurWidely(means, 1);
        Vector3[] toMiddle = [.. means.Zip(settled, static (middle, position) => middle - position)];
        garment.BlurWidely(toMiddle, CreaseBlurRounds);
        return [.. toMiddle.Select((way, i) => Vector3.Dot(way, normals[i]) * FoldingShare(garment, i))];
    }

    /// <summary>Returns how far unevenness is a fold. At hems and collars, which are sewn double, it comes from the triangles.</summary>
    static float FoldingShare(Garment garment, int particle) =>
        garment.IsHem[particle] ? 0 : MathF.Min(garment.Slack[particle] / FoldingSlack, 1);
}
