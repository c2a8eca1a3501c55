using System.Runtime.CompilerServices;
using Tovix.Platform;

namespace Tovix3;

/// <summary>Replaces the materials of renderers by a substitute, and remembers their own until they are restored.</summary>
sealed class MaterialSwap
{
    // A weak table, because a dictionary would keep the renderers of unloaded scenes alive.
    readonly ConditionalWeakTable<Renderer, Material[]> orginMat = [];

    public void Substitute(Renderer renderer, Material substitute)
    {
        var own = GetOwn(renderer);
        orginMat.AddOrUpdate(renderer, own);
        renderer.Materials = Array.ConvertAll(own, _ => substitute);
    }

    public void Restore(Renderer renderer)
    {
        if (orginMat.Remove(renderer, out var own)) renderer.Materials = own;
    }

    /// <summary>The materials that the renderer has when neither a substitute nor the selection flash is shown.</summary>
    public Material[] GetOwn(Renderer renderer) =>
        orginMat.TryGetValue(renderer, out var own) ? own : Array.FindAll(renderer.Materials, static m => !PlayHighlightAnim.IsOutline(m));

    /// <summary>While a substitute is shown, the new materials appear only when it is taken off.</summary>
    public void SetOwn(Renderer renderer, Material[] materials)
    {
        if (orginMat.TryGetValue(renderer, out _)) orginMat.AddOrUpdate(renderer, materials);
        else renderer.Materials = materials;
    }
}
