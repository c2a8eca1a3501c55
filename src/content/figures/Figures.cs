using System.Numerics;
using System.Text.Json;
using Tovix.Platform;
using Tovix3;

namespace Tovix.Content;

/// <summary>Generates the figures, the reference skeleton, the rig tables and the pose libraries.</summary>
static class Figures
{
    static readonly (string Id, string Name)[] figures = [("tomo", "托莫"), ("mira", "米拉"), ("piko", "皮可")];

    static readonly (string Path, string Name)[] poseNames =
    [
        ("pose", "动作"), ("pose/ch", "角色动作"), ("pose/ch/movable", "可动角色"),
        ("pose/ch/movable/basic", "基础动作"), ("pose/ch/movable/pair", "双人动作"),
    ];

    public static void Make(Output output)
    {
        using var file = JsonDocument.Parse(Output.Data("figure.json"));
        output.Names["ch"] = "角色";
        output.Names["ch/movable"] = "可动角色";
        foreach (var (id, name) in figures) output.Names[$"ch/movable/{id}"] = name;
        var rigs = Write(file.RootElement, [.. figures.Select(f => f.Id)], id => output.Library($"ch/movable/{id}"));
        Rig RigOf(string id) => rigs[Array.FindIndex(figures, f => f.Id == id)];
        var reference = AddReference(output.BuiltIn, RigOf("mira"));
        RigTables.Make(output.BuiltIn);
        BoneTube.Make(output.BuiltIn);
        new PoseLibraries(reference, id => CreateHumanoid(id, RigOf(id))).Make(output);
        foreach (var (path, name) in poseNames) output.Names[path] = name;
    }

    /// <summary>Makes the figures and writes their packages. Returns their rigs.</summary>
    public static Rig[] Write(JsonElement recipe, string[] ids, Func<string, PackageWriter> packageOf)
    {
        ComponentKinds.Add<AIBones>();
        ComponentKinds.Add<StandardSkeleton>();
        var made = ids.AsParallel().AsOrdered().Select(id =>
        {
            var colors = recipe.GetProperty("figures").GetProperty(id).GetProperty("colors").EnumerateObject()
                .ToDictionary(c => c.Name, c => Colors.Read(c.Value.GetString()!).AsVector3());
            var model = new FigureMaker(recipe, id).Make();
            return (Id: id, model.Rig, Meshes: new FigureMeshes(model, colors), Colors: colors);
        }).ToArray();
        foreach (var (id, rig, meshes, colors) in made) new FigurePackage(id, rig, meshes, colors, packageOf(id)).Write();
        return [.. made.Select(m => m.Rig)];
    }

    /// <summary>Adds the reference skeleton through which poses are retargeted to figures of any proportions.</summary>
    static Humanoid AddReference(PackageWriter package, Rig rig)
    {
        var humanoid = CreateHumanoid("STD_SKL", rig);
        humanoid.Add<StandardSkeleton>();
        package.AddTemplate("ik/STD_SKL", humanoid.Object);
        package.AddTemplate("Mocap/STD", humanoid.Object);
        return humanoid;
    }

    static Humanoid CreateHumanoid(string name, Rig rig)
    {
        var model = new SceneObject(name);
        Skeleton.Build(rig, model, helpers: false);
        return model.Get<Humanoid>()!;
    }
}
