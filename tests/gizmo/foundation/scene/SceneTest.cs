/*
 * Sets up what scene tests share: Run builds a root with the scene and a camera on a stage and
 * then calls the test body. The helpers that build props, sprites and slopes are meant for use
 * inside that body, where Scene and Camera refer to the current run. A test builds its objects,
 * calls Update where the registry has to know them, and then queries. The random helpers draw from
 * one seeded sequence, so adding or reordering a draw changes the values that follow.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Xunit;

namespace Zarn.Tests;

/// <summary>The base of tests that need a <see cref="ZarnScene"/>, with a camera that sees everything near the origin.</summary>
public abstract class SceneTest
{
    protected static readonly Mesh CubeMesh = Shapes.Cube();

    protected static ZarnScene Scene => ZarnScene.Get!;
    protected static Camera Camera { get; private set; } = null!;
    /// <summary>
    /// xUnit creates a new instance for each test case, so each case starts this sequence afresh
    /// and gets the same values on every run.
    /// </summary>
    protected Random Random { get; } = new(7);

    protected static void Run(Action test, ScenePhysicsMode mode = ScenePhysicsMode.Zarn) => Stage.Run(() =>
    {
        var root = new SceneObject("toolkit");
        root.Add<ZarnScene>(scene => scene.Settings = new() { PhysicsMode = mode });
        Camera = root.Add<Camera>();
        Camera.Transform.Position = new(0, 0, -60);
        Scene.SetRootObjectIgnored(root, true);
        test();
    });

    /// <summary>Draws a frame, so that the renderers count as seen, and updates the registry.</summary>
    protected static void Update()
    {
        Stage.Frames();
        Scene.Update_SystemCall();
    }

    protected static SceneObject Prop(Vector3 position = default, Mesh? mesh = null, SceneObject? parent = null)
    {
        var prop = new SceneObject("prop", parent?.Transform);
        prop.Transform.LocalPosition = position;
        var renderer = prop.Add<MeshRenderer>();
        renderer.Mesh = mesh ?? CubeMesh;
        renderer.Materials = [new("Custom/Lines")];
        return prop;
    }

    /// <summary>A sprite that is 2 wide and 1 high.</summary>
    protected static SceneObject SpriteAt(Vector3 position, Texture? texture = null)
    {
        var item = new SceneObject("sprite");
        item.Transform.Position = position;
        item.Add<SpriteRenderer>().Sprite = new([new(-1, -0.5f), new(-1, 0.5f), new(1, 0.5f), new(1, -0.5f)], texture, PixelsPerUnit: 4);
        return item;
    }

    /// <summary>A terrain of 10 by 10 that rises along X with the slope 0.3.</summary>
    protected static SceneObject Slope() =>
        Terrain.Create("slope", new(new float[,] { { 0, 0.5f, 1 }, { 0, 0.5f, 1 } }, new(10, 3, 10))).Object;

    protected static List<Vector3> WorldVertices(SceneObject root) =>
        [.. root.GetMeshObjectsInHierarchy().SelectMany(item => item.GetMesh()!.Positions.Select(item.Transform.ToWorld))];

    protected static void AssertNear(Vector3 expected, Vector3 actual, float tolerance = 1e-3f) =>
        Assert.True(Vector3.Distance(expected, actual) <= tolerance, $"Expected {expected}, but got {actual}");

    protected Vector3 Point(float range) =>
        (new Vector3(Random.NextSingle(), Random.NextSingle(), Random.NextSingle()) * 2 - Vector3.One) * range;
    /// <summary>
    /// Keeps each component between 0.2 and the largest value, so a scale made from it is never
    /// zero or negative.
    /// </summary>
    protected Vector3 Size(float largest) => Vector3.Abs(Point(largest - 0.2f)) + new Vector3(0.2f);
    protected Quaternion Rotation() => Maths.FromEuler(Point(180));

    /// <summary>
    /// Starts 30 units before the target, so the target lies at distance 30 along the ray.
    /// </summary>
    protected Ray RayAt(Vector3 target)
    {
        var direction = Vector3.Normalize(Point(1));
        return new(target - direction * 30, direction);
    }

    /// <summary>
    /// A range of 0 leaves the item at its parent's origin but still turns and scales it.
    /// </summary>
    protected SceneObject Scatter(SceneObject item, float range)
    {
        item.Transform.LocalPosition = Point(range);
        item.Transform.LocalRotation = Rotation();
        item.Transform.LocalScale = Size(3);
        return item;
    }
}
