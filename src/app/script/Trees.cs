using System.Numerics;
using System.Text.Json.Nodes;
using Tovix.Platform;

namespace Tovix.App;

/// <summary>Builds the replies to the "tree" and "stats" lines.</summary>
static class Trees
{
    public static object Scene()
    {
        var list = new List<object>();
        foreach (var root in Scenes.Roots) Add(list, root, root.Name);
        return new { tree = list };
    }

    static void Add(List<object> list, SceneObject item, string path)
    {
        var t = item.Transform;
        list.Add(new
        {
            path,
            id = item.Id,
            layer = item.Layer,
            active = item.ActiveInScene,
            position = Numbers(t.Position),
            rotation = Numbers(t.Euler),
            scale = Numbers(t.LocalScale),
            components = item.Components.Where(static c => c is not Transform).Select(static c => c.GetType().Name),
        });
        foreach (var child in t.Children) Add(list, child.Object, $"{path}/{child.Object.Name}");
    }

    static float[] Numbers(Vector3 v) => [v.X, v.Y, v.Z];

    public static object Interface() => new { tree = UiTree.Read() };

    // Not an anonymous type: the first one takes 5 ms to serialize, and this is the first answer of a host that measures the start.
    public static object Stats() => new JsonObject
    {
        ["stats"] = new JsonObject
        {
            ["frame"] = Loop.Frame,
            ["seconds"] = Math.Round(Clock.Now, 4),
            ["firstPictureMs"] = Host.FirstPictureMs,
            ["frameMs"] = Math.Round(Pace.FrameMs, 3),
            ["objects"] = Scenes.Roots.Sum(static r => Count(r.Transform)),
            ["managedMb"] = Math.Round(GC.GetTotalMemory(false) / 1048576.0, 1),
            ["memoryMb"] = Math.Round(Environment.WorkingSet / 1048576.0, 1),
            ["stages"] = new JsonObject(Stages.All.Select(static s => KeyValuePair.Create(s.Key, (JsonNode?)new JsonObject
            {
                ["runs"] = s.Value.Runs,
                ["ms"] = Math.Round(s.Value.Milliseconds, 3),
            }))),
        },
    };

    static int Count(Transform t) => 1 + t.Children.Sum(Count);
}
