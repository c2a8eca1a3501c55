using System.Numerics;
using Tovix.Platform;
using static Tovix3.BoneTubeLayout;

namespace Tovix.Content;

/// <summary>
/// The mesh that visualizes a bone: a ten-sided spindle, one metre long along +z. The engine relies on the vertex order of
/// <see cref="Tovix3.BoneTubeLayout"/>, so most vertices only repeat the tip of their end.
/// </summary>
static class BoneTube
{
    const int Sides = 10;
    const int TopRing = 0;
    const int BottomRing = 230;
    const float Radius = 0.05f;

    public static void Make(PackageWriter package)
    {
        var model = new SceneObject("TubeModel");
        var normal = Material("BoneMaterialTube", new(0.35f, 0.75f, 1, 0.55f));
        var selected = Material("SelectBone_MAT_Tube", new(1, 0.95f, 0.2f, 1));
        model.Add<MeshRenderer>(renderer =>
        {
            renderer.Mesh = Mesh();
            renderer.Materials = [normal];
        });
        package.AddTemplate("ik/Model/TubeModel", model);
        foreach (var material in new[] { normal, selected }) package.AddMaterial($"ik/Material/{material.Name}", material);
        model.DestroyNow();
    }

    static Material Material(string name, Vector4 color)
    {
        var material = new Material("Tovix/Tube", name);
        material.Set("_Color", color);
        material.Set("_ScaleFactor", 1f);
        material.Set("_ZTest", 8);   // Always passes the depth test, so it shows through the body.
        return material;
    }

    static Mesh Mesh()
    {
        var positions = Enumerable.Range(0, VertexCount).Select(i => IsTop(i) ? Vector3.UnitZ : Vector3.Zero).ToArray();
        var indices = new List<int>();
        for (var i = 0; i < Sides; i++)
        {
            var (sine, cosine) = MathF.SinCos(MathF.Tau * i / Sides);
            positions[TopRing + i] = new(cosine * Radius, sine * Radius, 0.97f);
            positions[BottomRing + i] = new(cosine * Radius, sine * Radius, 0.03f);
            var next = (i + 1) % Sides;
            indices.AddRange([TopRing + i, TopRing + next, TopPoint, BottomRing + next, BottomRing + i, BottomPoint]);
            indices.AddRange([BottomRing + i, BottomRing + next, TopRing + next, BottomRing + i, TopRing + next, TopRing + i]);
        }
        return new("TubeModel")
        {
            Positions = positions,
            // Radial, and zero at the tips: the shader finds the tube's axis and outline from them.
            Normals = [.. positions.Select(p => Maths.Normal(p with { Z = 0 }))],
            Uv = [.. positions.Select(p => new Vector2(p.X, p.Z))],
            Parts = [new([.. indices])]
        };
    }
}
