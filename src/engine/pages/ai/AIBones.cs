using Tovix.Platform;

namespace Tovix3;

/// <summary>A figure has two looks: its body, and a stick figure that takes its place in pictures for pose control.</summary>
public sealed partial class AIBones
{
    const string Sticks = "Tovix/AIBones", Skin = "Tovix/Skin";

    public void SetAI() => Show(sticks: true);
    public void SetNormal() => Show(sticks: false);

    // The shader of every material as well, for whoever wonders why a figure is magenta.
    protected override void Created()
    {
        SetNormal();
        foreach (var name in new[] { Sticks, Skin })
            if (Shader.Find(name) == null) Log.Info($"{name} Cant Find !!!");
        foreach (var root in new[] { bonesRoot, meshRoot })
            foreach (var renderer in root?.AllBelow<SkinnedRenderer>(hidden: true) ?? [])
                foreach (var material in renderer.Materials) Log.Info($"Shader : {material.Shader?.Name} {Shader.Find(material.Shader?.Name ?? "")}");
    }

    void Show(bool sticks)
    {
        if (bonesRoot != null) bonesRoot.Active = sticks;
        if (meshRoot != null) meshRoot.Active = !sticks;
    }
}
