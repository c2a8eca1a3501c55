using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>Marks the joints of a solver's spine chain with cubes.</summary>
public sealed class IKGizmo : DebugOverlay
{
    const float EdgeMetres = 0.08f;

    public BodySolver? fik { get; set; }

    protected override void Draw()
    {
        if (!fik.Alive()) return;
        var bones = fik.Spine.Bones;
        for (var i = 0; i < bones.Count; i++) DrawCube(bones[i].Position, EdgeMetres, Vector4.One);
    }
}
