using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>Shows a yellow outline for a second, fades it out, and then destroys itself.</summary>
public sealed class PlayHighlightAnim : Component
{
    const double HoldSeconds = 1, FadeSeconds = 0.3;
    const string OutlineName = "OutlineMat";

    /// <summary>Turned off while the program itself selects many objects.</summary>
    public static bool canShow { get; set; } = true;

    // Each flash has its own materials, because flashes fade at different times. All three fields are copied with the object,
    // so that the copy can remove the outline.
    [Template] Material? mask;
    [Template] Material? outline;
    [Template] List<Renderer> outlined = [];
    Tween? fade;

    static PlayHighlightAnim() =>
        Resources.Add("Shader/OutlineMat", static () => new Material("Custom/Outline", OutlineName));

    /// <summary>Whether a flash has added this material to its renderer.</summary>
    public static bool IsOutline(Material material) => material.Name == OutlineName;

    public void Show()
    {
        if (outline == null && !canShow) return;
        if (outline == null) Attach();
        KillRePlay();
    }

    void KillRePlay()
    {
        fade?.Stop();
        outline!.Set("_Color", new Vector4(1, 1, 0, 1));
        fade = Tween.Run(this, FadeSeconds, t => outline.Set("_Color", new Vector4(1, 1, 0, 1 - t)), HoldSeconds, Destroy);
    }

    protected override void TurnedOff() => Destroy();

    // Only a copy of a flashing object starts without a tween.
    protected override void Started()
    {
        if (fade == null) Destroy();
    }

    protected override void Destroyed()
    {
        foreach (var renderer in outlined)
            if (renderer.Alive()) renderer.Materials = Array.FindAll(renderer.Materials, m => m != outline && m != mask);
    }

    void Attach()
    {
        outline = Resources.Load<Material>("Shader/OutlineMat")!.Copy();
        mask = outline.Copy();
        mask.Set("_WidthPx", 0);
        mask.Set("_Color", Vector4.Zero);
        outlined = Object.AllBelow<Renderer>(hidden: true).FindAll(static r => r.Object.Layer != SceneLayers.Fk);
        foreach (var renderer in outlined) renderer.Materials = [.. renderer.Materials, mask, outline];
    }
}
