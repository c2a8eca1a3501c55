/*
 * Opens the packages in the library folder beside the program, and the built-in resources, and
 * checks for what the program looks up in them: meshes, shaders, movement, skies, filters and the
 * named parts of node templates. Tests that need live objects run inside Stage.Run and step
 * frames, mostly on a copy of the loaded object. Painted skies and node templates have to be
 * registered before they are looked up.
 */
using System.Text.Json;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Tovix3;
using Tovix3.Skies;
using Xunit;

namespace Tovix.Tests;

/// <summary>Tests that the content generated at build time is shipped with the program and loads.</summary>
public sealed class ContentTests
{
    static readonly string Library = Path.Combine(Paths.Program, "library");

    /// <summary>
    /// Throws with the path instead of returning null, so that a failure names the missing package.
    /// </summary>
    static Package Open(string path) => Package.Open(Path.Combine(Library, path + ".txb")) ?? throw new FileNotFoundException(path);

    [Fact]
    public void Every_library_model_can_be_instantiated() => Stage.Run(() =>
    {
        var found = 0;
        foreach (var folder in new[] { "pro", "quad", "bg" })
            foreach (var file in Directory.GetFiles(Path.Combine(Library, folder), "*", SearchOption.AllDirectories))
            {
                var package = Package.Open(file)!;
                var item = package.Load<SceneObject>(package.Key)!.Copy();
                // One renderer with more than 100 vertices is enough; an empty or token mesh does
                // not pass.
                Assert.Contains(item.AllBelow<MeshRenderer>(), r => r.Mesh!.Positions.Length > 100);
                Assert.All(item.AllBelow<MeshRenderer>(), r => Assert.All(r.Materials, m => Assert.NotNull(m.Shader)));
                found++;
            }
        // Without this minimum, empty folders would pass, as the loop would check nothing.
        Assert.True(found >= 9);
    });

    [Fact]
    public void The_windmill_turns() => Stage.Run(() =>
    {
        var windmill = Open("pro/outdoors/windmill").Load<SceneObject>("windmill")!.Copy();
        var sails = windmill.Transform.Child("sails")!;
        Stage.Frames(2);
        var before = sails.LocalRotation;
        Stage.Frames(60);
        // A turn in eight seconds is 45 degrees a second, so the range allows two degrees either
        // way and relies on 60 frames making up one second.
        Assert.InRange(Maths.Angle(before, sails.LocalRotation), 43, 47);   // one revolution takes eight seconds
    });

    [Fact]
    public void Backgrounds_bring_their_sky_and_sun() => Stage.Run(() =>
    {
        PaintedSkies.Register();
        foreach (var path in new[] { "bg/room", "bg/square" })
        {
            var package = Open(path);
            using var profile = JsonDocument.Parse(package.Load<string>("SceneProfile")!);
            // The profile refers to its sky by name, so renaming a painted sky breaks the
            // backgrounds that use it.
            Assert.Contains(PaintedSkies.All, sky => sky.Name == profile.RootElement.GetProperty("skyBoxType").GetString());
            Assert.NotNull(package.Load<VolumeProfile>("Global Volume Profile"));
            var model = package.Load<SceneObject>(package.Key)!;
            Assert.Equal(LightKind.Directional, Assert.Single(model.AllBelow<Light>(hidden: true)).Kind);
            Assert.Single(model.AllBelow<Camera>(hidden: true));
        }
    });

    [Fact]
    public void Every_listed_filter_has_its_profile_and_picture()
    {
        using var list = JsonDocument.Parse(Resources.Load<string>("tovix3/filter/Post/filters")!);
        // Flattens an object of categories, each with an array of filters, into pairs of category
        // and key. Both resource paths below are built from such a pair.
        var filters = list.RootElement.EnumerateObject().SelectMany(category =>
            category.Value.EnumerateArray().Select(f => (category.Name, Key: f.GetProperty("key").GetString()))).ToList();
        // The exact count must be changed together with the list. It also keeps an empty list from
        // passing.
        Assert.Equal(21, filters.Count);
        foreach (var (category, key) in filters)
        {
            Assert.NotNull(Resources.Load<VolumeProfile>($"tovix3/filter/Post/{category}/{key}"));
            var picture = Resources.Load<Texture>($"tovix3/filter/{category}_{key}")!;
            Assert.Equal((1024, 32, $"{category}_{key}"), (picture.Width, picture.Height, picture.Name));
        }
    }

    [Fact]
    public void Node_templates_have_the_parts_that_nodes_look_for() => Stage.Run(() =>
    {
        NodeTemplates.Register();
        (string Path, string[] Parts)[] templates =
        [
            (NodeTemplates.Light, ["point_model", "spot_model", "directional_model"]),
            (NodeTemplates.Camera, ["camera", "lineRenderer"]),
            (NodeTemplates.Path, ["node", "handle"]),
            (NodeTemplates.Note, ["text", "bg"]),
            (NodeTemplates.Locator, []), (NodeTemplates.Quad, []), (NodeTemplates.QuadBack, []),
        ];
        foreach (var (path, parts) in templates)
        {
            var node = Resources.Load<SceneObject>(path)!.Copy();
            foreach (var part in parts) Assert.NotNull(node.Transform.Child(part));
            if (path != NodeTemplates.QuadBack) Assert.NotEmpty(node.AllBelow<Collider>(hidden: true));
        }
        // The light template itself is inactive, so a copy has to be switched on by whoever uses
        // it.
        Assert.False(Resources.Load<SceneObject>(NodeTemplates.Light)!.Active);
        Assert.NotNull(Tovix.Platform.Templates.Make(NodeTemplates.FlatQuad, null));
    });

    // The background plate and its collider grow with the title.
    [Fact]
    public void A_notes_plate_fits_its_title() => Stage.Run(() =>
    {
        NodeTemplates.Register();
        var note = Resources.Load<SceneObject>(NodeTemplates.Note)!.Copy();
        var text = note.Below<TextRenderer>()!;
        text.Text = "Sun";
        // The plate and collider are not resized by the assignment itself, so frames must pass
        // before they are measured.
        Stage.Frames(2);
        var narrow = note.Get<BoxCollider>()!.Size.X;
        text.Text = "Sun behind the mill";
        Stage.Frames(2);
        // The second title has 19 characters against 3, so a factor of two leaves room for margins
        // and letter widths.
        Assert.True(note.Get<BoxCollider>()!.Size.X > 2 * narrow);
        Assert.True(note.Transform.Child("bg")!.Object.Get<MeshRenderer>()!.Mesh!.Bounds.Size.X > text.Extent.X);
    });
}
