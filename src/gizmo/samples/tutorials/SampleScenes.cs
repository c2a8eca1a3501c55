/*
 * Fills the workbench with coloured props, points the camera and then adds the sample component
 * that works on them. The props and the samples are tied together only by name, since
 * GizmoSample.Find throws when a name is missing. Renaming a prop here therefore means changing
 * the sample that looks it up.
 */
namespace Zarn;

/// <summary>Workbench scenes with the objects that the samples look for.</summary>
public static class SampleScenes
{
    // Duller than the axis colours, so that the handles stand out.
    static readonly Vector4 red = new(0.62f, 0.33f, 0.32f, 1);
    static readonly Vector4 green = new(0.33f, 0.52f, 0.38f, 1);
    static readonly Vector4 blue = new(0.34f, 0.42f, 0.58f, 1);
    static readonly Vector4 yellow = new(0.66f, 0.58f, 0.34f, 1);
    static readonly Vector4 grey = new(0.55f, 0.55f, 0.57f, 1);

    /// <summary>
    /// Demo looks up all eight names, spaces and "(1)" included. The yaws turn the local axes away
    /// from the world's, which makes its local-space gizmos differ visibly from global ones.
    /// </summary>
    public static void BuildDemo(Workbench bench)
    {
        Add("Blue Cube", Shapes.Cube(), new(-6, 0.5f, 3.5f), blue, yaw: 20);
        Add("Cylinder", Shapes.Cylinder(), new(-2, 1, 3.5f), grey, yaw: 30);
        Add("Cylinder (1)", Shapes.Cylinder(), new(2, 1, 3.5f), grey, yaw: 30);
        Add("Blue Cube (1)", Shapes.Cube(), new(6, 0.5f, 3.5f), blue, yaw: 30);
        Add("Sphere", Shapes.Sphere(), new(-4.5f, 0.5f, -2), grey);
        Add("Red Cube", Shapes.Cube(), new(-1.5f, 0.5f, -2), red, yaw: -30);
        Add("Sphere (1)", Shapes.Sphere(), new(1.5f, 0.5f, -2), grey, yaw: 30);
        Add("Green Cube", Shapes.Cube(), new(4.5f, 0.5f, -2), green, yaw: 15);
        bench.LookFrom(new(0, 7, -8));
        bench.Add<Hand>();
        bench.Add<Demo>();
    }

    /// <summary>
    /// These names have no spaces, unlike those of the demo scene, so "RedCube" and "Red Cube" are
    /// not interchangeable.
    /// </summary>
    public static void BuildTutorial<T>(Workbench bench) where T : GizmoSample, new()
    {
        Add("RedCube", Shapes.Cube(), new(-4.5f, 0.5f, -1), red);
        Add("GreenCube", Shapes.Cube(), new(-1.5f, 0.5f, -0.5f), green);
        Add("BlueCube", Shapes.Cube(), new(1.5f, 0.5f, 0), blue, yaw: 20);
        Add("YellowCube", Shapes.Cube(), new(4.5f, 0.5f, 1), yellow, yaw: -25);
        Add("Sphere", Shapes.Sphere(), new(-1, 0.5f, 4), grey);
        bench.LookFrom(new(3, 4.5f, -7.5f));
        bench.Add<Hand>();
        bench.Add<T>();
    }

    static void Add(string name, Mesh mesh, Vector3 position, Vector4 color, float yaw = 0) =>
        Workbench.AddProp(name, mesh, position, color).Transform.Euler = new(0, yaw, 0);
}
