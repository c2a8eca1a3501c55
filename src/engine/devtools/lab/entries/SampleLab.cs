/*
 * Shows two samples: cubes in an entity world that systems act on, and a dictionary that a
 * component changes when it starts. In Entities, two cubes are registered with the Ring and a
 * third is handed to the Test component; the buttons then add tags and systems, and the systems do
 * the work. Dictionary prints the entries before and after the component's first frame.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix3.DataTypes;
using VuVOD;
using VuVOD.Test;

namespace Tovix3;

/// <summary>The lab entries for the samples of the component world and the inspectable dictionary.</summary>
static class SampleLab
{
    public static void Entities(LabScene lab)
    {
        Ring.Get.AddGoEntity(AddCube(lab, "testCube", -1.6f, new(0.33f, 0.72f, 1, 1)));
        var flat = AddCube(lab, "flatCube", 1.6f, new(1, 0.62f, 0.24f, 1));
        // Tagged before it is registered, so the entity carries the tag from the start.
        flat.Add<TestScaleTag>();
        Ring.Get.AddGoEntity(flat);
        var sample = lab.Add<Test>(test => test.testCube1 = AddCube(lab, "testCube1", 0, new(0.9f, 0.9f, 0.9f, 1)));
        lab.Panel.Text("Click a cube to spin it", cells: 5);
        // Passed as a singleton, so that repeated clicks do not ask for several systems that would
        // each spin the cubes.
        lab.Panel.Button("Spin all", cells: 5).Clicked += () => Ring.Get.AddSystem<TestSystemOnUpdate>(isSingleton: true);
        lab.Panel.Button("Flatten the clicked one", cells: 5).Clicked += () =>
        {
            // Without a clicked cube no tag is added, but the system is still started and can find
            // the cube tagged above.
            if (Ring.Get.GetGoEntity<TestHitTag>() is { } clicked) Ring.Get.AddGoComponent<TestScaleTag>(clicked);
            Ring.Get.AddSystem<TestSystemOnOnce>(isSingleton: true);
        };
        lab.Panel.Button("Destroy the white one", cells: 5).Clicked += () => sample.Start(sample.TestDestroy());
        lab.Start(KeepAwake());
    }

    /// <summary>
    /// The material is made per cube, so a change of color stays with one of them. The collider
    /// gives clicks something to hit.
    /// </summary>
    static SceneObject AddCube(LabScene lab, string name, float x, Vector4 color)
    {
        var cube = new SceneObject(name, lab.Transform);
        cube.Transform.Position = new(x, 0.75f, -1);
        var material = new Material("Lit", name);
        material.Set("_BaseColor", color);
        cube.Add<MeshRenderer>(renderer =>
        {
            renderer.Mesh = Shapes.Cube();
            renderer.Materials = [material];
        });
        cube.Add<BoxCollider>();
        return cube;
    }

    // The systems count frames, and the loop slows down when no routine is waiting.
    static IEnumerator<Wait> KeepAwake()
    {
        while (true) yield return Wait.Frame;
    }

    public static void Dictionary(LabScene lab)
    {
        var sample = lab.Add<TestInspectableDictionary>(static test => test.Inspectable["TestEntry1"] = 1);
        // Evaluated right after the component was added, so it shows just the entry set above.
        lab.Panel.Text("Before: " + Describe(), cells: 8);
        var after = lab.Panel.Text("", cells: 8);
        lab.Start(ShowAfterStart());

        string Describe() => string.Join(", ", sample.Inspectable.Select(static pair => $"{pair.Key} = {pair.Value}"));

        // Waits a frame for the component's start to run before it reads the dictionary again.
        IEnumerator<Wait> ShowAfterStart()
        {
            yield return Wait.Frame;
            after.Text = "After: " + Describe();
        }
    }
}
