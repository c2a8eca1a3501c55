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
        ComponentKinds.Add<AIBones>();
        ComponentKinds.Add<StandardSkeleton>();
        using var file = JsonDocument.Parse(Output.Data("figure.json"));
        var models = new FigureModel[figures.Length];
        var meshes = new FigureMeshes[figures.Length];
        Parallel.For(0, figures.Length, i =>
        {
            models[i] = new FigureMaker(file.RootElement, figures[i].Id).Make();
            meshes[i] = new(models[i], ColorsOf(figures[i].Id));
        });
        output.Names["ch"] = "角色";
        output.Names["ch/movable"] = "可动角色";
        for (var i = 0; i < figures.Length; i++)
        {
            var (id, name) = figures[i];
            output.Names[$"ch/movable/{id}"] = name;
            new FigurePackage(id, models[i].Rig, meshes[i], ColorsOf(id), output.Library($"ch/movable/{id}")).Write();
        }

        Dictionary<string, Vector3> ColorsOf(string id) =>
            file.RootElement.GetProperty("figures").GetProperty(id).GetProperty("colors").EnumerateObject()
            .ToDictionary(c => c.Name, c => Colors.Read(c.Value.GetString()!).AsVector3());
        Rig RigOf(string id) => models[Array.FindIndex(figures, f => f.Id == id)].Rig;
        var reference = AddReference(output.BuiltIn, RigOf("mira"));
        RigTables.Make(output.BuiltIn);
        BoneTube.Make(output.BuiltIn);
        new PoseLibraries(reference, id => CreateHumanoid(id, RigOf(id))).Make(output);
        foreach (var (path, name) in poseNames) output.Names[path] = name;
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
