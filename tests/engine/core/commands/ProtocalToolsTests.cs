/*
 * Checks the helpers that pack commands, store messages in files and convert transforms, colours,
 * layers and poses to and from their messages. A payload travels as an Any inside a Command:
 * PackCmd wraps it, Decode reads the command, and Unpack takes out the typed message or logs an
 * error and gives null. WriteMsgToFile and ReadMsgFromFile do the same job for files and report
 * failure by false or null. The helpers are static and answer at once, so no frames are needed
 * here.
 */
using System.Numerics;
using Google.Protobuf;
using Google.Protobuf.WellKnownTypes;
using Tovix.Platform;
using Tovix3;
using Tovix3.Tools;
using Xunit;

namespace Tovix.Tests;

public sealed class ProtocalToolsTests : IDisposable
{
    /// <summary>
    /// xUnit builds a new instance for each test and disposes it afterwards, so each test starts
    /// with an empty folder of its own.
    /// </summary>
    readonly string folder = Directory.CreateTempSubdirectory("tovix-").FullName;

    public void Dispose() => Directory.Delete(folder, recursive: true);

    [Fact]
    public void A_packed_command_reaches_its_handler_whole()
    {
        // Without a payload only the method number is written.
        Assert.Equal([0x08, 0x04], ProtocalTools.PackCmd(Method.InitComplete));

        var bytes = ProtocalTools.PackCmd(Method.SelectObject, new SelectObject { Object = 5, NType = NodeType.Prop });
        var command = ProtocalTools.Decode<Command>(bytes);

        Assert.Equal(Method.SelectObject, command.Main);
        Assert.Equal("type.googleapis.com/tovix3.SelectObject", command.Details.TypeUrl);
        Assert.Equal(new SelectObject { Object = 5, NType = NodeType.Prop }, ProtocalTools.Unpack<SelectObject>(command.Details, "Test"));
    }

    [Fact]
    public void A_payload_that_is_missing_or_something_else_gives_null()
    {
        LoggedErrors.Expect("without its SelectObject", "in place of SelectObject", "damaged SelectObject");
        Assert.Null(ProtocalTools.Unpack<SelectObject>(null, "Test"));
        Assert.Null(ProtocalTools.Unpack<SelectObject>(new Any(), "Test"));
        Assert.Null(ProtocalTools.Unpack<SelectObject>(Any.Pack(new UnSelectObject { Object = 5 }), "Test"));
        Assert.Null(ProtocalTools.Unpack<SelectObject>(new Any
        {
            TypeUrl = "type.googleapis.com/tovix3.SelectObject",
            Value = ByteString.CopyFrom(0x08),   // a field that ends before its value
        }, "Test"));
        // A message with nothing but default values packs to zero bytes. Its type URL is still
        // there, so it must not be taken for a missing payload.
        Assert.NotNull(ProtocalTools.Unpack<SelectObject>(Any.Pack(new SelectObject()), "Test"));
    }

    [Fact]
    public void Non_finite_numbers_are_found_at_any_depth()
    {
        LoggedErrors.Expect("in its ConstraintInfo", "in its TovixLayer2D");
        static Any Constraints(float offset) => Any.Pack(new ConstraintInfo
        {
            Nodes =
            {
                new ConstraintNode(),
                new ConstraintNode { Sliders = { new ConstraintSlider { PosOffset = new() { Y = offset } } } },
            },
        });
        // The offset lies at Nodes[1].Sliders[0].PosOffset.Y, so the check has to pass through
        // lists and nested messages. Size counts as well: -1e6 is accepted, while 1e30 is refused
        // although it is finite.
        Assert.NotNull(ProtocalTools.Unpack<ConstraintInfo>(Constraints(-1e6f), "Test"));
        foreach (var invalid in (float[])[float.NaN, float.NegativeInfinity, 1e30f])
            Assert.Null(ProtocalTools.Unpack<ConstraintInfo>(Constraints(invalid), "Test"));

        // A recursive message type.
        static Any Layers(float opacity) =>
            Any.Pack(new TovixLayer2D { Nodes = { new TovixLayer2D { Nodes = { new TovixLayer2D { Opacity = opacity } } } } });
        // The opacity sits on the third level of layers. The type contains itself, so the search
        // has to follow the data and not just unfold the type.
        Assert.NotNull(ProtocalTools.Unpack<TovixLayer2D>(Layers(1), "Test"));
        Assert.Null(ProtocalTools.Unpack<TovixLayer2D>(Layers(float.NaN), "Test"));
    }

    [Fact]
    public void Names_are_those_of_the_schema()
    {
        // The generated C# names change the case of the schema's names, as in GetIkfkdata. A value
        // without a name gives its number.
        Assert.Equal("GetIKFKData", ProtocalTools.NameOf(Method.GetIkfkdata));
        Assert.Equal("CameraAO", ProtocalTools.NameOf(EditCameraPostEffects.Types.MsgType.CameraAo));
        Assert.Equal("86", ProtocalTools.NameOf((Method)86));
    }

    [Fact]
    public void A_file_holds_exactly_its_message()
    {
        var path = Path.Combine(folder, "scene");
        var scene = new TovixScene { ArchiveUUID = "a", Nodes = { new ArchiveNode { Name = "chair" } } };
        // The old file is longer than the new message, so any tail left over from it would show in
        // the comparison of bytes.
        File.WriteAllBytes(path, new byte[10_000]);

        Assert.True(ProtocalTools.WriteMsgToFile(path, scene));

        Assert.Equal(scene.ToByteArray(), File.ReadAllBytes(path));
        Assert.Equal(scene, ProtocalTools.ReadMsgFromFile<TovixScene>(path));
        // No temporary file may stay beside the result.
        Assert.Single(Directory.GetFileSystemEntries(folder));
    }

    [Fact]
    public void A_failed_write_returns_false_and_keeps_the_old_file()
    {
        LoggedErrors.Expect("could not be written");
        var missing = Path.Combine(folder, "missing", "scene");
        Assert.False(ProtocalTools.WriteMsgToFile(missing, new TovixScene()));
        // The missing parent folder is not created on the way.
        Assert.False(Directory.Exists(Path.GetDirectoryName(missing)));

        var occupied = Path.Combine(folder, "occupied");   // by a folder, which no file can replace
        Directory.CreateDirectory(occupied);
        File.WriteAllText(Path.Combine(occupied, "kept"), "old");
        Assert.False(ProtocalTools.WriteMsgToFile(occupied, new TovixScene()));
        Assert.Equal("old", File.ReadAllText(Path.Combine(occupied, "kept")));
        // The one entry is `occupied` itself: neither failed attempt left anything behind.
        Assert.Single(Directory.GetFileSystemEntries(folder));
    }

    [Fact]
    public void Reading_tells_an_empty_file_from_a_missing_or_damaged_one()
    {
        LoggedErrors.Expect("Cant Find", "holds no TovixScene");
        var path = Path.Combine(folder, "scene");
        Assert.Null(ProtocalTools.ReadMsgFromFile<TovixScene>(path));

        File.WriteAllBytes(path, []);
        // Zero bytes are a valid encoding of a message with default values, so the result is an
        // empty scene and not null.
        Assert.Equal(new TovixScene(), ProtocalTools.ReadMsgFromFile<TovixScene>(path));

        // 0x7F announces 127 bytes, but only one follows.
        File.WriteAllBytes(path, [0x0A, 0x7F, 0x00]);   // a string longer than the file
        Assert.Null(ProtocalTools.ReadMsgFromFile<TovixScene>(path));
    }

    [Fact]
    public void A_transform_round_trips_exactly_and_a_bad_one_changes_nothing()
    {
        var from = new SceneObject("from").Transform;
        from.LocalPosition = new(1, -2, 0.1f);
        // 0.01 + 0.04 + 0.09 + 0.81 = 0.95, so this is not a unit quaternion. The target must
        // still end up with exactly what the source holds.
        from.LocalRotation = new(0.1f, 0.2f, 0.3f, 0.9f);
        from.LocalScale = new(2, 3, 4);
        var to = new SceneObject("to").Transform;
        var node = ProtocalTools.ArchiveLocalTransform(from);

        var broken = node.Clone();
        broken.Scale = null;
        Assert.Throws<InvalidDataException>(() => ProtocalTools.SetLocalTransform(broken, to));
        broken = node.Clone();
        broken.Rotation.Z = float.NaN;
        Assert.Throws<InvalidDataException>(() => ProtocalTools.SetLocalTransform(broken, to));
        // The position was valid in both broken nodes, yet it was not applied: the whole node is
        // checked before anything is written.
        Assert.Equal(Vector3.Zero, to.LocalPosition);

        ProtocalTools.SetLocalTransform(node, to);
        Assert.Equal((from.LocalPosition, from.LocalRotation, from.LocalScale), (to.LocalPosition, to.LocalRotation, to.LocalScale));
    }

    [Fact]
    public void Colours_are_truncated_and_never_clamped()
    {
        // Each channel is multiplied by 255 and cut towards zero: 127.5 gives 127, 254.745 gives
        // 254 and -25.5 gives -25.
        Assert.Equal(new Color256 { R = 127, G = 254, B = 255, A = -25 }, ProtocalTools.Color32ToColor256(new(0.5f, 0.999f, 1, -0.1f)));
        Assert.Equal(new Vector4(255, 128, 0, 255), ProtocalTools.Color256ToColor32(new() { R = 255, G = 128, A = 255 }));
        // Since the way back truncates, a product just below a whole number would lose one step.
        // The loop proves that none of the 256 values does.
        for (var i = 0; i < 256; i++)
        {
            var color = new Color256 { R = i, G = 255 - i, B = i, A = i };
            Assert.Equal(color, ProtocalTools.Color32ToColor256(ProtocalTools.Color256ToColor(color)));
        }
    }

    [Fact]
    public void Layers_have_bounds_and_are_visited_parents_first()
    {
        // The mask is a list of x, y pairs: (10, 20), (30, 5), (0, 40). The smallest corner is (0,
        // 5) and the largest (30, 40), which makes the size 30 x 35.
        Assert.Equal(new Rect(0, 5, 30, 35), ProtocalTools.MaskToRect(new() { Mask = { 10, 20, 30, 5, 0, 40 } }));

        TovixLayer2D Layer(string path, params TovixLayer2D[] nodes) => new() { Path = path, Nodes = { nodes } };
        var seen = "";
        ProtocalTools.ForeachNodes(Layer("r", Layer("a", Layer("1")), Layer("b")), layer => seen += layer.Path);
        // Depth first: the child of "a" comes before its sibling "b". Level by level it would be
        // "rab1".
        Assert.Equal("ra1b", seen);
    }

    [Fact]
    public void A_pose_library_refuses_a_name_twice()
    {
        var item = ProtocalTools.ArchivePoseLibItem("sit", ProtocalTools.ArchiveFrame([new() { Path = "Hips" }]));

        // The library keeps the item itself, not a copy, under its own name.
        Assert.Same(item, ProtocalTools.ArchivePoseLib("chairs", [item]).List["sit"]);
        Assert.Throws<ArgumentException>(() => ProtocalTools.ArchivePoseLib("chairs", [item, item]));
    }
}
