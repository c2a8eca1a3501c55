using System.Numerics;
using System.Text.Json;
using Tovix.Platform;

namespace Tovix.Content;

/// <summary>People, the skeleton that poses pass through, the tables of their rig, and their poses.</summary>
static class Figures
{
    static readonly (string Id, string Name)[] figures = [("tomo", "托莫"), ("mira", "米拉"), ("piko", "皮可")];

    public static void Make(Output output)
    {
        ComponentKinds.Add<AIBones>();
        ComponentKinds.Add<StandardSkeleton>();
        using var file = JsonDocument.Parse(Output.Data("figure.json"));
        var models = new FigureModel[figures.Length];
        Parallel.For(0, figures.Length, i => models[i] = new FigureMaker(file.RootElement, figures[i].Id).Make());
        (output.Names["ch"], output.Names["ch/movable"]) = ("角色", "可动角色");
        for (var i = 0; i < figures.Length; i++)
        {
            var (id, name) = figures[i];
            output.Names[$"ch/movable/{id}"] = name;
            var colors = file.RootElement.GetProperty("figures").GetProperty(id).GetProperty("colors").EnumerateObject()
                .ToDictionary(c => c.Name, c => Colors.Read(c.Value.GetString()!).AsVector3());
            new FigurePackage(id, models[i], colors, output.Library($"ch/movable/{id}")).Write();
        }
    }
}
