/*
 * Pins down, with worked values, what the engine's helpers return: slider and angle conversion,
 * transform paths, ids, checksums, cache paths, stored dictionaries, texture scaling, the outline
 * flash and curves. The tests do not build on each other, and most call a helper and compare its
 * result directly. The texture and outline tests go through Run, and the outline test also needs
 * Frames, because the flash ends only as frames pass. Where a helper logs an error, the test
 * announces its text to LoggedErrors first.
 */
using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix3;
using Tovix3.DataTypes;
using Xunit;

namespace Tovix.Tests;

public sealed class CoreToolsTests : EngineTest
{
    /// <summary>
    /// The slider runs from 0 to 100 and is clamped: 150 gives max, -5 gives min, and 50 gives the
    /// middle, 15.
    /// </summary>
    [Theory]
    [InlineData(150, 10, 20, 20)]
    [InlineData(-5, 10, 20, 10)]
    [InlineData(50, 10, 20, 15)]
    public void Sliders_become_values(float x, float min, float max, float value) => Assert.Equal(value, TovixUtils.ToLerp(x, min, max));

    /// <summary>
    /// 1 of 8 is 12.5 and becomes 12, 3 of 8 is 37.5 and becomes 38. A value above max stops at
    /// 100, and a range of no width gives 0 instead of a division by zero.
    /// </summary>
    [Theory]
    [InlineData(1, 0, 8, 12)]   // rounds half to even
    [InlineData(3, 0, 8, 38)]
    [InlineData(9, 0, 8, 100)]
    [InlineData(5, 5, 5, 0)]
    public void Values_become_sliders(float x, float min, float max, int slider) =>
        Assert.Equal(slider, TovixUtils.ToOneHundredInt(x, min, max));

    /// <summary>
    /// The overload decides: 3 of 8 is 37 with an int and 37.5 with a float. A reversed range works
    /// too: (6 - 8) / (0 - 8) is 0.25, hence 25.
    /// </summary>
    [Fact]
    public void Integer_values_are_truncated() =>
        Assert.Equal(
            (37, 37.5f, 25),
            (TovixUtils.ToOneHundred(3, 0, 8), TovixUtils.ToOneHundred(3f, 0, 8), TovixUtils.ToOneHundred(6, 8, 0)));

    /// <summary>
    /// Angles above 180 are shown as negative ones, so 330 becomes -30, while 180 itself stays. A
    /// rotation has several sets of angles, and the one that was entered has to come back.
    /// </summary>
    [Theory]
    [InlineData(330, 0, 0, -30, 0, 0)]
    [InlineData(0, 200, 0, 0, -160, 0)]
    [InlineData(170, 20, 0, 170, 20, 0)]
    [InlineData(0, 180, 90, 0, 180, 90)]
    [InlineData(0, 20, 90, 0, 20, 90)]
    [InlineData(0, 20, 270, 0, 20, -90)]
    public void Display_angles_are_signed_degrees(float x, float y, float z, float readX, float readY, float readZ)
    {
        var item = new SceneObject().Transform;
        item.LocalEuler = new(x, y, z);
        Assert.Equal(new(readX, readY, readZ), TovixUtils.GetInpectorEulers(item));
    }

    [Fact]
    public void Display_angles_describe_the_same_rotation()
    {
        var item = new SceneObject().Transform;
        for (var x = -175; x <= 180; x += 35)
            for (var y = -160; y <= 180; y += 40)
                for (var z = -170; z <= 180; z += 50)
                {
                    item.LocalEuler = new(x, y, z);
                    var before = item.LocalRotation;
                    // The displayed angles are written back and the rotations compared, since
                    // different angles can describe the same rotation.
                    item.LocalEuler = TovixUtils.GetInpectorEulers(item);
                    Assert.InRange(Maths.Angle(before, item.LocalRotation), 0, 2);   // whole degrees
                }
    }

    [Fact]
    public void The_highest_common_transform_is_found()
    {
        var top = new SceneObject("top").Transform;
        var middle = new SceneObject("middle", top).Transform;
        var a = new SceneObject("a", middle).Transform;
        var b = new SceneObject("b", middle).Transform;
        // Each entry maps a transform to its candidates. The order within a list does not matter:
        // `top` wins because both lists hold it and it lies highest. Below, b lacks `top`, which
        // leaves `middle`.
        Assert.Same(top, TovixUtils.GetComParent(new() { [a] = [middle, top], [b] = [top, middle] }));
        Assert.Same(middle, TovixUtils.GetComParent(new() { [a] = [middle, top], [b] = [middle] }));
        Assert.Null(TovixUtils.GetComParent(new() { [a] = [a], [b] = [b] }));
        Assert.Null(TovixUtils.GetComParent([]));
        // The path leaves out the given parent, is empty for the parent itself, and starts at the
        // root when the parent is null.
        Assert.Equal(("middle/a", "", "top/middle/a"),
            (TovixUtils.GetPathNameInParent(a, top), TovixUtils.GetPathNameInParent(a, a), TovixUtils.GetPath(a, null)));
        Assert.Same(b, TovixUtils.FindDeepChild(top, "b"));
    }

    [Fact]
    public void The_lowest_free_id_is_allocated_first()
    {
        var ids = new IdIndexDic();
        ids.AddId(3);
        // 3 is taken already, so the fourth id is 4. Once 1 is released it is handed out again
        // before 5. Each category counts for itself.
        Assert.Equal([0, 1, 2, 4], [ids.GetId(), ids.GetId(), ids.GetId(), ids.GetId()]);
        ids.RemoveId(1);
        Assert.Equal([1, 5], [ids.GetId(), ids.GetId()]);
        Assert.Equal(0, ids.GetId(category: 1));
    }

    [Fact]
    public void Checksums_are_written_as_the_servers_do()
    {
        // For a string the result is the middle 16 of the 32 hex digits, in upper case.
        Assert.Equal("3CD24FB0D6963F7D", DataTools.GetMD5("abc"));
        // For bytes it is the whole hash in lower case, but each byte is written without a leading
        // zero: the second byte, 01, becomes "1", which leaves 31 digits. Padding it would change
        // the checksum.
        Assert.Equal("90150983cd24fb0d6963f7d28e17f72", DataTools.GetMD5("abc"u8.ToArray()));
    }

    /// <summary>
    /// A name that climbs out of the folder gives an empty path and a logged error; an empty name
    /// gives the folder itself.
    /// </summary>
    [Theory]
    [InlineData("actor/12", "/file_cache/android/actor/12")]
    [InlineData("", "/file_cache/android/")]
    [InlineData("../../secret", null)]
    public void Downloads_stay_in_their_folder(string name, string? end)
    {
        if (end == null) LoggedErrors.Expect(name);
        Assert.Equal(end == null ? "" : Paths.Data + end, PathTools.GetFileCache(name));
    }

    [Fact]
    public void All_files_below_a_folder_are_listed()
    {
        LoggedErrors.Expect("路径出错:no folder in here");
        var folder = Paths.Data + "/listed";
        Assert.False(PathTools.CheckFileExist(folder + "/sub/y.png"));   // creates the folder
        foreach (var name in new[] { "x.png", "sub/y.png", "sub/.DS_Store" }) File.WriteAllText($"{folder}/{name}", "");
        // The link points back at its own parent. Following it would list the files again and
        // again.
        Directory.CreateSymbolicLink(folder + "/loop", folder);
        Assert.Equal(["x.png", "y.png"], PathTools.GetDirAllFileSystemInfos(folder).Select(f => f.Name).Order());
        PathTools.CheckDirectory("no folder in here");
        Assert.StartsWith("路径出错:no folder in here", Log.Recent[^1].Text);
    }

    [Fact]
    public void Stored_pairs_become_a_map()
    {
        // Of the stored pairs the first "a" wins and the null key is dropped, which leaves 2
        // entries. The constructor used below differs: there the last "a" wins.
        var map = new InspectableDictionary<string, int> { items = [new("a", 1), new("b", 2), new("a", 3), new(null!, 4)] };
        Assert.Equal(2, map.Count);
        Assert.Equal(1, map["a"]);
        map["c"] = 5;
        map["a"] = 6;
        Assert.True(map.Remove("b"));
        Assert.Equal(["a 6", "c 5"], map.items.Select(p => $"{p.Key} {p.Value}"));
        ICollection<KeyValuePair<string, int>> pairs = new InspectableDictionary<string, int>([new("a", 1), new("b", 2), new("a", 3)]);
        // The pair is removed by its key alone, although its value 9 is not the stored 2.
        Assert.True(pairs.Remove(new("b", 9)));
        Assert.Equal([new("a", 3)], pairs);
    }

    [Fact]
    public void Textures_change_their_size() => Run(() =>
    {
        LoggedErrors.Expect("0 x 5");
        static Texture Steps()
        {
            var pixels = new Pixels(4, 4);
            for (var y = 0; y < 4; y++)
                for (var x = 0; x < 4; x++) pixels[x, y] = new(x / 5f, y / 5f, 0, 1);
            return new(pixels);
        }

        var point = Steps();
        TextureTools.Point(point, 2, 2);
        Assert.Equal((2, 2), (point.Width, point.Height));
        // Pixel (1, 1) of 2 x 2 takes source pixel (2, 2), whose red and green are 2 / 5.
        Near(new(0.4f, 0.4f, 0, 1), point.Read()[1, 1]);

        var smooth = Steps();
        TextureTools.Bilinear(smooth, 6, 7);
        Assert.Equal((6, 7), (smooth.Width, smooth.Height));
        // Column 3 of 6 falls on 3 * (4 - 1) / 6 = 1.5, halfway between 0.2 and 0.4.
        Near(new(0.3f, 0, 0, 1), smooth.Read()[3, 0]);

        // ScaleTexture samples differently: 1 / 2 * 4 - 0.5 = 1.5 across and 1 / 4 * 4 - 0.5 = 0.5
        // down, hence 0.3 and 0.1.
        Near(new(0.3f, 0.1f, 0, 1), TextureTools.ScaleTexture(Steps(), 2, 4).Read()[1, 1]);

        // A single pixel has no neighbour to blend with.
        var single = new Texture(new Pixels(1, 1));
        TextureTools.Bilinear(single, 3, 1);
        Assert.Equal(3, single.Width);
        TextureTools.Bilinear(single, 0, 5);
        Assert.Equal(3, single.Width);   // refused and logged

        static void Near(Vector4 wanted, Vector4 found) => Assert.InRange((wanted - found).Length(), 0, 0.005f);
    });

    [Fact]
    public void The_flash_removes_only_its_own_outline() => Run(() =>
    {
        var item = new SceneObject("item");
        var other = new SceneObject("other");
        Material first = new("Lit"), second = new("Lit");
        var renderer = item.Add<MeshRenderer>(r => r.Materials = [first]);
        var neighbour = other.Add<MeshRenderer>(r => r.Materials = [first]);
        ExtTransform.SetHighlightShow(item.Transform);
        ExtTransform.SetHighlightShow(other.Transform);
        var copy = item.Copy();
        // The renderer's own material and two added by the flash.
        Assert.Equal(3, renderer.Materials.Length);
        Frames(60);
        // The base material changes while the outline is on. The end of the flash must take away
        // only its own two; restoring a saved list would bring `first` back.
        renderer.Materials = [second, .. renderer.Materials[1..]];   // changed during the flash
        ExtTransform.SetHighlightShow(item.Transform);
        Frames(40);
        // 100 frames after its start the neighbour's flash is over, while the item's is only 40
        // frames into its second run.
        Assert.Single(neighbour.Materials);
        Assert.Equal(3, renderer.Materials.Length);                  // the flash was restarted
        // The copy was made during the flash but carries no outline.
        Assert.Single(copy.Get<MeshRenderer>()!.Materials);
        Frames(60);
        Assert.Equal([second], renderer.Materials);
        Assert.Null(item.Get<PlayHighlightAnim>());
    });

    [Fact]
    public void A_serializable_dictionary_is_stored_as_two_lists_and_ignores_surplus_keys()
    {
        // The key 9 has no value beside it, so it is dropped and is missing when the map is
        // written again.
        var map = Json.Read<SerializableDictionary<int, string>>("""{"_keys":[3,7,9],"_values":["a","b"]}""")!;
        Assert.Equal("b", map[7]);
        Assert.Equal("""{"_keys":[3,7],"_values":["a","b"]}""", Json.Write(map));
    }

    [Fact]
    public void A_quadratic_curve_stops_at_its_end_but_its_tangent_extrapolates()
    {
        Vector3[] p = [new(0, 0, 0), new(1, 2, 0), new(2, 0, 0)];
        // 0.25 * p0 + 0.5 * p1 + 0.25 * p2 = (1, 1, 0).
        Assert.Equal(new(1, 1, 0), TovixUtils.GetPoint(p[0], p[1], p[2], 0.5f));
        Assert.Equal(p[2], TovixUtils.GetPoint(p[0], p[1], p[2], 1.5f));
        // 2 * (1 - 1.5) * (1, 2) + 2 * 1.5 * (1, -2) = (-1, -2) + (3, -6). With t stopped at 1 it
        // would be (2, -4).
        Assert.Equal(new(2, -8, 0), TovixUtils.GetFirstDerivative(p[0], p[1], p[2], 1.5f));
    }
}
