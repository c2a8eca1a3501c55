/*
 * Covers the small tools and probe scenes: folder copying, image kernels, saving pictures, the
 * light panel, the line of sight and a pose library. The folder tests work on a fresh random
 * directory and need no running engine, so they do without Run. The others open a lab entry and
 * act through its fields, sliders or captions.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix3;
using Tovix3.Probes;
using Xunit;

namespace Tovix.Tests;

public sealed class ProbeTests : EngineTest
{
    static string MakeTree()
    {
        // The random parent keeps runs apart, while the folder itself has the fixed name "source"
        // that the tests expect below the destination.
        var source = Directory.CreateDirectory(Path.Combine(Paths.Data, Path.GetRandomFileName(), "source")).FullName;
        Files.Write($"{source}/a.txt", "a");
        Files.Write($"{source}/inner/b.txt", "b");
        return source;
    }

    [Fact]
    public void A_folder_is_copied_over_its_earlier_copy()
    {
        var source = MakeTree();
        Files.Write($"{source}2/source/inner/b.txt", "old");
        // The copy lands in a folder named after the source inside the destination, so it meets
        // the old b.txt and must replace it.
        Utils.CopyDirectory(source, source + "2");
        Assert.Equal("a", File.ReadAllText($"{source}2/source/a.txt"));
        Assert.Equal("b", File.ReadAllText($"{source}2/source/inner/b.txt"));
    }

    /// <summary>
    /// The source itself, a folder inside it, a link that leads back to it, and its parent. Copying
    /// into the parent would give parent/source, which is the source again.
    /// </summary>
    [Theory]
    [InlineData("source"), InlineData("source/inner/"), InlineData("link"), InlineData(".")]
    public void A_folder_is_not_copied_into_itself(string destination)
    {
        var source = MakeTree();
        Directory.CreateSymbolicLink($"{source}/../link", source);
        Assert.Throws<IOException>(() => Utils.CopyDirectory(source, $"{source}/../{destination}"));
        // Still a.txt, inner and inner/b.txt: nothing was written before the refusal.
        Assert.Equal(3, Directory.GetFileSystemEntries(source, "*", SearchOption.AllDirectories).Length);
    }

    [Fact]
    public void The_kernels_blend_and_mask_and_each_result_gets_a_file_of_its_own() => Run(() =>
    {
        var test = Lab.Open("kernels").Get<Test>()!;
        Frames();
        Assert.NotNull(test.Get<Volume>()!.Profile?.Find<Vignette>());

        test.a = new(new Pixels(1, 1, [255, 128, 0, 255]));
        test.b = new(new Pixels(1, 1, [128, 128, 128, 255]));
        test.blendMode = Test.Mode.kMultiply;
        test.BlendMode();
        // Multiplying (1, 0.5, 0) by 0.5 gives (0.5, 0.25, 0). The tolerance allows for 128/255
        // being slightly more than a half. The 1 by 1 inputs are stretched over a larger result.
        Assert.True(Vector4.Distance(new(0.5f, 0.25f, 0, 1), test.img.Texture!.Read()[900, 900]) < 0.01f);

        test.CreateMask();
        var mask = test.img.Texture.Read();
        Assert.Equal((1, 0), (mask[100, 400].X, mask[400, 400].X));

        var album = Directory.CreateDirectory(Paths.Pictures + "/Tovix Captures");
        // The album may already hold pictures, so only the increase is checked. Two saves in quick
        // succession must not share a file name.
        var count = album.GetFiles().Length;
        PlatformTools.SavePicToMedia(test.img.Texture);
        PlatformTools.SavePicToMedia(test.a);
        Assert.Equal(count + 2, album.GetFiles("Tovix_Capture*.png").Length);
        Assert.Empty(Directory.GetFiles(Paths.Pictures));
    });

    [Fact]
    public void A_picture_is_not_saved_without_access_to_the_pictures_folder() => Run(() =>
    {
        var pictures = Paths.Pictures;
        // A path that names a file cannot hold an album folder, so saving has to fail. The path is
        // shared by other tests and is put back in the finally block.
        Paths.Pictures = Paths.Data + "/a file, not a folder";
        File.WriteAllText(Paths.Pictures, "");
        try { Assert.False(PlatformTools.SavePicToMedia(Texture.White)); }
        finally { Paths.Pictures = pictures; }
    });

    [Fact]
    public void The_light_panel_moves_a_light_only_with_its_sliders() => Run(() =>
    {
        var lab = Lab.Open("test-lights");
        Frames(5);
        var panel = lab.Object.Below<LightPanel>()!;
        var sliders = lab.Object.AllBelow<Slider>();
        var light = SceneObject.Find("light1")!.Transform;
        panel.OnChangeLight(1);
        var turn = sliders[1].Value;
        Assert.Equal(light.Euler.Y, turn, 0.01f);

        sliders[0].Value = 120;
        // Beyond 90 degrees a rotation can be read back as different angles, so the panel has to
        // keep the slider values instead of asking the light.
        sliders[0].Value = 130;
        panel.OnChangeLight(9);
        // After light 9 is chosen, this slider must no longer turn light1, whose Y angle stays at
        // the value of turn.
        sliders[1].Value = 10;
        Assert.True(Maths.Angle(Maths.FromEuler(new(130, turn, 0)), light.Rotation) < 0.1f);
    });

    [Fact]
    public void A_transform_survives_a_pose_library_and_its_copies_can_be_removed() => Run(() =>
    {
        var lab = Lab.Open("probes");
        var sight = lab.Get<LineOfSightTest>()!;
        Frames(2);
        // A dot product near 1 means that the camera looks straight at the target.
        Assert.True(Vector3.Dot(sight.cameraTran.Forward, Maths.Normal(sight.tarTran.Position - sight.cameraTran.Position)) > 0.999f);

        for (var i = 0; i < 3; i++) Press("Copy the ball through a pose library");
        Assert.Equal(sight.tarTran.LocalToWorld, lab.Transform.Child("copy")!.LocalToWorld);
        Press("Let one copy remove itself");
        Assert.Equal(2, lab.Transform.Children.Count(static child => child.Object.Name == "copy"));
        Press("Delete all copies");
        Assert.Null(lab.Transform.Child("copy"));
        // Deleting the copies must spare the ball they were made from.
        Assert.True(sight.tarTran.Alive());

        static void Press(string caption)
        {
            UiTree.Tap(caption);
            Frames(5);
        }
    });
}
