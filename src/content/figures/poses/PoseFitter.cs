using System.Numerics;
using System.Text.Encodings.Web;
using System.Text.Json;
using System.Text.Json.Nodes;
using Tovix.Platform;

namespace Tovix.Content;

/// <summary>
/// Fits the poses in poses.json to bodies that have been reshaped. It moves the arms until hands that touched something rest on its surface
/// again, and puts figures that sit back on the ground. Poses in which nothing sinks in remain as they are. Poses for two are then fitted
/// to all other figures anew.
/// </summary>
sealed class PoseFitter
{
    const float MaxDepth = 0.005f;
    const float MaxGap = 0.003f;
    const float Stiffness = 2000;   // The cost of moving a muscle by 1, in square millimetres.

    static readonly JsonSerializerOptions readable = new() { Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping };

    static readonly int[] leftArm = [.. new[]
    {
        "Left Shoulder Down-Up", "Left Shoulder Front-Back", "Left Arm Down-Up", "Left Arm Front-Back", "Left Arm Twist In-Out",
        "Left Forearm Stretch", "Left Forearm Twist In-Out",
    }.Select(Muscle.Number)];
    static readonly int toRight = Muscle.Number("Right Shoulder Down-Up") - Muscle.Number("Left Shoulder Down-Up");

    /// <param name="entry">The object of the file that holds the pose.</param>
    sealed class Actor(string id, HumanPose pose, JsonObject entry, RoleDesign? role = null) : PosedActor(id, pose, role)
    {
        public JsonObject Entry => entry;
    }

    /// <param name="path">The poses.json of the source tree.</param>
    /// <param name="names">The poses to fit. Without any, all are fitted.</param>
    public static void Run(string path, string[] names)
    {
        bool IsChosen(string pose) => names.Length == 0 || names.Contains(pose);
        var file = JsonNode.Parse(File.ReadAllText(path))!;
        var designs = PosesFile.Read();
        foreach (var (pose, entry) in designs.Poses.Zip(file["poses"]!.AsArray()).Where(p => IsChosen(p.First.Name)))
        {
            Fit(pose.Name, [new("tomo", pose.Make("tomo"), entry!.AsObject())]);
            foreach (var (id, fit) in entry["fits"]!.AsObject()) Fit(pose.Name, [new(id, pose.Make(id), fit!.AsObject())]);
        }
        string[] figures = ["tomo", .. designs.Poses[0].Fits.Keys];
        foreach (var (pair, entry) in designs.Pairs.Zip(file["pairs"]!.AsArray()).Where(p => IsChosen(p.First.Name)))
            FitPair(pair, entry!.AsObject(), figures);
        File.WriteAllText(path, Layout(file, 0) + "\n");
    }

    /// <summary>Fits a pose to the figures that it was made for, and then to all others.</summary>
    static void FitPair(PairDesign pair, JsonObject entry, string[] figures)
    {
        var entries = entry["figures"]!.AsArray().Select(static role => role!.AsObject()).ToArray();
        Fit(pair.Name, [.. pair.Figures.Select((role, i) => new Actor(role.Role, role.Make(), entries[i], role))]);
        var fits = PairFitter.Fit(entry.Deserialize<PairDesign>(PosesFile.Format)!, figures);
        fits.Remove(PairDesign.Key([.. pair.Figures.Select(static role => role.Role)]));
        foreach (var role in entries) role["fits"] = new JsonObject();
        foreach (var (key, poses) in fits)
        {
            var ids = key.Split('+');
            var actors = pair.Figures.Select((role, i) => new Actor(ids[i], poses[i], Difference(entries[i], poses[i]), role)).ToArray();
            Fit($"{pair.Name} {key}", actors);
            for (var i = 0; i < actors.Length; i++) entries[i]["fits"]![key] = actors[i].Entry;
        }
    }

    /// <summary>What a fit has to store of a pose, so that it replaces that of the design.</summary>
    static JsonObject Difference(JsonObject design, HumanPose pose)
    {
        var muscles = new JsonObject();
        for (var i = 0; i < Muscle.All.Length; i++)
        {
            var value = MathF.Round(pose[i], 3);
            if (MathF.Abs(value - ((float?)design["muscles"]![$"{i}"] ?? 0)) > 0.0005f) muscles[$"{i}"] = value;
        }
        var position = new[] { pose.Position.X, pose.Position.Y, pose.Position.Z };
        return new()
        {
            ["position"] = new JsonArray([.. position.Select(static x => JsonValue.Create(MathF.Round(x, 4)))]),
            ["rotation"] = design["rotation"]!.DeepClone(),
            ["muscles"] = muscles,
        };
    }

    static void Fit(string pose, Actor[] actors)
    {
        foreach (var actor in actors) Ground(actor);
        for (var round = 0; round < 2; round++)
            foreach (var actor in actors)
                foreach (var side in new[] { "Left", "Right" })
                    FitArm(pose, actors, actor, side);
    }

    /// <summary>Lifts a figure that has sunk into the ground.</summary>
    static void Ground(Actor actor)
    {
        const float Tolerance = 0.003f;
        var lowest = actor.Lowest();
        if (lowest > -Tolerance) return;
        actor.Pose.Position -= new Vector3(0, (lowest + Tolerance) / actor.Figure.HipsHeight, 0);
        actor.Entry["position"]![1] = MathF.Round(actor.Pose.Position.Y, 4);
    }

    static void FitArm(string pose, Actor[] actors, Actor actor, string side)
    {
        var skin = Skin(actors);
        var hand = PartsOf(skin).First(p => p[0].Figure == actor.Name && p[0].Part == side + "Hand");
        var touched = PartsOf(skin).Where(p => !SkinContact.AreJoined(hand[0], p[0]) && SkinContact.Depth(hand, p) > 0)
            .Select(p => (p[0].Figure, p[0].Part)).ToHashSet();
        var muscles = leftArm.Select(m => side == "Left" ? m : m + toRight).ToArray();
        var start = muscles.Select(m => actor.Pose[m]).ToArray();

        float Cost()
        {
            var cost = muscles.Select((m, i) => Square(actor.Pose[m] - start[i]) * Stiffness).Sum();
            var parts = PartsOf(Skin(actors));
            var arm = parts.Where(p => p[0].Figure == actor.Name && (p[0].Part == side + "Hand" || p[0].Part == side + "ForeArm"));
            foreach (var part in arm)
                foreach (var other in parts)
                {
                    if (SkinContact.AreJoined(part[0], other[0])) continue;
                    var depth = SkinContact.Depth(part, other);
                    cost += Square(MathF.Max(0, depth - MaxDepth) * 1000);
                    if (depth == 0 && part[0].Part.EndsWith("Hand") && touched.Contains((other[0].Figure, other[0].Part)))
                        cost += Square(MathF.Max(0, SkinContact.Gap(part, other) - MaxGap) * 1000);
                }
            return cost;
        }

        var first = Cost();
        if (first < 4) return;
        var best = first;
        for (var step = 0.08f; step > 0.004f; step /= 2)
            for (var i = 0; i < muscles.Length; i++)
                foreach (var direction in new[] { step, -step })
                {
                    var before = actor.Pose[muscles[i]];
                    actor.Pose[muscles[i]] = before + direction;
                    var cost = Cost();
                    if (cost < best) best = cost;
                    else actor.Pose[muscles[i]] = before;
                }
        Console.WriteLine($"{pose}: {actor.Name}'s {side.ToLowerInvariant()} arm, cost {first:0} -> {best:0}");
        for (var i = 0; i < muscles.Length; i++)
            if (actor.Pose[muscles[i]] != start[i]) actor.Entry["muscles"]![$"{muscles[i]}"] = MathF.Round(actor.Pose[muscles[i]], 3);
    }

    static float Square(float x) => x * x;

    static SkinPoint[] Skin(Actor[] actors) => [.. actors.SelectMany(static actor => actor.Skin())];

    static SkinPoint[][] PartsOf(SkinPoint[] skin) => [.. skin.GroupBy(p => (p.Figure, p.Part), (_, points) => points.ToArray())];

    /// <summary>Writes one line for each pose and for each figure in it.</summary>
    static string Layout(JsonNode node, int depth, bool isList = false)
    {
        var line = "\n" + new string(' ', 2 * depth + 2);
        string Member(KeyValuePair<string, JsonNode?> m) => $"\"{m.Key}\": {Layout(m.Value!, isList ? depth + 1 : depth, m.Key == "fits")}";
        return node switch
        {
            JsonArray items when items[0] is JsonObject => $"[{line}{string.Join("," + line, items.Select(i => Layout(i!, depth + 1)))}]",
            JsonArray items => $"[{string.Join(", ", items.Select(i => Layout(i!, depth)))}]",
            JsonObject members when isList => $"{{{line}{string.Join("," + line, members.Select(Member))}}}",
            JsonObject members => $"{{{string.Join(depth == 0 ? ",\n" : ", ", members.Select(Member))}}}",
            _ => node.ToJsonString(readable),
        };
    }
}
