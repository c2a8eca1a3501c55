using Tovix.Platform;

namespace Tovix3;

/// <summary>Switches a figure between its body mesh and the stick figure that is used in pose control images.</summary>
public sealed partial class AIBones
{
    const string StickFigureShader = "Tovix/AIBones";
    const string SkinShader = "Tovix/Skin";

    /// <summary>Shows the stick figure in place of the body for one picture. A body that was hidden stays hidden afterwards.</summary>
    internal void SetAI(TemporaryChanges changes)
    {
        if (bonesRoot is { } sticks) changes.Set(sticks.Active, true, active => sticks.Active = active);
        if (meshRoot is { } body) changes.Set(body.Active, false, active => body.Active = active);
    }

    public void SetNormal()
    {
        bonesRoot?.Active = false;
        meshRoot?.Active = true;
    }

    // Logs the shader of every material, which helps to diagnose a figure that renders magenta.
    protected override void Created()
    {
        SetNormal();
        foreach (var name in new[] { StickFigureShader, SkinShader })
            if (Shader.Find(name) == null) Log.Info($"{name} Cant Find !!!");
        foreach (var root in new[] { bonesRoot, meshRoot })
            foreach (var renderer in root?.AllBelow<SkinnedRenderer>(hidden: true) ?? [])
                foreach (var material in renderer.Materials)
                    Log.Info($"Shader : {material.Shader?.Name} {Shader.Find(material.Shader?.Name ?? "")}");
    }
}
