using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>A yellow outline that stands for a second, fades, and goes, with this component.</summary>
public sealed class PlayHighlightAnim : Component
{
    const double HoldSeconds = 1, FadeSeconds = 0.3;

    /// <summary>Off while many things are selected by the program itself.</summary>
    public static bool canShow { get; set; } = true;

    // Each flash has a material of its own: they fade at different times. Copies of the object get both lists,
    // so that they can take the outline off.
    [Template] Material? outline;
    [Template] List<Renderer> outlined = [];
    Tween? fade;

    static PlayHighlightAnim() =>
        Resources.Add("Shader/OutlineMat", static () => new Material("Custom/Outline", "OutlineMat"));

    public void Show()
    {
        if (outline == null) Attach();
        fade?.Stop();
        outline!.Set("_Color", new Vector4(1, 1, 0, 1));
        fade = Tween.Run(this, FadeSeconds, t => outline.Set("_Color", new Vector4(1, 1, 0, 1 - t)), HoldSeconds, Destroy);
    }

    // In a copy of a flashing object.
    protected override void Started()
    {
        if (fade == null) Destroy();
    }

    protected override void Destroyed()
    {
        foreach (var renderer in outlined)
            if (renderer.Alive()) renderer.Materials = Array.FindAll(renderer.Materials, m => m != outline);
    }

    void Attach()
    {
        outline = Resources.Load<Material>("Shader/OutlineMat")!.Copy();
        outlined = Object.AllBelow<Renderer>(hidden: true).FindAll(static r => r.Object.Layer != SceneLayers.Fk);
        foreach (var renderer in outlined) renderer.Materials = [.. renderer.Materials, outline];
    }
}
