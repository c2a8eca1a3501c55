using System.Numerics;
using Tovix.Platform;

namespace Tovix.Content;

/// <summary>Raises the muscles and tendons that stand out when a joint turns, such as the biceps of a bent arm.</summary>
sealed class FlexedMuscles(RecipeNode recipe, Anatomy anatomy, Rig rig, Body body, Sculptor sculptor, DistanceField sdf)
{
    /// <summary>Returns the joints with their muscles. Joints that are not yet among them are added.</summary>
    public BentJoint[] AddTo(BentJoint[] joints) =>
    [
        .. joints.Concat(recipe.List("flexes").SelectMany(Make)).GroupBy(static j => (j.Bone, j.Axis, j.Degrees), static (_, same) =>
            same.Aggregate(static (a, b) => a with
            {
                Offsets = Sum(a.Offsets, b.Offsets),
                NormalChanges = Sum(a.NormalChanges, b.NormalChanges),
            })),
    ];

    static Vector3[] Sum(Vector3[] a, Vector3[] b) => [.. a.Zip(b, static (x, y) => x + y)];

    IEnumerable<BentJoint> Make(RecipeNode flex)
    {
        var origin = anatomy.At(flex.Text("from"));
        var shape = sculptor.ReadShape(flex, origin, sdf, project: true);
        var height = flex.Number("h");
        var width = flex.Number("wide");
        Vector3[] offsets = [.. body.Modelled.Select((p, i) =>
        {
            var distance = MathF.Max(0, shape.Distance(p - origin)) / width;
            return distance < 1 ? body.Normals[i] * (height * Ease.SmoothStep(1 - distance)) : default;
        })];
        var before = Surfaces.Normals(body.Modelled, body.Indices);
        var after = Surfaces.Normals(Sum(body.Modelled, offsets), body.Indices);
        Vector3[] normalChanges = [.. after.Zip(before, static (a, b) => a - b)];
        Vector3[] Mirror(Vector3[] vectors) => [.. body.MirrorIndex.Select(twin => vectors[twin] * new Vector3(-1, 1, 1))];

        var joint = flex.Text("joint")!;
        var isCentral = anatomy.At(joint).X == 0;
        var axis = flex.Point("axis");
        foreach (var degrees in flex.Numbers("degrees") ?? [JointShape.StepDegrees])
        {
            yield return new(rig[isCentral ? joint : "Right" + joint], axis, degrees, [.. offsets], normalChanges);
            yield return new(rig[isCentral ? joint : "Left" + joint], axis * new Vector3(1, -1, -1), degrees,
                Mirror(offsets), Mirror(normalChanges));
        }
    }
}
