using System.Numerics;
using Tovix.Platform;

namespace Tovix.Content;

/// <summary>Measures how clothes are cut and where they hold, so that the program can fold them.</summary>
sealed class Tailor
{
    // Clothes are cut for arms that hang down, a little away from the body. Cut for the T-pose, they would crumple at the shoulders.
    static readonly (string Joint, Vector3 Axis, float Degrees)[] turns =
    [
        ("RightArm", Vector3.UnitZ, -53), ("LeftArm", Vector3.UnitZ, 53),
    ];
    const float BandSlack = 0.8f;   // for each metre from a collar or a waistband
    const float ShoulderSlack = 0.003f;   // on top of shoulders and sleeves; below, it grows like BandSlack
    const float SleeveHold = 0.9f;   // the part of this growth that the ends of sleeves lack, so that raised arms pull the shirt up
    const float ShoulderBlades = 0.04f;   // what the chest is for the back; with less, it would tear beside shoulders that reach forward
    const float EaseFrom = 0.05f;   // how far below the chest the ease is complete, as a share of the height
    const float HemWidth = 0.25f;   // how far above a hem its ease has an effect, likewise
    const float SleeveEase = -0.004f;   // at the ends of sleeves, as a share of the height; with more, they would stand off the arms
    const float SleeveLength = 0.13f;
    const float SeamWidth = 0.04f;   // over which a sleeve passes into the trunk, in metres

    // Cloth is flat when it is cut, so it must not have the shape of the chest below it.
    const int SmoothingRounds = 40;
    const float Smoothing = 0.5f;
    const float Unshrinking = -0.51f;

    readonly FigureModel model;
    readonly Vector3[] pattern;

    public Tailor(FigureModel model)
    {
        this.model = model;
        var body = model.Body;
        var rig = model.Rig;
        var toCut = rig.Bones.Select(static _ => Matrix4x4.Identity).ToArray();
        foreach (var (bone, axis, degrees) in turns)
            toCut = [.. toCut.Zip(rig.Turn(rig[bone], Maths.AngleAxis(degrees, axis)), static (a, b) => a * b)];
        pattern = [.. body.Positions.Select((p, i) =>
            model.Weights[i].Aggregate(Vector3.Zero, (sum, weight) => sum + Vector3.Transform(p, toCut[weight.Bone]) * weight.Share))];
        Vector3[] worn = [.. pattern];
        var inside = InsideOfParts();
        for (var i = 0; i < SmoothingRounds; i++)
            foreach (var share in (float[])[Smoothing, Unshrinking]) pattern = body.Smooth(pattern, v => inside[v] ? share : 0);
        // Smoothing also evens out the distances between vertices, which would tighten the cloth where they are dense.
        pattern = [.. Surfaces.Normals(worn, body.Indices)
            .Select((normal, i) => worn[i] + normal * Vector3.Dot(pattern[i] - worn[i], normal))];
    }

    /// <summary>Returns whether each vertex has triangles of only one part.</summary>
    bool[] InsideOfParts()
    {
        var body = model.Body;
        var parts = new int?[body.Positions.Length];
        var inside = Array.ConvertAll(body.Positions, static _ => true);
        for (var i = 0; i < body.Indices.Length; i++)
        {
            var vertex = body.Indices[i];
            inside[vertex] &= (parts[vertex] ??= body.Part[i / 3]) == body.Part[i / 3];
        }
        return inside;
    }

    /// <param name="vertices">The body vertex of each vertex of the mesh, and the part to which it belongs.</param>
    public Cloth Measure(Cut cut, (int Vertex, int Part)[] vertices)
    {
        var body = model.Body;
        bool IsInside(int part) => model.Parts[part].EndsWith(" hem");
        var cloth = vertices.First(v => !IsInside(v.Part)).Part;
        var outward = Surfaces.Normals(pattern, [.. body.Indices.Where((_, i) => body.Part[i / 3] == cloth)]);
        var bands = vertices.Where(v => v.Part == cloth && body.IsHeld[v.Vertex]).Select(v => body.Positions[v.Vertex]).ToArray();
        var fromBand = vertices.Select(v => bands.Min(band => Vector3.Distance(band, body.Positions[v.Vertex]))).ToArray();
        // The inside of the cloth moves with what lies over the same place. Its end is fixed to the layer below.
        Vector3 Under((int Vertex, int Part) v) => (IsInside(v.Part) && body.IsHeld[v.Vertex] ? body.Positions : model.Under)[v.Vertex];
        var shoulder = model.Rig.Bones[model.Rig["RightArm"]].At;
        var height = body.Positions.Max(static p => p.Y);
        var crotch = body.Positions.Where((_, vertex) => body.MirrorIndex[vertex] == vertex).MinBy(static p => p.Y);
        var hem = vertices.Where(v => v.Part == cloth).Min(v => body.Positions[v.Vertex].Y);
        float BelowShoulder(int i) => MathF.Max(shoulder.Y - body.Positions[vertices[i].Vertex].Y, 0);
        float AlongSleeve(int i) => Ease.SmoothStep((MathF.Abs(body.Positions[vertices[i].Vertex].X) - shoulder.X) / SleeveLength);
        float EaseAt(int i)
        {
            var place = body.Positions[vertices[i].Vertex];
            var nearHem = 1 - Ease.SmoothStep((place.Y - hem) / height / HemWidth);
            var facing = outward[vertices[i].Vertex];
            var chest = float.Lerp(ShoulderBlades, model.Chest, MathF.Min(1 + facing.Z, 1));
            var eased = cut.Ease * float.Lerp(1, cut.HemEase, nearHem)
                * Ease.SmoothStep(MathF.Min(fromBand[i] / cut.EaseFrom, BelowShoulder(i) / height / (chest + EaseFrom)));
            var inward = MathF.Max(-facing.X * MathF.Sign(place.X), 0);
            return height * float.Lerp(eased * (1 - cut.Inside * inward), SleeveEase, AlongSleeve(i));
        }
        Vector3 CutAt(int i)
        {
            var vertex = vertices[i].Vertex;
            var place = pattern[vertex] + outward[vertex] * EaseAt(i);
            var behind = Ease.SmoothStep(0.5f - place.Z / shoulder.X);
            var x = Math.Clamp(place.X, -shoulder.X, shoulder.X);   // Sleeves keep their length.
            var shorter = cut.ShorterAside * outward[vertex].X * outward[vertex].X;
            var onTrunk = 1 - Ease.SmoothStep((MathF.Abs(body.Positions[vertex].X) - 0.9f * shoulder.X) / SeamWidth);
            return place + new Vector3(x * (cut.Back - 1) * behind, shorter * BelowShoulder(i) * onTrunk, 0);
        }
        float SlackAt(int i)
        {
            var place = body.Positions[vertices[i].Vertex];
            // Shorts also hold between the thighs, where loose cloth would tangle.
            var fromHold = model.Parts[cloth] == "bottom" ? MathF.Min(fromBand[i], Vector3.Distance(place, crotch)) : fromBand[i];
            var free = ShoulderSlack + BandSlack * BelowShoulder(i) * (1 - SleeveHold * AlongSleeve(i));
            // Cloth that cannot move at all would count as the inside of a hem.
            return MathF.Min(cut.Slack, MathF.Min(BandSlack * MathF.Max(fromHold - cut.Band, 0.02f * fromHold), free));
        }
        return new([.. vertices.Select(Under)],
            [.. vertices.Select((_, i) => CutAt(i))],
            [.. vertices.Select((v, i) => IsInside(v.Part) ? 0 : SlackAt(i))],
            cut.Stiffness);
    }
}
