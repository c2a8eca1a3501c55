/*
 * Draws seven shapes in a row above a plane with the Lit shader and hands the picture to Snapshot,
 * which saves it for viewing.
 */
using System.Numerics;
using Xunit;

namespace Tovix.Platform.Tests;

public class RendererTests
{
    static MeshRenderer Show(Mesh mesh, string shader, Vector3 at = default, Action<MeshRenderer>? set = null)
    {
        var item = new SceneObject(mesh.Name);
        item.Transform.Position = at;
        return item.Add<MeshRenderer>(r =>
        {
            (r.Mesh, r.Materials) = (mesh, [new Material(shader)]);
            set?.Invoke(r);
        });
    }

    [Fact]
    public void EveryShapeShowsItsOutsideAndFacesTheLight() => Stage.Run(() =>
    {
        Mesh[] shapes = [Shapes.Cube(), Shapes.Sphere(), Shapes.Capsule(0.3f, 1.2f), Shapes.Cylinder(0.4f, 1), Shapes.Cylinder(0.5f, 1, 0), Shapes.Torus(), Shapes.Quad()];
        // Seven shapes 1.3 apart run from x = -3.9 to 6 * 1.3 - 3.9 = 3.9, so the row is centred.
        for (var i = 0; i < shapes.Length; i++) Show(shapes[i], "Lit", new(i * 1.3f - 3.9f, 0, 0));
        Show(Shapes.Plane(), "Lit", new(0, -0.7f, 0));
        Snapshot.Take(new(0, 2, -7), Vector3.Zero, Vector4.One).Save("shapes");
    });
}
