using System.Numerics;

namespace Tovix.Content;

/// <summary>Makes the hair of a figure: a thin cap, and locks that lie over it.</summary>
sealed class HairMaker
{
    readonly RecipeNode style;
    readonly Vector3 face;
    readonly DistanceField skin;
    readonly DistanceField form;

    public HairMaker(RecipeNode style, Vector3 face, Sculptor sculptor, DistanceField skin)
    {
        this.style = style;
        this.face = face;
        this.skin = skin;
        form = sculptor.Over(skin, style.Get("form"));
        Cap = sculptor.Over(form, style);
    }

    public DistanceField Cap { get; }

    public static Vector4 Shade(float tone) => new(new Vector3(tone), 1);

    public RigidMesh Make()
    {
        var locks = new HairLocks(skin, form);
        foreach (var sheet in style.List("locks"))
        {
            locks.Add(new(sheet, face, mirrored: false));
            if (sheet.Number("both") > 0) locks.Add(new(sheet, face, mirrored: true));
        }
        var hair = RigidMesh.Join(MakeCap(), locks.Finish());
        if (style.Has("hangsFrom")) hair.Falls = new HairFall(face, style.Number("hangsFrom")).Of(hair.Positions);
        hair.Depth = [.. hair.Positions.Select(p => -skin.Distance(p))];
        return hair;
    }

    RigidMesh MakeCap()
    {
        const float EdgeLength = 0.5f;
        var mesh = new SurfaceNets(Cap, SurfaceNets.Steps(-11, (11, EdgeLength)), SurfaceNets.Steps(face.Y - 16, (face.Y + 17, EdgeLength)),
            SurfaceNets.Steps(face.Z - 17, (face.Z + 14, EdgeLength))).Surface();
        new Remesher(mesh, Cap, static _ => EdgeLength).Run(4);
        return new("Head")
        {
            Positions = [.. mesh.Vertices],
            Normals = [.. mesh.Vertices.Select(p => Cap.Normal(p, 0.15f))],
            Paint = [.. mesh.Vertices.Select(_ => Shade(0.8f))],
            Indices = [.. mesh.Indices],
            Uv = [.. mesh.Vertices.Select(p => new Vector2(p.X + p.Z, p.Y))],
            Strands = [.. mesh.Vertices.Select(static _ => -Vector3.UnitY)],
            Gaps = new Vector3[mesh.Vertices.Count],
            Lines = new Vector2[mesh.Vertices.Count],
        };
    }
}
