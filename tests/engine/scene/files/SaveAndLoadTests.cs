/*
 * Checks scene files from end to end: scenes are built by commands or direct calls, saved, loaded
 * and compared with what was there before. Many tests also read the saved file as a TovixScene
 * message, damage or age some records, write it back and load that. Loading replaces the node
 * objects, so the tests look nodes up again by name or type afterwards, mostly through Named and
 * All. Errors that a test provokes are announced through LoggedErrors before the step that logs
 * them. Together the tests fix one rule: a record that cannot be restored is skipped in the scene
 * but kept in the file.
 */
using System.Numerics;
using Google.Protobuf;
using RuruzAdi;
using Tovix.Platform;
using Tovix3;
using Tovix3.Native;
using Xunit;
using Any = Google.Protobuf.WellKnownTypes.Any;

namespace Tovix.Tests;

public sealed class SaveAndLoadTests : SceneFileTest
{
    /// <summary>Builds a scene with parenting, nested and moved groups, a non-uniformly scaled parent, locks and a hidden node.</summary>
    static void BuildComplexScene()
    {
        AssetsCom.Get.AddScene("room", -1);
        var table = AddProp("pro/table", new(1, 0, 0), "table");
        // Turned and unevenly scaled, so that its child "on table" gets a transform that is hard
        // to rebuild from world values alone.
        table.Transform.Euler = new(0, 30, 10);
        table.Transform.LocalScale = new(2, 1, 0.5f);
        AddProp("pro/ball", new(1, 0.8f, 0.2f), "on table").Transform.SetParent(table.Transform);
        Named("on table").Transform.Euler = new(20, 50, 0);

        var inner = Node<ArchiveGroup>(AssetsCom.Get.AddGroup());
        inner.AddToGroup(AddProp("pro/chair", new(-1, 0, 0), "inner chair"));
        inner.AddToGroup(AddProp("pro/chair", new(-2, 0, 0), "locked chair"));
        var outer = Node<ArchiveGroup>(AssetsCom.Get.AddGroup());
        outer.AddToGroup(inner);
        outer.AddToGroup(AddProp("pro/lamp", new(-3, 0, 1), "lamp"));
        outer.AddToGroup(AddProp("pro/ball", new(-3, 1.5f, 1), "on lamp"));
        Named("on lamp").Transform.SetParent(Named("lamp").Transform);
        // The group moves after its members have joined, so their final places differ from the
        // ones they were added at.
        outer.Transform.Position = new(0, 1, 3);
        outer.Transform.Euler = new(0, 45, 0);

        Named("locked chair").SetIsLock(true);
        AddProp("pro/sword", new(0, 2, 0), "hidden").SetArchiveActive(false, isHideInDisplayLayer: false);
        // A reference by index, which has to follow the lamp when nodes are renumbered.
        Named("table").tranInfo.AlignIndex = Named("lamp").index;
        var locator = AssetsCom.Get.AddLocator()!;
        locator.Object.Name = "locator";
        locator.Transform.Position = new(3, 3, 3);

        var path = Node<ArchivePath>(AssetsCom.Get.AddPath());
        foreach (var point in (Vector3[])[new(1, 0, 1), new(4, 0, 1), new(4, 0, 5)]) path.AddPoint(point);
        path.Transform.Position = new(0, 0.3f, 0);
        path.Transform.Euler = new(0, 33, 0);
        Send(Method.OperNote3D, new OperNote3D { Title = "note", Des = "text" });
        foreach (var kind in Enum.GetValues<TXLightType>())
        {
            var lamp = Node<ArchiveLight>(AssetsCom.Get.AddLight(kind)).thisLight;
            // Uneven fractions, so that a conversion that loses digits shows up when the files are
            // compared.
            lamp.Intensity = 1.234f;
            lamp.Range = 3.21f;
            lamp.OuterAngle = 56.7f;
        }
    }

    /// <summary>
    /// Takes world positions and scales by name. ToDictionary throws on a repeated key, so the
    /// props in such a test need different names.
    /// </summary>
    static Dictionary<string, (Vector3, Vector3)> PropPlacements() =>
        All<ArchiveProp>().ToDictionary(static n => n.Object.Name, static n => (n.Transform.Position, n.Transform.WorldScale));

    [Fact]
    public void The_lens_that_came_with_a_background_is_the_same_after_loading() => Run(() =>
    {
        Send(Method.AddScene, new AddScene { Id = "square", Path = "bg/square" });
        Frames(3);
        var view = LayerCom.Get.cameraDeputy;
        var before = new Vector3(view.FieldOfView, view.Near, view.Far);
        SaveAndReload();
        Send(Method.SetCamera, new SetCamera { Id = "c_0" });
        Frames();
        // Fetched again, since the camera object may be another one after the load.
        view = LayerCom.Get.cameraDeputy;
        Near(before, new(view.FieldOfView, view.Near, view.Far), 0.01f);
    });

    [Fact]
    public void A_complex_scene_survives_save_and_load() => Run(() =>
    {
        BuildComplexScene();
        Send(Method.AddScene, new AddScene { Id = "square", Path = "bg/square" });
        Frames();
        var before = PropPlacements();
        // Error code 0 stands for a successful save.
        Assert.Equal(0, Save(File()).ErrCode);
        Load(File());

        AssertPlacements(before);
        // Parents are compared as objects, as an equal world position alone would not show that
        // the hierarchy came back.
        Assert.Same(Named("table").Transform, Named("on table").Transform.Parent);
        Assert.Same(Named("lamp").Transform, Named("on lamp").Transform.Parent);
        // Compares with the index the lamp has now, not the one it had before saving.
        Assert.Equal(Named("lamp").index, Named("table").tranInfo.AlignIndex);
        Assert.False(Named("hidden").Object.ActiveInScene);
        Assert.True(Named("locked chair").tranInfo.IsLock);
        // A lock takes effect by disabling the colliders, so restoring the flag alone would not be
        // enough.
        Assert.All(Named("locked chair").Object.AllBelow<Collider>(), static c => Assert.False(c.Enabled));
        Assert.All(Named("inner chair").Object.AllBelow<Collider>(), static c => Assert.True(c.Enabled));
        Assert.Equal(["c_0", "c_1"], All<ArchiveCamera>().Select(static c => c.Object.Name).Order());
        Assert.Equal("square_parent", All<ArchiveScene>().First(static s => s.filePath != "").Object.Name);

        Save(File("again"));
        Load(File("again"));
        Save(File("third"));
        // These files come from the first and second loaded scene, so a difference means that
        // values change with each further cycle. The next line compares the scene built by hand
        // with its first reload.
        AssertEqualIgnoringIndexes(Read(File("again")), Read(File("third")));
        AssertEqualIgnoringIndexes(Read(File()), Read(File("again")));
    });

    /// <summary>
    /// Compares nodes and GI settings as text. Other fields of the scene, such as BaseIndex, are
    /// left out. It changes the messages passed in, so callers hand over freshly read ones.
    /// </summary>
    static void AssertEqualIgnoringIndexes(TovixScene a, TovixScene b)
    {
        Assert.Equal(Normalize(a), Normalize(b));

        // Renumbers the nodes and rounds away floating-point noise.
        static string[] Normalize(TovixScene scene)
        {
            var next = 0;
            NodeNumbers.Renumber(scene.Nodes, () => ++next, isSelfContained: true);
            // Visit also reaches the members of groups, which a loop over the top level would
            // miss.
            NodeNumbers.Visit(scene.Nodes, static n =>
            {
                foreach (var p in (ReadOnlySpan<Position>)[n.Root.Position, n.Root.Rotation, n.Root.Scale])
                {
                    p.X = Round(p.X);
                    p.Y = Round(p.Y);
                    p.Z = Round(p.Z);
                    p.W = Round(p.W);
                }
            });
            return [.. scene.Nodes.Select(static n => n.ToString()), .. scene.GiSettings.Select(static s => s.ToString())];
        }

        // Adding zero turns negative zero into zero. Otherwise -0.0001 would round to -0, which is
        // written differently from 0.
        static float Round(float value) => MathF.Round(value, 3) + 0f;
    }

    static void AssertPlacements(Dictionary<string, (Vector3, Vector3)> expected)
    {
        var actual = PropPlacements();
        // Names are compared first, so that a lost or extra prop is reported as such and not as a
        // failed lookup.
        Assert.Equal(expected.Keys.Order(), actual.Keys.Order());
        foreach (var (name, (position, scale)) in expected)
        {
            Near(position, actual[name].Item1);
            Near(scale, actual[name].Item2);
        }
    }

    // Groups, lights and cameras carry numbers. Deleted ones leave gaps, and copies get numbers of their own.
    [Fact]
    public void Numbered_names_survive_save_and_load() => Run(() =>
    {
        // Filled in threes: places 0, 3, 6 and 9 are groups, 1, 4, 7 and 10 lights, and 2, 5, 8
        // and 11 cameras.
        var added = new List<ArchiveBase>();
        for (var i = 0; i < 4; i++)
        {
            added.Add(Node<ArchiveGroup>(AssetsCom.Get.AddGroup()));
            added.Add(Node<ArchiveLight>(AssetsCom.Get.AddLight(TXLightType.Spot)));
            added.Add(Node<ArchiveCamera>(AssetsCom.Get.AddCamera(ArchiveCamera.indexDic.GetId())));
        }
        ((ArchiveGroup)added[9]).AddToGroup(added[0]);   // so that they are restored in a different order
        // Deletes the second group, light and camera (places 3 to 5), which leaves a gap in each
        // numbering.
        foreach (var node in added[3..6]) node.Delete();
        Frames(2);
        // Copies the last group, light and camera. The group now contains the first group, so its
        // copy brings a nested one that needs a name too.
        foreach (var node in added[9..]) Assert.NotNull(AssetsCom.Get.CopyAsset(node));
        var names = Names();
        Assert.Equal(names.Distinct(), names);
        SaveAndReload();
        Assert.Equal(names, Names());
        // A second cycle catches names that change just when an already loaded scene is saved.
        SaveAndReload();
        Assert.Equal(names, Names());

        static string[] Names() =>
            [.. All<ArchiveBase>().Where(static node => node is not ArchiveScene).Select(static node => node.Object.Name).Order()];
    });

    [Fact]
    public void A_file_without_exact_local_transforms_places_nodes_in_the_world() => Run(() =>
    {
        BuildComplexScene();
        var placements = PropPlacements();
        Save(File());
        var older = Read(File());
        // Makes sure that the file has exact local transforms at all, as removing nothing would
        // prove nothing.
        Assert.Contains(older.Nodes, static node => node.Local != null);
        // With Local gone, the nodes have to be placed by their Root values.
        NodeNumbers.Visit(older.Nodes, static node => node.Local = null);
        Write(File(), older);
        Load(File());
        AssertPlacements(placements);
    });

    [Fact]
    public void Nodes_that_were_added_without_a_path_remember_their_package() => Run(() =>
    {
        string[] paths = ["ch/movable/mira", "pro/chair", "bg/room", "quad/picture"];
        var items = paths.Select(static path => new AssetItem { Id = Path.GetFileName(path), Path = path });
        // Announces the packages with their paths, so that the commands below can name them by Id
        // alone.
        Send(Method.LoadAsset, new LoadAsset { List = { items } });
        Send(Method.AddActor, new AddActor { Id = "mira" });
        Send(Method.AddProp, new AddProp { Id = "chair" });
        Send(Method.AddScene, new AddScene { Id = "room" });
        Send(Method.ModifyQuad, new ModifyQuad { IsNew = true, Is3D = true, Id = "picture", Tex = new() });
        Frames();
        Assert.Equal(0, Save(File()).ErrCode);
        var scene = Read(File());
        // These packages are not loaded yet, as in a new start.
        foreach (var record in scene.Nodes)
            if (record.Package != "") record.Id += " again";
        Write(File(), scene);
        Load(File());
        // The path is still empty, so the figure was found by the package noted in its record.
        Assert.Equal("", Assert.Single(All<ArchiveActor>()).filePath);
        // The bundle is "chair" although the record's Id was changed to "chair again".
        Assert.Equal("chair", Assert.Single(All<ArchiveProp>()).asset!.bundle.Key);
        Assert.Contains(All<ArchiveScene>(), static node => node.asset?.bundle.Key == "room");
        Assert.Single(All<ArchiveQuad>());
        SaveAndReload();
        Assert.Single(All<ArchiveActor>());
    });

    [Fact]
    public void The_host_is_told_what_a_loaded_scene_lacks() => Run(() =>
    {
        AddProp("pro/chair", name: "lost chair");
        Save(File());
        var scene = Read(File());
        var record = scene.Nodes.Single(static node => node.Type == NodeType.Prop);
        // Both the Id and the path in the payload are changed, so that neither leads to the real
        // chair.
        record.Id = "missing";
        record.Ext = Any.Pack(new PropExt { FilePath = "pro/missing" });
        Write(File(), scene);
        LoggedErrors.Expect("missing.txb");
        // Drops earlier messages, so that the answer found below belongs to this load.
        Received.Clear();
        Send(Method.LoadTovixScene, new LoadTovixScene { Path = File() });
        var answer = WaitFor<LoadTovixScene>(Method.LoadTovixSceneFinished);
        // A missing package gives a warning that names the node, while Error stays empty because
        // the rest was loaded.
        Assert.Equal(("", "These objects cannot be read: lost chair"), (answer.Error, answer.Warning));
    });

    [Fact]
    public void A_figure_with_its_hips_at_an_endless_distance_is_kept_out_of_the_scene() => Run(() =>
    {
        Send(Method.AddActor, new AddActor { Id = "mira", Path = "ch/movable/mira" });
        Frames();
        Save(File());
        var scene = Read(File());
        var pose = scene.Nodes.Single(static node => node.Type == NodeType.Actor).Frame;
        // 3e38 is still a finite float, as the largest is about 3.4e38. It overflows once it is
        // added to or multiplied, so checking the stored number for infinity would not find it.
        pose.Nodes.Single(static node => node.Path == "Hips").Position.X = 3e38f;
        Write(File(), scene);
        LoggedErrors.Expect("could not be restored");
        Load(File());
        Assert.Empty(All<ArchiveActor>());
    });

    [Fact]
    public void A_damaged_camera_is_kept_without_adding_one_with_each_save() => Run(() =>
    {
        Save(File());
        var scene = Read(File());
        var camera = scene.Nodes.Single(static node => node.Name == "c_0");
        var ext = camera.Ext.Unpack<VirtualCameraExt>();
        // Damages the payload as well as the Root position below, so neither can stand in for the
        // other.
        ext.Node.TPos.Y = float.PositiveInfinity;
        camera.Ext = Any.Pack(ext);
        camera.Root.Position.X = float.PositiveInfinity;
        Write(File(), scene);
        for (var i = 0; i < 3; i++)
        {
            LoggedErrors.Expect("not finite");
            LoggedErrors.Expect("could not be restored");
            Load(File());
            Save(File());
            // The scene has its two built-in cameras again, while the file holds three records:
            // those two and the damaged one. The count must remain 3 in each round, or files would
            // grow with every save.
            Assert.Equal(["c_0", "c_1"], All<ArchiveCamera>().Select(static node => node.Object.Name).Order());
            Assert.Equal(3, Read(File()).Nodes.Count(static node => node.Type == NodeType.Camera));
        }
    });

    [Fact]
    public void A_loaded_background_restores_its_sky_without_a_second_sun() => Run(() =>
    {
        Send(Method.AddScene, new AddScene { Id = "room", Path = "bg/room" });
        Frames();
        // Counts the suns that shine before saving. The light could come back twice, once with the
        // background's package and once from its own record.
        var suns = SceneObject.All<Light>().Count(static l => l is { Kind: LightKind.Directional, IsOn: true });
        var sky = Drawing.Surroundings.Sky;
        Save(File());
        Load(File());
        Assert.Equal(suns, SceneObject.All<Light>().Count(static l => l is { Kind: LightKind.Directional, IsOn: true }));
        // Expects the very same sky object, not just one that looks alike.
        Assert.Same(sky, Drawing.Surroundings.Sky);
        var background = Read(File()).Nodes.Single(static n => n.Type == NodeType.Scene);
        Assert.Equal("bg/room", SceneExt.Parser.ParseFrom(background.Ext.Value).FilePath);
    });

    [Fact]
    public void The_floor_of_a_newer_background_covers_an_older_one_after_loading_too() => Run(() =>
    {
        Send(Method.AddScene, new AddScene { Id = "square", Path = "bg/square" });
        Send(Method.AddScene, new AddScene { Id = "room", Path = "bg/room" });
        Frames();
        // The older background is now restored after the newer one, so an order taken from the
        // sequence of loading would come out reversed.
        Node<ArchiveGroup>(AssetsCom.Get.AddGroup()).AddToGroup(Background("square"));   // so its record comes last
        AssertOrder();
        SaveAndReload();
        AssertOrder();

        static ArchiveScene Background(string name) => All<ArchiveScene>().First(node => node.filePath == "bg/" + name);
        // Single also demands that all renderers of a background share one order.
        static int Order(string name) =>
            Background(name).Object.AllBelow<Renderer>().Select(static r => r.CoplanarOrder).Distinct().Single();
        static void AssertOrder() => Assert.True(Order("room") > Order("square"));
    });

    [Fact]
    public void A_background_keeps_its_light_under_every_camera() => Run(() =>
    {
        Send(Method.AddScene, new AddScene { Id = "room", Path = "bg/room" });
        Frames();
        // Holds the parameter object and reads its Value anew each time, so the comparisons see
        // the blended result of that moment.
        var tint = Drawing.Volumes.Get<EnvironmentLook>().Tint;
        var roomTint = tint.Value;
        // Makes sure that the room changes the tint at all. With plain white the checks below
        // could pass without it.
        Assert.NotEqual(Vector4.One, roomTint);
        foreach (var camera in (string[])["c_1", "c_0"])
        {
            Send(Method.SetCamera, new SetCamera { Id = camera });
            Frames();
            Assert.Equal(roomTint, tint.Value);
        }
        Save(File());
        Load(File());
        Assert.Equal(roomTint, tint.Value);

        // A camera's own override takes precedence.
        Send(Method.SetCamera, new SetCamera { Id = "c_0" });
        Frames();
        var cameraLook = All<ArchiveCamera>().Single(static c => c.IsCurrent).volumeProfile.Get<EnvironmentLook>();
        // The camera's value counts once its effect is active and the parameter is marked as
        // overridden.
        cameraLook.Active = true;
        cameraLook.Tint.Override = true;
        cameraLook.Tint.Value = Vector4.UnitW;
        Frames();
        Assert.Equal(Vector4.UnitW, tint.Value);
    });

    [Fact]
    public void The_newest_background_sets_the_light_after_undo_and_load_too() => Run(() =>
    {
        var tint = Drawing.Volumes.Get<EnvironmentLook>().Tint;
        Send(Method.AddScene, new AddScene { Id = "room", Path = "bg/room" });
        Frames();
        var room = All<ArchiveScene>().Single();
        var roomTint = tint.Value;
        // The older background goes into a group, so that deleting the group and undoing it
        // creates the room anew, later than the square.
        Select(room);
        Send(Method.EditGroup, new EditGroup());
        Frames(3);
        Send(Method.AddScene, new AddScene { Id = "square", Path = "bg/square" });
        Frames(3);
        var squareTint = tint.Value;
        // The two tints must differ, or the checks below could not tell which background sets the
        // light.
        Assert.NotEqual(roomTint, squareTint);

        Select(All<ArchiveGroup>().Single());
        Send(Method.DelObject);
        Frames(3);
        Undo();
        Assert.Equal(2, All<ArchiveScene>().Count());
        // The square is still the newest background, although the room's object was created last.
        Assert.Equal(squareTint, tint.Value);
        SaveAndReload();
        Assert.Equal(squareTint, tint.Value);
    });

    [Fact]
    public void Ambient_lighting_does_not_drift_over_repeated_saves() => Run(() =>
    {
        AssetsCom.Get.AddDefaultShadowColor(new(0.5f, 0.25f, 0.75f, 1));
        AssetsCom.Get.AddDefaultHDR("dusk");
        // Several rounds, because a small loss with each save would add up.
        for (var i = 0; i < 3; i++)
        {
            Save(File());
            Load(File());
        }
        var environment = Drawing.Surroundings;
        Assert.Equal((AmbientMode.Flat, ReflectionSource.Custom, "dusk"),
            (environment.Ambient, environment.Reflection, environment.CustomReflection!.Name));
        // The colour is stored in steps of 1/255, rounded down: 0.25 × 255 = 63.75 becomes 63.
        // Later rounds must find 63 again and not go down to 62.
        Near(new(127 / 255f, 63 / 255f, 191 / 255f), environment.SkyColor.AsVector3());
        // These stored values must leave both modes as they are.
        ArchiveCom.Get.LoadGI([
            new GIKeyValue { Key = "AmbientMode", StrValue = "7" },
            new GIKeyValue { Key = "DefaultReflectionMode", StrValue = "0" }]);
        Assert.Equal((AmbientMode.Flat, ReflectionSource.Custom), (environment.Ambient, environment.Reflection));

        // Loading without a path gives an empty scene, which brings back the default sky and
        // reflection.
        Send(Method.LoadTovixScene, new LoadTovixScene());
        WaitFor(Method.LoadTovixSceneFinished);
        Frames(5);
        Assert.Equal((AmbientMode.Skybox, ReflectionSource.Skybox), (environment.Ambient, environment.Reflection));
    });

    [Theory]
    [InlineData("missing")]
    [InlineData("empty")]
    [InlineData("text")]
    [InlineData("cut")]
    public void Loading_a_bad_file_keeps_the_current_scene_and_replies(string kind) => Run(() =>
    {
        // A missing file is reported in other words than one whose content cannot be read.
        LoggedErrors.Expect(kind == "missing" ? "Cant Find" : $"{kind} holds no");
        AddProp("pro/chair");
        Save(File());
        var bytes = System.IO.File.ReadAllBytes(File());
        // For "missing" no file is written. "cut" takes the first half of a real scene file, so it
        // starts like a valid one.
        if (kind != "missing") System.IO.File.WriteAllBytes(File(kind), kind switch
        {
            "empty" => [],
            "text" => "Dear diary, this is no scene.\n"u8.ToArray(),
            _ => bytes[..(bytes.Length / 2)],
        });
        var chair = All<ArchiveProp>().Single();
        Load(File(kind));
        // The prop from before the load must still be alive, so the old scene may not be cleared
        // until the new file has been read.
        Assert.True(chair.Alive());
        Assert.Equal(SceneSource.None, ArchiveCom.Get.lastLoad);
        Assert.Equal(0, Save(File("after")).ErrCode);
        // The scene also keeps its own identifier after the failed load.
        Assert.Equal("test", Read(File("after")).ArchiveUUID);
    });

    [Fact]
    public void A_failed_save_reports_an_error_code() => Run(() =>
    {
        LoggedErrors.Expect("could not be written");
        // Tries two paths that cannot be written: one in a folder that does not exist, and one
        // that is itself a folder.
        Assert.Equal(1, Save(Path.Combine(Folder, "no such folder", "a")).ErrCode);
        Assert.Equal(1, Save(Folder).ErrCode);
        // A failed save must not stand in the way of the next one.
        Assert.Equal("test", Save(File()).ArchiveUUID);
    });

    [Fact]
    public void Saves_and_loads_wait_for_the_load_in_progress() => Run(() =>
    {
        AddProp("pro/chair");
        Save(File("one chair"));
        AddProp("pro/table");
        Received.Clear();
        Send(Method.LoadTovixScene, new LoadTovixScene { Path = File("one chair") });
        // Sent with no frame in between, while the load is still under way. Carried out at once,
        // it would save the chair and the table.
        Send(Method.SaveTovixScene, new SaveTovixScene { Path = File("saved at once") });
        Send(Method.LoadTovixScene, new LoadTovixScene { Path = File("saved at once") });
        for (var i = 0; i < 30; i++) Frames();
        // One prop in the file shows that the save waited until the scene with one chair was in
        // place.
        Assert.Single(Read(File("saved at once")).Nodes, static n => n.Type == NodeType.Prop);
        Assert.Single(All<ArchiveProp>());
        // The answers must come in the order of the commands. Other messages in between are
        // filtered out.
        Assert.Equal([Method.LoadTovixSceneFinished, Method.SaveTovixSceneDone, Method.LoadTovixSceneFinished],
            Received.Select(static c => c.Main).Where(static m => m is Method.LoadTovixSceneFinished or Method.SaveTovixSceneDone));
    });

    [Fact]
    public void Unrestorable_records_are_skipped_on_load_and_kept_on_save() => Run(() =>
    {
        // One message for each kind of record that fails with an error below.
        LoggedErrors.Expect("\"truncated\"", "\"figure\"", "\"broken\"", "nowhere.txb");
        var group = Node<ArchiveGroup>(AssetsCom.Get.AddGroup());
        group.AddToGroup(AddProp("pro/chair", new(1, 0, 0), "sits in a group"));
        AddProp("pro/ball", name: "alone");
        AddProp("pro/lamp", name: "well");
        Save(File());
        var scene = Read(File());
        NodeNumbers.Visit(scene.Nodes, static n =>
        {
            if (n.Name is "sits in a group" or "alone")
            {
                n.Id = "nowhere";
                n.Ext = Google.Protobuf.WellKnownTypes.Any.Pack(new PropExt { FilePath = "pro/nowhere" });
            }
        });
        // A type number that the enum does not define, as a newer program could write.
        scene.Nodes.Add(new ArchiveNode { Name = "from the future", Type = (NodeType)99 });
        // Has no transform or payload at all.
        scene.Nodes.Add(new ArchiveNode { Name = "broken", Type = NodeType.Locator });
        var truncated = Google.Protobuf.WellKnownTypes.Any.Pack(new VirtualCameraExt());
        // A single byte that announces the first field, a varint, without the value that should
        // follow, so parsing fails at the end of the data.
        truncated.Value = Google.Protobuf.ByteString.CopyFrom(0x08);
        scene.Nodes.Insert(0, new ArchiveNode { Name = "truncated", Type = NodeType.Camera, Ext = truncated });
        // The same broken bytes under the type name of a figure's payload.
        scene.Nodes.Add(new ArchiveNode { Name = "figure", Type = NodeType.Actor, Ext = new(truncated) { TypeUrl = "/tovix3.ActorExt" } });
        var prop = scene.Nodes.Single(static n => n.Name == "well");
        // Has the intact payload of a prop, but a type that calls for another one.
        scene.Nodes.Add(new ArchiveNode(prop) { Name = "no path", Type = NodeType.Path });
        Write(File(), scene);

        Load(File());
        Assert.Equal("well", All<ArchiveProp>().Single().Object.Name);
        Save(File());
        var kept = Read(File());
        // Lists the top-level records that were kept. The one from the group is missing here on
        // purpose, as it has to stay inside its group, which is checked next.
        Assert.Equal(["alone", "broken", "figure", "from the future", "no path", "truncated"], kept.Nodes
            .Where(static n => n.Id == "nowhere" || (int)n.Type == 99 || n.Name is "broken" or "figure" or "no path" or "truncated")
            .Select(static n => n.Name)
            .Order());
        Assert.Equal("sits in a group", kept.Nodes.Single(static n => n.Type == NodeType.Group).Nodes.Single().Name);
        // A payload that does not fit its type must come back unchanged.
        Assert.Equal(prop.Ext, kept.Nodes.Single(static n => n.Name == "no path").Ext);
        // The comparison has to cope with records whose payload cannot be read, and still notice a
        // change elsewhere in such a record, as the next two lines check.
        Assert.True(SceneComparer.AreSame(kept, kept.Clone()));
        kept.Nodes.Single(static n => n.Name == "figure").Frame = new();
        Assert.False(SceneComparer.AreSame(kept, Read(File())));

        // Kept records belong to the scene they came with. After an empty scene is loaded, they
        // must not turn up in its file.
        Send(Method.LoadTovixScene, new LoadTovixScene());
        Frames(10);
        Save(File());
        Assert.DoesNotContain(Read(File()).Nodes, static n => n.Id == "nowhere");
    });

    [Fact]
    public void Node_locks_are_restored_but_display_layer_locks_are_not() => Run(() =>
    {
        var group = Node<ArchiveGroup>(AssetsCom.Get.AddGroup());
        group.AddToGroup(AddProp("pro/chair", name: "in a locked group"));
        group.SetIsLock(true);
        var layered = AddProp("pro/ball", name: "locked by a layer");
        layered.tranInfo.IsLockInDisplayLayer = true;
        // Clears the node's own lock. The colliders stay off, since the layer's lock alone is
        // enough to disable them.
        layered.SetIsLock(false);
        Assert.All(layered.Object.AllBelow<Collider>(), static c => Assert.False(c.Enabled));
        Save(File());
        Load(File());
        Assert.All(Named("in a locked group").Object.AllBelow<Collider>(), static c => Assert.False(c.Enabled));
        // The layer's lock is not in the file, so after loading just the node's own lock counts,
        // and that is off.
        Assert.All(Named("locked by a layer").Object.AllBelow<Collider>(), static c => Assert.True(c.Enabled));
    });

    [Fact]
    public void Both_built_in_cameras_exist_after_every_load() => Run(() =>
    {
        // A file with no nodes at all, so both cameras have to be added by the load.
        Write(File(), new() { ArchiveUUID = "bare", BaseIndex = 1 });
        Load(File());
        Assert.Equal(["c_0", "c_1"], All<ArchiveCamera>().Select(static c => c.Object.Name));
        Assert.Equal("bare", Save(File("bare saved")).ArchiveUUID);
    });

    [Fact]
    public void A_new_empty_scene_has_two_cameras_and_a_light() => Run(() =>
    {
        Assert.Equal([NodeType.Camera, NodeType.Camera, NodeType.Light], ArchiveCom.Get.SceneTree().Nodes.Select(static n => n.Type));
        Save(File());
        Assert.Equal(3, Read(File()).Nodes.Count);
        Load(File());
        // Leaves out ArchiveScene nodes, so that the count matches the three records of the file.
        Assert.Equal(3, All<ArchiveBase>().Count(static n => n is not ArchiveScene));
        Assert.False(Named("c_1").isSceneChild);
        Assert.True(Named("c_0").isSceneChild);
    });

    [Fact]
    public void A_hidden_prop_is_listed_after_loading_until_it_is_deleted() => Run(() =>
    {
        AddProp("pro/ball", name: "hidden").SetArchiveActive(false, isHideInDisplayLayer: false);
        SaveAndReload();
        Assert.Equal(1, Listed());
        Named("hidden").Delete();
        Assert.Equal(0, Listed());   // although its object lives until the end of the frame

        // Counts props one level below the top of the tree, where nodes in the scene are listed.
        static int Listed() => ArchiveCom.Get.SceneTree().Nodes.SelectMany(static n => n.Nodes).Count(static n => n.Type == NodeType.Prop);
    });

    [Fact]
    public void A_host_that_selects_the_set_of_a_loaded_file_selects_nothing() => Run(() =>
    {
        AddProp("pro/ball", name: "ball");
        SaveAndReload();
        // In single mode the second selection replaces the first, so the ball must no longer be
        // selected when the deletion comes.
        Send(Method.SetSelectionMode, new SetSelectionMode { Mode = SetSelectionMode.Types.SelectionMode.Single });
        Select(Named("ball"));
        // The scene node of the loaded file is not something to select or delete, so DelObject
        // finds nothing to work on.
        Select(All<ArchiveScene>().Single());
        Send(Method.DelObject);
        Frames(2);
        Assert.True(Named("ball").Alive());
    });

    [Fact]
    public void Loading_reports_the_counts_for_each_node() => Run(() =>
    {
        // Writes the records by hand without indexes. Rotation W and the scales must be given,
        // because fields left out of the message read as 0.
        Write(File(), new()
        {
            BaseIndex = 1,
            Nodes = { Enumerable.Range(0, 500).Select(static i => new ArchiveNode
            {
                Type = NodeType.Prop,
                Id = "chair",
                Name = $"chair {i}",
                Root = new() { Position = new() { X = i }, Rotation = new() { W = 1 }, Scale = new() { X = 1, Y = 1, Z = 1 } },
                Ext = Google.Protobuf.WellKnownTypes.Any.Pack(new PropExt { FilePath = "pro/chair" }),
            }) },
        });
        var clock = System.Diagnostics.Stopwatch.StartNew();
        Load(File());
        // The time is logged for information and has no limit, as it depends on the machine.
        Log.Info($"Loading 500 props took {clock.ElapsedMilliseconds} ms");
        Assert.Equal(500, All<ArchiveProp>().Count());
        // Other steps may send this message too, so 500 is a lower bound.
        Assert.True(Received.Count(static c => c.Main == Method.GetProjectInfo) >= 500);
    });

    [Fact]
    public void A_grouped_background_does_not_overwrite_the_edited_sun_or_the_camera() => Run(() =>
    {
        Send(Method.AddScene, new AddScene { Id = "square", Path = "bg/square" });
        Frames();
        var sun = All<ArchiveLight>().Single();
        var edited = sun.GetLightData();
        edited.Intensity = 10;
        edited.Color = new() { R = 255, A = 255 };
        Send(Method.EditLightNode, new EditLightNode { Node = edited });
        // The direction is changed on the transform, separately from the light's data, so both
        // ways of editing are covered.
        sun.Transform.Euler = new(70, 10, 0);
        // Puts the background into a group, so that it is restored as a member and not from the
        // top level.
        Select(All<ArchiveScene>().Single());
        Send(Method.EditGroup, new EditGroup());
        Frames();
        Assert.IsType<ArchiveScene>(All<ArchiveGroup>().Single().members.Single());
        Send(Method.SetCamera, new SetCamera { Id = "c_1" });
        // Gives the camera time to come to rest before its position is noted.
        Frames(60);
        var cameraPosition = Named("c_1").Transform.Position;

        SaveAndReload();
        sun = All<ArchiveLight>().Single();
        Assert.Equal((10, edited.Color), (sun.curNode.Intensity, sun.curNode.Color));
        Near(new(70, 10, 0), sun.Transform.Euler);
        // Exactly one sun may shine, and it must be the edited one and not another that came with
        // the background.
        Assert.Same(sun.thisLight, SceneObject.All<Light>().Single(static l => l is { Kind: LightKind.Directional, IsOn: true }));
        Near(cameraPosition, Named("c_1").Transform.Position);
    });

    /// <summary>
    /// True when at least one renderer casts a shadow. It also checks that the stored flag agrees
    /// with the renderers, so each use tests both.
    /// </summary>
    static bool CastsShadow(ArchiveBase node)
    {
        var isCasting = node.Object.AllBelow<Renderer>().Exists(static r => r.CastShadows);
        Assert.Equal(isCasting, node.tranInfo.IsCastShadow);
        return isCasting;
    }

    /// <summary>
    /// Goes through the host's command, which works on the selection.
    /// </summary>
    static void SetCastShadow(ArchiveBase node, bool isOn)
    {
        Select(node);
        Send(Method.EditCurSelectNodes, new EditCurSelectNodes
        {
            OperType = EditCurSelectNodes.Types.OperType.SetCastShadow,
            OptBool = isOn,
        });
        Frames();
    }

    [Fact]
    public void A_shadow_that_was_switched_off_stays_off() => Run(() =>
    {
        Send(Method.AddActor, new AddActor { Id = "mira", Path = "ch/movable/mira" });
        var group = Node<ArchiveGroup>(AssetsCom.Get.AddGroup());
        group.AddToGroup(AddProp("pro/chair", name: "off with its group"));
        group.AddToGroup(AddProp("pro/ball", name: "on again"));
        // Switches off all members. The ball is switched on again afterwards, so that it differs
        // from its group, and loading must not let the group's flag win.
        SetCastShadow(group, false);
        SetCastShadow(Named("on again"), true);
        SetCastShadow(All<ArchiveActor>().Single(), false);

        SaveAndReload();
        Assert.False(CastsShadow(Named("off with its group")));
        Assert.True(CastsShadow(Named("on again")));
        Assert.False(CastsShadow(All<ArchiveActor>().Single()));
        // A copy takes over the switched-off shadow as well.
        Assert.False(CastsShadow(AssetsCom.Get.CopyAsset(All<ArchiveActor>().Single())!));
    });

    [Fact]
    public void A_record_written_by_a_host_without_the_shadow_flag_casts_a_shadow() => Run(() =>
    {
        AddProp("pro/chair", name: "chair");
        Save(File());
        var scene = Read(File());
        // Replaces the transform info with one that sets just Active. The shadow flag then reads
        // as false, which must not be taken for a shadow that was switched off.
        scene.Nodes.Single(static n => n.Name == "chair").TranInfo = new() { Active = true };
        Write(File(), scene);
        Load(File());
        Assert.True(CastsShadow(Named("chair")));
        // The second cycle starts from a file saved here, in which the shadow must still be on.
        SaveAndReload();
        Assert.True(CastsShadow(Named("chair")));
    });

    [Fact]
    public void A_damaged_camera_is_replaced_once_and_kept_in_the_file() => Run(() =>
    {
        Save(File());
        var scene = Read(File());
        scene.Nodes.Single(static n => n.Name == "c_0").Root.Position.X = float.PositiveInfinity;
        Write(File(), scene);
        for (var i = 0; i < 3; i++)
        {
            // Expects just the beginning of the name, since the kept record may have been given
            // another number.
            LoggedErrors.Expect("\"c_");
            Load(File());
            Save(File());
            Assert.Equal(["c_0", "c_1"], All<ArchiveCamera>().Select(static c => c.Object.Name).Order());
            // The scene's own two cameras and the damaged record, which needs a number of its own.
            // Loading again must not add a fourth.
            Assert.Equal(["c_0", "c_1", "c_2"],
                Read(File()).Nodes.Where(static n => n.Type == NodeType.Camera).Select(static n => n.Name).Order());
        }
    });

    [Fact]
    public void A_member_without_its_package_shares_the_fate_of_its_group() => Run(() =>
    {
        var group = Node<ArchiveGroup>(AssetsCom.Get.AddGroup());
        group.AddToGroup(AddProp("pro/chair", new(1, 0, 0), "chair"));
        group.AddToGroup(AddProp("pro/ball", name: "ball"));
        Save(File());
        ReplacePackage("chair", "missing");
        LoggedErrors.Expect("missing");
        Load(File());
        group = All<ArchiveGroup>().Single();
        // The moved group has to take the unreadable chair along, although no object in the scene
        // stands for it.
        group.Transform.Position = new(0, 0, 5);
        Select(group);
        var details = Any.Pack(new CopyObject { OperType = CopyObject.Types.OperType.CopySelf });
        var copying = new Command { Main = Method.CopyObject, Details = details };
        string? error = null;
        // Passes the command over the bridge as bytes, so that an error meant for the host arrives
        // in the callback and can be checked.
        NativeBridge.RecvProtocal(copying.ToByteArray(), fail: reason => error = reason);
        Frames(2);
        Assert.Null(error);
        var copy = All<ArchiveGroup>().Last();
        // Original and copy stand at 5 and 7, so the numbers below tell which of them are in the
        // file.
        copy.Transform.Position = new(0, 0, 7);
        Select(group);
        Send(Method.DelObject, new DelObject());
        Frames(2);
        // Deleting the original also removes its unreadable member, and leaves the copy's own
        // alone.
        AssertChairs(7);
        Undo();
        AssertChairs(5, 7);
        Redo();
        AssertChairs(7);
        Undo();
        // Looked up again, because the group was deleted and brought back by undo since it was
        // last fetched.
        Select(group = All<ArchiveGroup>().First());
        Send(Method.EditGroup, new EditGroup { OperType = EditGroup.Types.OperType.Remove });
        Frames(2);
        // The ball has left the group. The unreadable chair has no object that could leave, so its
        // record and the group remain in the file.
        Assert.Empty(group.GetGroupMembers());
        AssertChairs(5, 7);

        ReplacePackage("missing", "chair");
        Load(File());
        // With the package back, both chairs appear at their offset of (1, 0, 0) from the group,
        // moved by 5 and 7.
        Assert.Equal([new(1, 0, 5), new(1, 0, 7)],
            All<ArchiveProp>().Where(static prop => prop.id == "chair").Select(static prop => prop.Transform.Position));

        // Saves first, so it overwrites the test's file. It expects the groups with an unreadable
        // chair at the given Z places in file order, and no further such chair elsewhere.
        void AssertChairs(params float[] groupPlaces)
        {
            Save(File());
            var all = new List<ArchiveNode>();
            NodeNumbers.Visit(Read(File()).Nodes, all.Add);
            var groups = all.FindAll(static record => record.Nodes.Any(static member => member.Id == "missing"));
            Assert.Equal(groupPlaces, groups.Select(static group => group.Root.Position.Z));
            Assert.Equal(groupPlaces.Length, all.Count(static record => record.Id == "missing"));
        }

        // Edits the last saved file in place, at any depth. Id and path change together, as either
        // could lead to the package.
        static void ReplacePackage(string id, string replacement)
        {
            var scene = Read(File());
            NodeNumbers.Visit(scene.Nodes, record =>
            {
                if (record.Id != id) return;
                record.Id = replacement;
                record.Ext = Any.Pack(new PropExt { FilePath = "pro/" + replacement });
            });
            Write(File(), scene);
        }
    });

    [Theory]
    [InlineData(NodeType.Locator)]
    [InlineData(NodeType.Path)]
    [InlineData((NodeType)99)]
    public void A_group_record_with_a_damaged_type_keeps_its_children(NodeType damagedType) => Run(() =>
    {
        Node<ArchiveGroup>(AssetsCom.Get.AddGroup()).AddToGroup(AddProp("pro/chair", name: "chair"));
        Save(File());
        var scene = Read(File());
        // Just the type is changed, so the record still holds the chair among its Nodes.
        scene.Nodes.Single(static n => n.Type == NodeType.Group).Type = damagedType;
        Write(File(), scene);

        var tips = new List<string>();
        void OnTip(string text, bool isAnimated) => tips.Add(text);
        EventManager.AddEventListener(UIEvent.SHOW_TIPS, OnTip);
        Load(File());
        // The event manager is shared, so a listener left behind would go on receiving tips.
        EventManager.RemoveEventListener(UIEvent.SHOW_TIPS, OnTip);
        // The message counts one object, so the group and the chair in it are taken as a single
        // unreadable record.
        Assert.Contains("有 1 个对象无法读取，保存时会原样保留", tips);
        Save(File());
        Assert.Equal("chair", Read(File()).Nodes.Single(n => n.Type == damagedType).Nodes.Single().Name);
    });
}
