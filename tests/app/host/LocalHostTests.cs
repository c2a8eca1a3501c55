using System.Numerics;
using System.Text.Json;
using Google.Protobuf;
using RuruzAdi;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Tovix3;
using Tovix3.Native;
using VuVOD;
using Xunit;
using static Tovix3.Command.Types;

namespace Tovix.App.Tests;

/// <summary>Uses the built-in host as a person would: by keys, buttons and dropped files.</summary>
public class LocalHostTests
{
    static LocalHostTests() => Stage.KeepsPersistent = true;

    static string folder = "";

    static string Scenes => Path.Combine(folder, "data", "scenes");
    static string SceneFile => Path.Combine(folder, "我的 场景.tovix3d");
    static int PropCount => Ring.Get.GetGoEntities<ArchiveProp>().Count();
    static bool IsMarked => Window.Title.StartsWith('*');
    static string Tip => UiTree.Read().Last(static item => item.Path.Contains("tipsview")).Text!;

    /// <summary>Starts with an unsaved scene that has one prop.</summary>
    static void Run(Action test) => Stage.Run(() =>
    {
        folder = Directory.CreateTempSubdirectory().FullName;
        Frames(1);
        StartScene();
        AddProp();
        try { test(); }
        finally
        {
            Keys("Escape");
            Send(Method.SetViewMode, new SetViewMode());
            NewScene();
            Directory.Delete(folder, recursive: true);
        }
    });

    /// <summary>Keeps unsaved work in the folder of the test, wherever it goes.</summary>
    static void RunApart(Action test) => Run(() =>
    {
        var data = Paths.Data;
        var home = Environment.GetEnvironmentVariable("HOME");
        var temporary = Environment.GetEnvironmentVariable("TMPDIR");
        Directory.CreateDirectory(Scenes);
        Paths.Data = Path.Combine(folder, "data");
        Environment.SetEnvironmentVariable("HOME", Directory.CreateDirectory(Path.Combine(folder, "home")).FullName);
        Environment.SetEnvironmentVariable("TMPDIR", Directory.CreateDirectory(Path.Combine(folder, "temporary")).FullName);
        TestHost.Host.Project.UnsavedFile.Delete();   // a backup may have gone to the other data folder
        try { test(); }
        finally
        {
            Paths.Data = data;
            Environment.SetEnvironmentVariable("HOME", home);
            Environment.SetEnvironmentVariable("TMPDIR", temporary);
        }
    });

    static void Do(object line) => TestHost.Do(JsonSerializer.Serialize(line));
    static void Frames(int frames = 20) => Do(new { frames });
    static void Choose(string? path) => Do(new { choose = path });
    static void NewScene() => Send(Method.LoadTovixScene, new LoadTovixScene());

    static void StartScene()
    {
        NewScene();
        Keys("Escape");   // somebody uses it
    }

    static void AddProp() => Send(Method.AddProp, new AddProp { Id = "ball", Path = "pro/ball" });
    static void SelectProp() => Send(Method.SelectObject, new SelectObject { Object = Ring.Get.GetGoEntity<ArchiveProp>()!.id });

    static void Send(Method method, IMessage message)
    {
        NativeBridge.Send(method, message);
        Frames(40);
    }

    static void Keys(string keys)
    {
        Do(new { keys });
        Frames();
    }

    static void Tap(params string[] captions)
    {
        foreach (var caption in captions)
        {
            UiTree.Tap(caption);
            Frames();
        }
    }

    static void SaveAs(string? path)
    {
        Choose(path);
        Keys("Ctrl+Shift+S");
    }

    static void Drop(string path)
    {
        Window.DroppedFile = path;
        Frames();
    }

    static (int Width, int Height) Export()
    {
        var picture = ExportPicture();
        return (picture.Width, picture.Height);
    }

    static Pixels ExportPicture()
    {
        var path = Path.Combine(folder, $"{Guid.NewGuid()}.png");
        Choose(path);
        Keys("Ctrl+E");
        return Pixels.Decode(File.ReadAllBytes(path))!;
    }

    [Fact]
    public void An_export_shows_the_moment_of_the_click_and_not_that_of_the_answer() => Run(() =>
    {
        var prop = Ring.Get.GetGoEntities<ArchiveProp>().First().Object;
        var expected = ExportPicture();
        var name = Path.Combine(folder, "moment");
        File.WriteAllText($"{name}.png", "");
        Choose(name);
        Keys("Ctrl+E");
        prop.Active = false;
        Frames(10);
        Tap("覆盖");
        Assert.Equal(expected.Bytes, Pixels.Decode(File.ReadAllBytes($"{name}.png"))!.Bytes);
        Assert.NotEqual(expected.Bytes, ExportPicture().Bytes);
    });

    [Fact]
    public void The_mark_shows_an_edit_that_ends_after_slow_frames() => Run(() =>
    {
        SaveAs(SceneFile);
        Send(Method.SelectAllObj, new SelectObject());
        Loop.Step(2);
        Frames(1);
        Ring.Get.GetGoEntity<ArchiveProp>()!.Transform.Position += Vector3.UnitX;
        Assert.False(IsMarked);
        Frames();
        Assert.True(IsMarked);
    });

    [Fact]
    public void A_script_can_save_the_open_file() => Run(() =>
    {
        SaveAs(SceneFile);
        AddProp();
        var other = Path.Combine(folder, "copy.tovix3d");
        Send(Method.SaveTovixScene, new SaveTovixScene { Path = other });
        Assert.True(IsMarked);
        Send(Method.SaveTovixScene, new SaveTovixScene { Path = SceneFile });
        Assert.False(IsMarked);
        AddProp();
        Keys("Ctrl+S");   // asks nothing, because no other program has changed the file
        Assert.False(IsMarked);
    });

    [Fact]
    public void The_mark_follows_edits_saves_and_undo_but_not_the_selection() => Run(() =>
    {
        Assert.Equal("* 未命名 - Tovix", Window.Title);
        Send(Method.AddActor, new AddActor { Id = "mira", Path = "ch/movable/mira" });
        SaveAs(Path.ChangeExtension(SceneFile, null));
        Assert.Equal("我的 场景 - Tovix", Window.Title);

        Drop(SceneFile);
        Send(Method.SelectAllObj, new SelectObject());
        Send(Method.SelectObject, new SelectObject { Object = Ring.Get.GetGoEntity<ArchiveActor>()!.id });
        Assert.False(IsMarked);
        Send(Method.PlayPose,
            new PlayPose { Id = "basic", Path = "pose/ch/movable/basic", Pose = "waving", Type = PlayPose.Types.PoseType.Body });
        Assert.True(IsMarked);
        Keys("Ctrl+Z");
        Assert.False(IsMarked);
        Keys("Ctrl+Y");
        Assert.True(IsMarked);
        Keys("Ctrl+S");
        Assert.False(IsMarked);
    });

    [Theory]
    [InlineData("保存", 1, 2), InlineData("不保存", 1, 1), InlineData("取消", 2, 1)]
    public void Opening_asks_before_it_discards_changes(string answer, int propsInScene, int propsInFile) => Run(() =>
    {
        var other = Path.Combine(folder, "other.tovix3d");
        SaveAs(other);
        SaveAs(SceneFile);
        AddProp();
        Drop(other);
        Tap(answer);
        Assert.Equal(propsInScene, PropCount);
        Assert.Equal(propsInFile, BallsIn(SceneFile));
    });

    [Theory]
    [InlineData("edits", 1), InlineData("asked", 1), InlineData("edits, saved by the host", 1), InlineData("no edits", 0)]
    [InlineData("edits by the host alone", 0)]
    public void A_host_that_replaces_the_scene_discards_nothing_that_a_person_has_done(string situation, int rescued) => RunApart(() =>
    {
        if (situation.StartsWith("edits by")) NewScene();   // which nobody uses
        if (situation == "no edits") SaveAs(SceneFile);
        else AddProp();
        if (situation.EndsWith("saved by the host")) Send(Method.SaveTovixScene, new SaveTovixScene { Path = SceneFile });
        if (situation == "asked")
        {
            Window.CloseWanted = true;
            Frames();
            Assert.Contains(UiTree.Read(), static item => item.Text == "不保存");
        }

        var answers = TestHost.Do("""{"main":"LoadTovixScene"}""", """{"frames":20}""");

        var notice = answers.SingleOrDefault(static answer => answer.Contains("\"path\""));
        Assert.Equal(rescued == 1, notice != null);
        Assert.Equal(rescued, Backups().Length);
        Assert.Equal((0, null), (PropCount, TestHost.Host.ExitStatus));
        Assert.DoesNotContain(UiTree.Read(), static item => item.Text == "不保存");
        if (notice == null) return;
        Assert.Contains(Backups().Single(), notice);
        OfferUnsaved();
        TestHost.Do("""{"main":"LoadTovixScene"}""", """{"frames":20}""");   // is no answer to the offer
        Tap("未命名（退出时自动保存）");
        Assert.Equal((2, true), (PropCount, IsMarked));
    });

    [Fact]
    public void Lines_after_a_load_are_meant_for_the_loaded_scene() => Run(() =>
    {
        const string Load = """{"main":"LoadTovixScene"}""";
        const string AddBall =
            """{"main":"AddProp","details":{"@type":"type.googleapis.com/tovix3.AddProp","id":"ball","path":"pro/ball"}}""";
        // The second load has to wait for what the host does after the first one.
        TestHost.Do(Load, Load, AddBall, """{"frames":60}""");
        Assert.Equal(1, PropCount);
    });

    [Fact]
    public void The_file_that_a_script_has_chosen_is_not_for_a_person() => RunApart(() =>
    {
        TestHost.Presses = Sender.Script;
        Choose(SceneFile);
        TestHost.Presses = Sender.Person;
        Keys("Ctrl+S");
        Assert.Equal((false, 1), (File.Exists(SceneFile), Directory.GetFiles(Scenes).Length));
        TestHost.Presses = Sender.Script;
        try { Keys("Ctrl+Shift+S"); }
        finally { TestHost.Presses = Sender.Person; }
        Assert.True(File.Exists(SceneFile));
    });

    [Fact]
    public void Self_made_content_is_deleted_only_if_the_user_agrees() => Run(() =>
    {
        foreach (var name in new[] { "earliest", "zeroth", "first", "second" })
        {
            Ring.Get.GetGoEntity<ArchiveProp>()!.Object.Name = name;
            SelectProp();
            Send(Method.SaveTovixPose, new SaveTovixPose { OperTarget = SaveTovixPose.Types.OperTarget.Prop });
        }
        InputCom.Get.UnSelectTargetObject();
        Frames();
        Tap("添加道具", "自制", "first");
        DeleteOldest();
        Tap("删除");
        DeleteOldest();
        Tap("删除");
        Assert.Equal(["second"], Stored());
        Ring.Get.GetGoEntity<ArchiveProp>()!.Object.Name = "third";
        SelectProp();
        Send(Method.SaveTovixPose, new SaveTovixPose { OperTarget = SaveTovixPose.Types.OperTarget.Prop });
        InputCom.Get.UnSelectTargetObject();
        Frames();
        Tap("添加道具", "自制", "third", "删除", "取消", "删除");
        Keys("Escape");
        Assert.Equal(["second", "third"], Stored());
        Tap("删除");
        Keys("Enter");
        Assert.Equal(["second"], Stored());

        TestHost.Presses = Sender.Script;
        try
        {
            foreach (var caption in new[] { "second", "删除" })
            {
                var box = UiTree.Read().Last(item => item is { Enabled: true, Reach: true } && item.Text == caption).Rect;
                Do(new { tap = new[] { box[0] + box[2] / 2, box[1] + box[3] / 2 } });
                Frames();
            }
            Assert.Empty(Stored());
        }
        finally { TestHost.Presses = Sender.Person; }

        // As a host does it.
        static void DeleteOldest() => Send(Method.SaveTovixPose, new SaveTovixPose
        {
            OperTarget = SaveTovixPose.Types.OperTarget.Prop,
            OperType = SaveTovixPose.Types.OperType.Delete,
        });

        static IEnumerable<string> Stored() => ArchiveCom.Get.diyPoseData.diyPropList.Select(static prop => prop.Name);
    });

    [Fact]
    public void Only_the_lines_of_a_script_discard_changes_without_asking() => Run(() =>
    {
        SaveAs(SceneFile);
        AddProp();
        TestHost.Presses = Sender.Script;
        try
        {
            Choose(SceneFile);
            Keys("Ctrl+O");
            Assert.Equal(1, PropCount);

            AddProp();
            Window.CloseWanted = true;   // a script cannot do that
            Frames();
            Tap("取消");
            Assert.Null(TestHost.Host.ExitStatus);
            TestHost.Presses = Sender.Person;
            Choose(SceneFile);
            Tap("打开", "取消");
            Assert.Equal(2, PropCount);
        }
        finally { TestHost.Presses = Sender.Person; }
    });

    [Theory]
    [InlineData(null), InlineData("missing/a.tovix3d")]
    public void A_save_that_is_cancelled_or_fails_keeps_the_window_open(string? name) => Run(() =>
    {
        if (name != null) LoggedErrors.Expect("could not be written");
        Window.CloseWanted = true;
        Frames();
        Choose(name == null ? null : Path.Combine(folder, name));
        Tap("保存");
        Assert.Null(TestHost.Host.ExitStatus);
        Assert.Equal("* 未命名 - Tovix", Window.Title);
        if (name != null) Assert.Contains("missing 不存在", Tip);
    });

    [Fact]
    public void Work_that_is_unsaved_when_the_program_must_end_is_offered_until_it_is_saved() => RunApart(() =>
    {
        SaveAs(SceneFile);
        var before = File.ReadAllBytes(SceneFile);
        Assert.True(TestHost.Host.Rescue());
        Assert.Empty(Backups());

        AddProp();
        End();
        Assert.Equal(before, File.ReadAllBytes(SceneFile));

        AddProp();
        OfferUnsaved();
        Window.CloseWanted = true;   // is no answer to the offer
        Frames();
        Tap("取消");
        NewScene();
        for (var start = 0; start < 3; start++)
        {
            OfferUnsaved();
            Tap("我的 场景（退出时自动保存）");
            Assert.Equal((2, "* 我的 场景 - Tovix"), (PropCount, Window.Title));
            if (start == 0) TestHost.Do("""{"main":"LoadTovixScene"}""", """{"frames":20}""");   // before the work is saved
            if (start == 1) End();
            Assert.Single(Backups());   // they do not pile up
        }
        Keys("Ctrl+S");
        Assert.Equal((2, "我的 场景 - Tovix"), (BallsIn(SceneFile), Window.Title));
        Assert.Empty(Backups());
        OfferUnsaved();
        Assert.Empty(SceneObject.All<Question>());
    });

    /// <summary>Like the end of the process, which closes its files, and the next start.</summary>
    static void End()
    {
        Assert.True(TestHost.Host.Rescue());
        TestHost.Host.Project.UnsavedFile.Release();
        StartScene();
    }

    [Theory]
    [InlineData("killed"), InlineData("保存"), InlineData("不保存")]
    public void Work_is_backed_up_until_it_is_saved_or_given_up(string end) => RunApart(() =>
    {
        SaveAs(SceneFile);
        for (var props = 2; props <= 3; props++)
        {
            AddProp();
            Loop.Step(10);   // one slow frame
            Frames();
            Stage.WaitUntil(() => TestHost.Host.Project.UnsavedFile.FilePath is { } path && BallsIn(path) == props);
        }
        OfferUnsaved();
        Assert.Empty(SceneObject.All<Question>());   // as long as the program runs
        UnsavedFile.Refuse(Backups());   // by another copy, which has offered it before
        if (end != "killed")
        {
            Drop(SceneFile);
            Tap(end);
            Assert.Empty(Backups());
            return;
        }
        TestHost.Host.Project.UnsavedFile.Release();
        NewScene();
        OfferUnsaved();
        Tap("我的 场景（退出时自动保存）");
        Assert.Equal((3, "* 我的 场景 - Tovix"), (PropCount, Window.Title));
    });

    [Fact]
    public void Work_that_another_copy_of_the_program_has_opened_is_not_overwritten() => RunApart(() =>
    {
        AddProp();
        End();
        using (var theirs = new FileStream(Backups().Single(), FileMode.Open, FileAccess.Read, FileShare.Read))
        {
            Drop(theirs.Name);   // perhaps both copies have offered it
            Assert.Equal([2, 2], Backups().Select(BallsIn));   // They may give it up.
            Keys("Escape");
            AddProp();
            Assert.True(TestHost.Host.Rescue());
            Assert.Equal([2, 3], Backups().Select(BallsIn).Order());
        }
        Choose(SceneFile);
        Keys("Ctrl+S");
        Assert.Equal(2, BallsIn(Backups().Single()));
    });

    [Fact]
    public void A_scene_that_was_replaced_is_not_taken_for_unsaved_work_in_the_next_one() => Run(() =>
    {
        NativeBridge.Send(Method.LoadTovixScene, new LoadTovixScene());
        for (var frame = 0; frame < 40; frame++)
        {
            Frames(1);
            if (PropCount == 0) Assert.Null(Task.Run(TestHost.Host.Project.Changes.FindUnsaved).Result);
        }
    });

    static string[] Backups() => Directory.GetFiles(Directory.CreateDirectory(Path.Combine(Paths.Data, "unsaved")).FullName, "*.tovix3d");

    [Fact]
    public void Refused_work_is_kept_but_not_offered_again() => RunApart(() =>
    {
        End();
        OfferUnsaved();
        Tap("取消");
        Assert.Empty(Backups());
        OfferUnsaved();
        Assert.Empty(SceneObject.All<Question>());
        var kept = Assert.Single(Directory.GetFiles(UnsavedFile.RefusedFolder));
        Drop(kept);
        Assert.Equal((1, true), (PropCount, IsMarked));
        Choose(SceneFile);
        Keys("Ctrl+S");
        Assert.True(File.Exists(kept));
    });

    [Fact]
    public void Rescued_work_that_is_saved_to_its_own_file_stays_there() => RunApart(() =>
    {
        End();
        OfferUnsaved();
        Tap("未命名（退出时自动保存）");
        var path = Backups().Single();
        SaveAs(path);
        Assert.False(IsMarked);
        Assert.Equal(1, BallsIn(path));
    });

    [Fact]
    public void Rescued_work_asks_before_it_replaces_a_newer_file_and_for_a_name_if_it_has_none() => RunApart(() =>
    {
        SaveAs(SceneFile);
        AddProp();
        End();
        File.WriteAllText(SceneFile, "newer");
        OfferUnsaved();
        Tap("我的 场景（退出时自动保存）");
        Keys("Ctrl+S");
        Tap("取消");
        Assert.Equal("newer", File.ReadAllText(SceneFile));

        StartScene();
        AddProp();
        End();
        OfferUnsaved();
        Tap("未命名（退出时自动保存）");
        Assert.Equal("* 未命名 - Tovix", Window.Title);
        var chosen = Path.Combine(folder, "chosen.tovix3d");
        Choose(chosen);
        Keys("Ctrl+S");
        Assert.Equal((1, "chosen - Tovix"), (BallsIn(chosen), Window.Title));
    });

    static int BallsIn(string file) => TovixScene.Parser.ParseFrom(File.ReadAllBytes(file)).Nodes.Count(static node => node.Id == "ball");

    static void OfferUnsaved()
    {
        TestHost.Host.OfferUnsaved();
        Frames();
    }

    [Fact]
    public void A_previewed_pose_is_no_unsaved_work() => RunApart(() =>
    {
        Send(Method.AddActor, new AddActor { Id = "mira", Path = "ch/movable/mira" });
        SaveAs(SceneFile);
        Preview();
        Assert.True(TestHost.Host.Rescue());
        Assert.Empty(Backups());

        Choose(SceneFile);
        Keys("Ctrl+O");
        Assert.Empty(SceneObject.All<Question>());

        static void Preview()
        {
            Send(Method.SetIsPreviewPose, new SetIsPreviewPose { OperType = SetIsPreviewPose.Types.OperType.SetData, OptBool = true });
            Send(Method.PlayPose, new PlayPose
            {
                Id = "basic",
                Path = "pose/ch/movable/basic",
                Pose = "waving",
                Type = PlayPose.Types.PoseType.Body,
                Actors = { Ring.Get.GetGoEntity<ArchiveActor>()!.id },
            });
            Assert.True(AssetsCom.Get.isPlayPreviewPose);
            Assert.False(IsMarked);
        }
    });

    [Theory]
    [InlineData("data/unsaved"), InlineData("home"), InlineData("temporary"), InlineData(null)]
    public void Unsaved_work_goes_to_the_first_folder_that_can_be_written(string? expected) => RunApart(() =>
    {
        SaveAs(Path.Combine(folder, "a.tovix3d"));
        AddProp();
        Assert.True(TestHost.Host.Rescue());
        if (expected != "data/unsaved") LoggedErrors.Expect("could not be written");
        if (expected == null) LoggedErrors.Expect("no folder has room");
        string[] places = ["data/unsaved", "home", "temporary"];
        foreach (var place in places.TakeWhile(place => place != expected))
        {
            var path = Path.Combine(folder, place);
            if (Directory.Exists(path)) Directory.Delete(path, recursive: true);
            File.WriteAllText(path, "in the way");
        }

        Assert.Equal(expected != null, TestHost.Host.Rescue());

        Assert.Contains(expected == null ? "无法写入" : Path.Combine(folder, expected), Tip);
        if (expected == null) return;
        Assert.Single(Directory.GetFiles(Path.Combine(folder, expected)));
        TestHost.Host.Project.UnsavedFile.Release();
        NewScene();
        OfferUnsaved();
        Tap("a（退出时自动保存）");
        Assert.Equal((2, "* a - Tovix"), (PropCount, Window.Title));
    });

    [Fact]
    public void Saving_asks_if_another_copy_of_the_program_has_saved_the_same_file() => Run(() =>
    {
        SaveAs(SceneFile);
        AddProp();
        File.WriteAllText(SceneFile, "theirs");
        Keys("Ctrl+S");
        Tap("取消");
        Assert.Equal(("theirs", true), (File.ReadAllText(SceneFile), IsMarked));
        Keys("Ctrl+S");
        Tap("覆盖");
        Assert.False(IsMarked);
        AddProp();
        Keys("Ctrl+S");
        Assert.False(IsMarked);
    });

    [Fact]
    public void Showing_an_object_in_the_channel_box_is_no_change_but_setting_a_limit_is() => Run(() =>
    {
        SaveAs(SceneFile);
        Send(Method.SelectObject, new SelectObject { Object = Ring.Get.GetGoEntity<ArchiveProp>()!.id });
        Send(Method.EditChannelBoxNode, new EditChannelBoxNode { OperType = EditChannelBoxNode.Types.OperType.GetData });
        Keys("Escape");
        Frames(30);
        Assert.False(IsMarked);

        Send(Method.SelectObject, new SelectObject { Object = Ring.Get.GetGoEntity<ArchiveProp>()!.id });
        Send(Method.EditChannelBoxNode,
            new EditChannelBoxNode { OperType = EditChannelBoxNode.Types.OperType.SetLimitMaxValue, OptValue = 5 });
        Keys("Escape");
        Frames(30);
        Assert.True(IsMarked);
    });

    [Fact]
    public void A_motion_capture_brings_the_mark_up_long_after_the_last_input() => Run(() =>
    {
        Send(Method.AddActor, new AddActor { Id = "mira", Path = "ch/movable/mira" });
        SaveAs(SceneFile);
        Frames(120);
        Ring.Get.GetGoEntity<ArchiveActor>()!.Get<ArchiveActor>()!.rig.mpr.SetWeights(new Dictionary<string, float> { ["jawOpen"] = 50 });
        EventManager.Post(MoCapManager.FIGURE_MOVED);
        Frames();
        Assert.True(IsMarked);
    });

    [Fact]
    public void A_file_that_is_no_scene_leaves_scene_name_and_mark_alone() => Run(() =>
    {
        LoggedErrors.Expect("holds no");
        SaveAs(SceneFile);
        AddProp();
        File.WriteAllText(Path.Combine(folder, "notes.txt"), "");
        Drop(Path.Combine(folder, "notes.txt"));
        Tap("不保存");
        Assert.Equal((2, "* 我的 场景 - Tovix"), (PropCount, Window.Title));
    });

    [Fact]
    public void A_scene_that_somebody_else_loads_is_not_saved_over_the_previous_file() => Run(() =>
    {
        SaveAs(SceneFile);
        var before = File.ReadAllBytes(SceneFile);
        NewScene();
        Choose(null);
        Keys("Ctrl+S");
        Assert.Equal(before, File.ReadAllBytes(SceneFile));
    });

    [Fact]
    public void An_added_extension_does_not_overwrite_a_file_unasked() => Run(() =>
    {
        File.WriteAllText(SceneFile, "old");
        SaveAs(Path.ChangeExtension(SceneFile, null));
        Tap("取消");
        Assert.Equal("old", File.ReadAllText(SceneFile));
    });

    [Fact]
    public void Without_dialogs_scenes_get_fresh_names_and_are_offered_for_opening() => Run(() =>
    {
        Tap("另存");
        var first = Tip["已保存到 ".Length..];
        AddProp();
        Tap("另存", "打开", Path.GetFileNameWithoutExtension(first));
        Assert.StartsWith(Paths.Data, first);
        Assert.Equal(1, PropCount);
    });

    [Fact]
    public void Shortcuts_rest_while_a_field_is_edited() => Run(() =>
    {
        SelectProp();
        var field = LayerModel.GetLayer(TXUILayer.UI).Field("");
        field.Focus();
        Keys("Delete");
        Assert.Equal(1, PropCount);
        Keys("Enter");
        field.Transform.Parent!.Object.Destroy();
        Keys("Delete");
        Assert.Equal(0, PropCount);
    });

    static void Press(params Key[] keys)
    {
        foreach (var key in keys) Input.Send(new() { Kind = InputKind.KeyDown, Key = key });
        foreach (var key in keys.Reverse()) Input.Send(new() { Kind = InputKind.KeyUp, Key = key });
    }

    static void Button(InputKind kind) => Input.Send(new() { Kind = kind, Position = new(Stage.Width - 2, Stage.Height / 2) });

    [Fact]
    public void A_shortcut_counts_if_a_click_follows_in_the_same_frame() => Run(() =>
    {
        Press(Key.LeftCtrl, Key.Z);
        Button(InputKind.Down);
        Frames(5);
        Assert.Equal(0, PropCount);
        Button(InputKind.Up);
        Frames();
        Assert.Equal(0, PropCount);
    });

    /// <summary>A busy computer sees all of this in one frame.</summary>
    [Fact]
    public void What_a_key_does_is_another_undo_step_than_what_the_next_click_does() => Run(() =>
    {
        SelectProp();
        Press(Key.Delete);
        Button(InputKind.Down);
        Frames(4);
        NativeBridge.Send(Method.AddProp, new AddProp { Id = "chair", Path = "pro/chair" });
        Button(InputKind.Up);
        Frames();
        Assert.Equal(1, PropCount);
        Keys("Ctrl+Z");
        Assert.Equal(0, PropCount);
        Keys("Ctrl+Z");
        Assert.Equal(1, PropCount);
    });

    [Fact]
    public void A_shortcut_that_is_pressed_before_the_mouse_button_is_released_counts_after_the_release() => Run(() =>
    {
        Button(InputKind.Down);
        Frames(2);
        Press(Key.LeftCtrl, Key.Z);
        Frames(2);
        Assert.Equal(1, PropCount);
        Button(InputKind.Up);
        Frames();
        Assert.Equal(0, PropCount);
    });

    [Fact]
    public void A_shortcut_that_is_pressed_during_a_save_follows_it_and_one_during_a_question_does_not() => Run(() =>
    {
        SaveAs(SceneFile);
        AddProp();
        Press(Key.LeftCtrl, Key.S);
        Frames(1);
        Press(Key.LeftCtrl, Key.Z);
        Frames();
        Assert.Equal((1, true), (PropCount, IsMarked));
        Assert.Equal(2, TovixScene.Parser.ParseFrom(File.ReadAllBytes(SceneFile)).Nodes.Count(static n => n.Id == "ball"));

        Window.CloseWanted = true;
        Frames();
        Keys("Ctrl+Y");
        Keys("R");
        Tap("取消");
        Assert.Equal((1, SublineOptMode.Move), (PropCount, ModelSublineCom.Get.transformType));
    });

    static float HeightMetres => Ring.Get.GetGoEntity<ArchiveProp>()!.Transform.Position.Y;

    /// <summary>Saves the scene and shows the height of its prop, which is 1.25 metres.</summary>
    static void ShowHeight()
    {
        Ring.Get.GetGoEntity<ArchiveProp>()!.Transform.Position = new(0, 1.25f, 0);
        SaveAs(SceneFile);
        SelectProp();
        Tap("位置");
        var upperButton = UiTree.Read().Where(static item => item.Text == "位置").MaxBy(static item => item.Rect[1])!.Rect;
        UiTree.Tap(new Vector2(upperButton[0] + 2, upperButton[1] + 2));
        Frames();
        Tap("平移");
    }

    [Theory]
    [InlineData("save", true), InlineData("load", false), InlineData("end", true)]
    public void Whoever_needs_the_scene_gets_the_number_that_is_being_typed(string need, bool goesOn) => RunApart(() =>
    {
        ShowHeight();
        Tap("1.25");
        Do(new { type = "3" });
        var path = Path.Combine(folder, "copy.tovix3d");
        var save = $$$"""{"main":"SaveTovixScene","details":{"@type":"type.googleapis.com/tovix3.SaveTovixScene","path":"{{{path}}}"}}""";
        if (need == "save") TestHost.Do(save);
        if (need == "load") Do(new { main = "LoadTovixScene" });
        if (need == "end") Assert.True(TestHost.Host.Rescue());
        Frames();
        var written = need == "save" ? path : Backups().Single();
        var ball = TovixScene.Parser.ParseFrom(File.ReadAllBytes(written)).Nodes.Single(static node => node.Id == "ball");
        Assert.Equal((3, goesOn), (ball.Root.Position.Y, UiEvents.Editing));
    });

    [Fact]
    public void A_number_that_a_host_changes_while_it_is_typed_is_shown_afterwards() => Run(() =>
    {
        ShowHeight();
        Tap("1.25");
        Do(new { type = "3" });
        TestHost.Do("""
            {"main":"EditChannelBoxNode","details":{"@type":"type.googleapis.com/tovix3.EditChannelBoxNode",
            "operType":"SetCurValue","cAxis":"MoveY","optValue":5}}
            """.ReplaceLineEndings(""));
        Frames();
        Keys("Enter");
        Assert.Equal(5, HeightMetres);
        Assert.Contains(UiTree.Read(), static item => item.Text == "5.00");
    });

    [Fact]
    public void A_text_does_not_go_to_another_note_when_its_own_is_deleted() => Run(() =>
    {
        StartNote();
        Do(new { type = "first" });
        Keys("Enter");
        Tap("新建注解");
        var notes = SceneObject.All<ArchiveNote3D>().OrderBy(static note => note.index).ToArray();
        ClickNote();
        Do(new { type = "sec" });
        Send(Method.OperNote3D, new OperNote3D { OperType = OperNote3D.Types.OperType.Del, NoteIndex = notes[1].index });
        Do(new { type = "ond" });
        SelectProp();
        Keys("R");
        Keys("Delete");
        Assert.Equal("first", Assert.Single(SceneObject.All<ArchiveNote3D>()).noteText);
        Assert.Equal((1, SublineOptMode.Move), (PropCount, ModelSublineCom.Get.transformType));
        UiTree.Tap(new Vector2(20, 300));
        Frames();
        SelectProp();
        Keys("Delete");
        Assert.Equal(0, PropCount);
    });

    [Fact]
    public void The_text_of_a_note_is_undone_and_redone_in_steps_in_its_field_and_after_it() => Run(() =>
    {
        var note = StartNote();
        SaveAs(SceneFile);
        Do(new { type = "key" });
        Keys("Ctrl+S");
        Do(new { type = " light" });
        Frames(70);
        Do(new { type = " on" });
        foreach (var (keys, text) in new[] { ("Ctrl+Z", "key light"), ("Ctrl+Z", "key"), ("Ctrl+Y", "key light") })
        {
            Keys(keys);
            Assert.Equal((text, text), (note.noteText, NoteField.Text));
        }
        Do(new { type = " off" });
        Keys("Enter");
        foreach (var (keys, text) in new[] { ("Ctrl+Z", "key light"), ("Ctrl+Z", "key"), ("Ctrl+Z", ""), ("Ctrl+Y", "key") })
        {
            Keys(keys);
            Assert.Equal(text, note.noteText);
        }
    });

    [Fact]
    public void Shortcuts_work_while_a_number_is_typed_and_include_it() => Run(() =>
    {
        ShowHeight();
        Tap("1.25");
        Do(new { type = "2" });
        Keys("Ctrl+S");
        Assert.Equal((2, false), (HeightMetres, IsMarked));
        Tap("2.00");
        Keys("Ctrl+Z");
        Assert.Equal((1.25f, true), (HeightMetres, IsMarked));
        Keys("Ctrl+S");
        Tap("1.25");
        Do(new { type = "3" });
        Window.CloseWanted = true;
        Frames();
        Tap("取消");
        Assert.Equal((3, true), (HeightMetres, IsMarked));
    });

    [Fact]
    public void Typing_a_text_goes_on_after_a_save() => Run(() =>
    {
        SaveAs(SceneFile);
        var note = StartNote();
        Do(new { type = "key" });
        Keys("Ctrl+S");
        Assert.False(IsMarked);
        Do(new { type = " light" });
        Frames();
        Assert.Equal(("key light", true), (note.noteText, IsMarked));
    });

    [Fact]
    public void Requests_wait_until_somebody_has_dragged_or_typed() => Run(() =>
    {
        var ground = new Vector2(20, 300);
        Input.Send(new() { Kind = InputKind.Down, Position = ground });
        Frames(100);
        Assert.True(TestHost.Host.IsPersonBusy);
        Input.Send(new() { Kind = InputKind.Up, Position = ground });
        Frames(2);
        Assert.True(TestHost.Host.IsPersonBusy);   // the commands of a click come later
        Frames(10);
        Assert.False(TestHost.Host.IsPersonBusy);

        Window.CloseWanted = true;
        Frames();
        Assert.True(TestHost.Host.IsPersonBusy);
        Tap("取消");
        Frames();
        Assert.False(TestHost.Host.IsPersonBusy);

        StartNote();
        Do(new { type = "k" });
        Frames(100);
        Assert.True(TestHost.Host.IsPersonBusy);
        Frames(600);
        Assert.False(TestHost.Host.IsPersonBusy);
    });

    [Fact]
    public void What_a_host_does_while_somebody_types_is_a_step_of_its_own() => Run(() =>
    {
        StartNote();
        Do(new { type = "key" });
        Frames();
        var props = PropCount;
        TestHost.Do("""{"main":"AddProp","details":{"@type":"type.googleapis.com/tovix3.AddProp","id":"ball","path":"pro/ball"}}""");
        Frames();
        Assert.Equal(("key", props + 1), (SceneObject.All<ArchiveNote3D>().Single().noteText, PropCount));
        foreach (var (text, count) in new[] { ("key", props), ("", props) })
        {
            OperStackCom.Get.Undo();
            Frames();
            Assert.Equal((text, count), (SceneObject.All<ArchiveNote3D>().Single().noteText, PropCount));
            Assert.Equal(text, NoteField.Text);
        }
        Keys("Enter");
    });

    static TextInput NoteField => SceneObject.All<TextArea>().Single().Object.Below<TextInput>()!;

    static void ClickNote()
    {
        var corner = NoteField.Node.ToWorld(new(NoteField.Node.Box.Min + Vector2.One, 0));
        UiTree.Tap(new Vector2(corner.X, corner.Y));
    }

    /// <summary>Adds a note and clicks into its text.</summary>
    static ArchiveNote3D StartNote()
    {
        // The last test may have left the rows open.
        if (!IsShown("3D注解")) Tap("辅助工具");
        if (!IsShown("新建注解")) Tap("3D注解");
        Tap("新建注解");
        ClickNote();
        return SceneObject.All<ArchiveNote3D>().Single();

        static bool IsShown(string caption) => UiTree.Read().Any(item => item.Text == caption);
    }

    [Fact]
    public void A_number_typed_into_the_channel_box_can_be_undone_and_redone_without_Enter() => Run(() =>
    {
        var prop = Ring.Get.GetGoEntity<ArchiveProp>()!.Transform;
        prop.Position = new(0, 1.253456f, 0);
        Tap("通道盒");
        SelectProp();
        Tap("1.25");
        Do(new { type = "2" });
        Assert.Equal(2, prop.Position.Y);
        Keys("Ctrl+Z");
        Assert.Equal(1.253456f, prop.Position.Y);
        Keys("Ctrl+Z");
        Keys("Ctrl+Y");
        Keys("Ctrl+Y");
        Assert.Equal(2, Ring.Get.GetGoEntity<ArchiveProp>()!.Transform.Position.Y);
        Tap("通道盒");
    });

    [Fact]
    public void The_mark_compares_with_what_the_file_holds_if_an_undo_comes_with_the_save() => Run(() =>
    {
        SaveAs(SceneFile);
        AddProp();
        Press(Key.LeftCtrl, Key.Z);
        Press(Key.LeftCtrl, Key.S);
        Frames(40);
        Assert.Equal((1, false), (BallsIn(SceneFile), IsMarked));
        Keys("Ctrl+Y");
        Assert.True(IsMarked);
    });

    [Fact]
    public void What_follows_a_save_in_the_same_frame_is_unsaved() => Run(() =>
    {
        SaveAs(SceneFile);
        Press(Key.LeftCtrl, Key.S);
        TestHost.Do("""{"frames":1}""",
            """{"main":"AddProp","details":{"@type":"type.googleapis.com/tovix3.AddProp","id":"ball","path":"pro/ball"}}""");
        Frames(40);
        Assert.Equal((1, 2, true), (BallsIn(SceneFile), PropCount, IsMarked));
    });

    [Fact]
    public void An_edit_right_after_a_load_is_unsaved() => Run(() =>
    {
        SaveAs(SceneFile);
        NativeBridge.Send(Method.LoadTovixScene, new LoadTovixScene { Path = SceneFile });
        while (ArchiveCom.Get.lastLoad != SceneSource.File || ArchiveCom.Get.isLoading) Frames(1);
        TestHost.Do("""{"main":"AddProp","details":{"@type":"type.googleapis.com/tovix3.AddProp","id":"ball","path":"pro/ball"}}""");
        Frames(40);
        Assert.True(IsMarked);
    });

    [Fact]
    public void Delete_with_only_a_handle_selected_keeps_the_figure() => Run(() =>
    {
        Send(Method.AddActor, new AddActor { Id = "mira", Path = "ch/movable/mira" });
        var figure = Ring.Get.GetGoEntity<ArchiveActor>()!;
        Send(Method.SelectObject, new SelectObject { Object = figure.id });
        Send(Method.Ikfkoperation,
            new IKFKOperation { OperType = IKFKOperation.Types.OperType.Select, Ikfkname = "ikLeftHand", OptBool = true });
        Keys("Delete");
        Assert.True(figure.Alive());
        Send(Method.SelectObject, new SelectObject { Object = figure.id });
        Keys("Delete");
        Assert.False(figure.Alive());
    });

    [Fact]
    public void The_mark_goes_out_when_undo_brings_back_what_was_deleted() => Run(() =>
    {
        SaveAs(SceneFile);
        SelectProp();
        Keys("Delete");
        Assert.Equal(0, PropCount);
        Assert.True(IsMarked);
        Keys("Ctrl+Z");
        Assert.Equal(1, PropCount);
        Assert.False(IsMarked);
    });

    [Fact]
    public void The_export_shortcut_keeps_the_tool_even_if_its_keys_are_released_in_the_same_frame() => Run(() =>
    {
        Keys("W");
        SelectProp();
        Choose(null);
        Input.Send(new() { Kind = InputKind.KeyDown, Key = Key.LeftCtrl });
        Frames(1);
        Input.Send(new() { Kind = InputKind.KeyDown, Key = Key.E });
        Input.Send(new() { Kind = InputKind.KeyUp, Key = Key.E });
        Input.Send(new() { Kind = InputKind.KeyUp, Key = Key.LeftCtrl });
        Frames();
        Assert.Equal(SublineOptMode.Move, ModelSublineCom.Get.transformType);
    });

    [Fact]
    public void A_new_page_asks_first_sets_the_export_size_and_comes_back_with_the_file() => Run(() =>
    {
        Assert.Equal((2 * Stage.Width, 2 * Stage.Height), Export());
        void Restart(string answer)
        {
            TopMenuRestartInfo.evtKey.Post(true, "互动插画_竖屏_明信片");
            Frames(1);
            Tap(answer);
        }
        Restart("取消");
        Assert.Equal(1, PropCount);
        Restart("不保存");
        Keys("Ctrl+Z");
        Assert.Equal((0, false), (PropCount, IsMarked));
        Assert.Equal(164, LayerCom.Get.cameraMain.SizePx.Y);
        SaveAs(SceneFile);

        NewScene();
        Assert.Equal((2 * Stage.Width, 2 * Stage.Height), Export());
        Drop(SceneFile);
        Do(new { size = new[] { 400, 300 } });
        Frames();
        Assert.Equal((1200, 1800), Export());
        Assert.Equal((246, false), (LayerCom.Get.cameraMain.SizePx.Y, IsMarked));
    });

    [Fact]
    public void Every_new_page_has_sky_and_grid_in_the_free_view_too() => Run(() =>
    {
        NewScene();
        for (var page = 0; page < 2; page++)
        {
            TopMenuRestartInfo.evtKey.Post(true, "互动插画_竖屏_明信片");
            Frames();
            Assert.Equal(("c_1", true), (Page.ShotCamera, CameraCom.Get.GetDefaulCameraNode() is { IsShowGrid: true, IsShowBg: false }));
        }
    });

    [Theory, InlineData(""), InlineData("c_1")]
    public void Loading_and_resizing_a_page_keep_the_view_and_the_2D_images(string camera) => Run(() =>
    {
        var picture = Path.Combine(folder, "picture.png");
        File.WriteAllBytes(picture, new Pixels(2, 2).ToPng());
        var image = new ModifyQuad { IsNew = true, Id = "picture", Path = "quad/picture", Tex = new() { Path = picture } };
        image.Position = new() { Z = 10, W = 10 };
        Send(Method.ModifyQuad, image);
        if (camera != "") Send(Method.SetCamera, new SetCamera { Id = camera });
        var project = new ProjectSettings { Camera = camera, PageSize = new() { Width = 2480, Height = 3508 } };
        Send(Method.SaveTovixScene, new SaveTovixScene { Path = SceneFile, Project = project });
        Drop(SceneFile);
        Tap("不保存");
        var viewpoint = LayerCom.Get.mainCamera.Transform.Position;

        Do(new { size = new[] { 400, 300 } });
        Frames(60);
        Assert.Equal((camera, viewpoint, false), (Page.ShotCamera, LayerCom.Get.mainCamera.Transform.Position, IsMarked));
        Assert.Single(Ring.Get.GetGoEntities<ArchiveQuad>());
    });

    [Fact]
    public void The_free_view_is_exported_at_the_size_of_the_page_and_its_mask_keeps_its_shape() => Run(() =>
    {
        var project = new ProjectSettings { PageSize = new() { Width = 120, Height = 2 * Stage.Height } };
        Send(Method.SaveTovixScene, new SaveTovixScene { Path = SceneFile, Project = project });
        Drop(SceneFile);
        Tap("不保存");
        Assert.Equal((120, 2 * Stage.Height), Export());
        Send(Method.SetCameraHollowOutMask, new CameraHollowOutMask { IsOn = true, W = 100, H = 60, Opacity = 85 });
        Assert.Equal((200, 120), Export());
    });

    [Fact]
    public void The_first_figure_smiles_is_not_outlined_and_cannot_be_undone() => Run(() =>
    {
        NativeBridge.Send(Method.LoadTovixScene, new LoadTovixScene());
        do Frames(1);
        while (PropCount > 0 || ArchiveCom.Get.isLoading);
        WelcomeScene.Build();
        Frames();
        var figure = Assert.Single(SceneObject.All<ArchiveActor>());
        Assert.Equal(70, figure.rig.mpr.shapeDict["mouthSmileLeft"].GetValue());
        Assert.DoesNotContain(figure.Object.AllBelow<Renderer>(), static r => r.Materials.Any(PlayHighlightAnim.IsOutline));
        AddProp();
        Keys("Ctrl+Z");
        Keys("Ctrl+Z");
        Assert.Equal(0, PropCount);
        Assert.Single(SceneObject.All<ArchiveActor>());
        Assert.True(CameraCom.Get.GetCameraNodeByIndex(1) is { IsShowGrid: true, IsShowBg: false });
    });

    [Fact]
    public void View_undo_returns_to_the_first_view_of_a_new_scene() => Run(() =>
    {
        var first = LayerCom.Get.mainCamera.Transform.Position;
        Do(new { wheel = new[] { 200, 150, 3 } });
        Frames(60);
        Assert.True(Vector3.Distance(first, LayerCom.Get.mainCamera.Transform.Position) > 0.1f);
        OperStackCom.Get.UndoCamera();
        Frames(60);
        Assert.True(Vector3.Distance(first, LayerCom.Get.mainCamera.Transform.Position) < 0.01f);
    });

    [Fact]
    public void Undoing_everything_leaves_the_new_scene_with_its_sky_and_grid() => Run(() =>
    {
        Keys("Ctrl+Z");
        Assert.Equal(0, PropCount);
        Keys("Ctrl+Z");
        Assert.True(CameraCom.Get.GetCurVCameraNode() is { IsShowGrid: true, IsShowBg: false });
        Keys("Ctrl+Y");
        Assert.Equal(1, PropCount);
    });

    [Fact]
    public void A_pose_cannot_be_undone_once_the_history_is_cleared() => Run(() =>
    {
        Send(Method.AddActor, new AddActor { Id = "mira", Path = "ch/movable/mira" });
        Send(Method.SelectObject, new SelectObject { Object = Ring.Get.GetGoEntity<ArchiveActor>()!.id });
        Send(Method.PlayPose,
            new PlayPose { Id = "basic", Path = "pose/ch/movable/basic", Pose = "waving", Type = PlayPose.Types.PoseType.Body });
        Send(Method.OperHistory, new OperHistory { OperType = OperHistory.Types.OperType.Clear });
        SaveAs(SceneFile);
        Keys("Ctrl+Z");
        Assert.False(IsMarked);
    });

    [Fact]
    public void An_export_is_cropped_to_the_mask_and_says_if_the_device_cannot_draw_it() => Run(() =>
    {
        Send(Method.SetCameraHollowOutMask, new CameraHollowOutMask { IsOn = true, W = 100, H = 60, Opacity = 85 });
        Assert.Equal((200, 120), Export());

        LoggedErrors.Expect("could not be taken");
        var project = new ProjectSettings { Camera = "c_1", PageSize = new() { Width = 50_000, Height = 50_000 } };
        Send(Method.SaveTovixScene, new SaveTovixScene { Path = SceneFile, Project = project });
        Drop(SceneFile);
        Tap("不保存");
        Assert.Throws<FileNotFoundException>(() => Export());
        Assert.Contains("无法绘制", Tip);
    });

    [Fact]
    public void A_page_can_be_exported_without_its_layer_files_but_not_opened_again() => Run(() =>
    {
        var layer = Path.Combine(folder, "ink.png");
        File.WriteAllBytes(layer, new Pixels(100, 100).ToPng());
        var size = new Size { Width = 100, Height = 100 };
        var panel = new TovixLayer2D
        {
            Visible = true,
            Mask = { 0, 0, 100, 0, 100, 100, 0, 100 },
            Nodes =
            {
                new TovixLayer2D { LayerType = TovixLayer2D.Types.LayerType.Render },
                new TovixLayer2D { Visible = true, Path = layer },
            },
        };
        var page = new OpenPainting
        {
            IsNeedBlend = true,
            PageSize = new() { Width = 50, Height = 50 },
            OriginSize = size,
            TovixLayer = new() { Nodes = { new TovixLayer2D { Visible = true }, panel } },
        };
        Send(Method.OpenPainting, page);
        var view = new SetViewMode { Mode = SetViewMode.Types.ViewMode.Camera, MixedStartPos = new(), MixedViewSize = page.PageSize };
        Send(Method.SetViewMode, view);
        Assert.Equal((100, 100), Export());

        SaveAs(SceneFile);

        File.Delete(layer);
        Assert.Equal((100, 100), Export());
        LoggedErrors.Expect("The page is shown without");
        Drop(SceneFile);
        Assert.StartsWith($"图层文件 {layer}", Tip);
    });

    [Theory]
    [InlineData(280, 280), InlineData(950, 280), InlineData(276, 300), InlineData(300, 450)]
    public void Strip_bars_view_cube_and_mini_view_do_not_cover_each_other(int width, int height) => Run(() =>
    {
        Tap("小窗");
        Do(new { size = new[] { width, height } });
        Frames();
        var boxes = UiTree.Read()
            .Where(static item => item.Enabled == true && !item.Path.Contains("miniRect/header") || item.Path.EndsWith("/axisCube"))
            .Select(static item => (item.Path, Box: new Rect(item.Rect[0], item.Rect[1], item.Rect[2], item.Rect[3])))
            .ToList();
        Tap("小窗");
        Assert.Equal(6, boxes.Count(static b => b.Path.Contains("fileStrip") || b.Path.Contains("Cube") || b.Path.Contains("miniRect")));
        foreach (var (i, (_, box)) in boxes.Index())
            Assert.DoesNotContain(boxes.Skip(i + 1), other => box.Intersect(other.Box).Size is { X: > 1, Y: > 1 });
    });

    [Theory, InlineData("Normal_1", false), InlineData("Normal_2", true), InlineData("Manga_1", true)]
    public void A_sample_page_opens_with_all_its_pictures_and_is_shown_pixel_for_pixel(string page, bool isComposited) => Run(() =>
    {
        var answers = TestHost.Do(JsonSerializer.Serialize(new { page }), """{"wait":"OpenComplete"}""", """{"frames":2}""");
        Assert.DoesNotContain(answers, static answer => answer.StartsWith("{\"error\""));
        Assert.Equal(isComposited, Tovix3.Painting.PaintingCom.Get.preLoadTexDone);
        Assert.True(LayerCom.Get.IsViewModeCamera);
        var pageSize = Tovix3.Painting.PaintingCom.Get.tempPaintingMsg!.PageSize;
        Assert.Equal(new(pageSize.Width, pageSize.Height), LayerCom.Get.layers!.curView.Node.Size);
    });

    [Theory, InlineData("Normal_1", 524, 328), InlineData("Normal_2", 1600, 1000), InlineData("Manga_1", 1200, 1700)]
    public void An_export_holds_the_page_that_the_view_shows(string page, int width, int height) => Run(() =>
    {
        TestHost.Do(JsonSerializer.Serialize(new { page }), """{"wait":"OpenComplete"}""", """{"frames":2}""");
        Assert.Equal((width, height), Export());

        BottomMenuExtraInfo.TakeSnapshot();
        Frames(10);
        Assert.True(File.Exists(Tip[Tip.IndexOf('/')..]), Tip);
    });

    [Theory, InlineData("a person"), InlineData("a script")]
    public void A_page_with_layers_returns_with_its_scene(string user) => Run(() =>
    {
        TestHost.Do("""{"page":"Manga_1"}""", """{"wait":"OpenComplete"}""");
        if (user == "a person") SaveAs(SceneFile);
        else Send(Method.SaveTovixScene, new SaveTovixScene { Path = SceneFile });
        NewScene();
        Assert.Equal((2 * Stage.Width, 2 * Stage.Height), Export());
        if (user == "a person") Drop(SceneFile);
        else Send(Method.LoadTovixScene, new LoadTovixScene { Path = SceneFile });
        Assert.Equal((1200, 1700), Export());
    });

    [Fact]
    public void A_backup_holds_the_page_although_another_thread_writes_it() => RunApart(() =>
    {
        TestHost.Do("""{"page":"Manga_1"}""", """{"wait":"OpenComplete"}""");
        AddProp();
        Assert.True(Task.Run(TestHost.Host.Project.UnsavedFile.Write).Result);
        Assert.NotNull(TovixScene.Parser.ParseFrom(File.ReadAllBytes(Backups().Single())).Project.Painting);
    });

    [Fact]
    public void A_second_snapshot_does_not_replace_one_that_is_still_being_written() => Run(() =>
    {
        var pictures = Directory.CreateDirectory(Path.Combine(Paths.Data, "pictures"));
        var count = pictures.GetFiles().Length;
        BottomMenuExtraInfo.TakeSnapshot();
        Frames(1);
        BottomMenuExtraInfo.TakeSnapshot();
        Frames();
        Assert.Equal(count + 2, pictures.GetFiles().Length);
    });

    [Fact]
    public void A_picture_of_a_page_that_still_loads_does_not_show_what_the_next_lines_change() => Run(() =>
    {
        Send(Method.AddActor, new AddActor { Id = "mira", Path = "ch/movable/mira" });
        var paths = Array.ConvertAll(new[] { "a.png", "b.png" }, static name => Path.Combine(folder, name));
        var captures = Array.ConvertAll(paths, static path => JsonSerializer.Serialize(new
        {
            main = "CapturePainting",
            details = new Dictionary<string, string>
            {
                ["@type"] = "type.googleapis.com/tovix3.CapturePainting",
                ["shotType"] = "FinPage",
                ["path"] = path,
            },
        }));
        TestHost.Do("""{"page":"Manga_1"}""", captures[0], """{"main":"SelectAllObj"}""", """{"main":"DelObject"}""", captures[1]);
        Frames();
        var pictures = Array.ConvertAll(paths, static path => Pixels.Decode(File.ReadAllBytes(path))!);
        Assert.NotEqual(pictures[0].Bytes, pictures[1].Bytes);
    });

    [Fact]
    public void Saving_exporting_and_closing_leave_out_nothing_that_is_still_being_downloaded() => Run(() =>
    {
        var before = ExportPicture();
        SaveAs(SceneFile);
        var download = PendingEdit.Begin();
        Window.CloseWanted = true;
        Frames();
        Tap("取消");
        Keys("Ctrl+S");
        Assert.Equal(1, BallsIn(SceneFile));
        Arrive();
        Assert.Equal((2, false), (BallsIn(SceneFile), IsMarked));

        download = PendingEdit.Begin();
        var picture = Path.Combine(folder, "a.png");
        Choose(picture);
        Keys("Ctrl+E");
        Assert.False(File.Exists(picture));
        Arrive();
        Assert.NotEqual(before.Bytes, Pixels.Decode(File.ReadAllBytes(picture))!.Bytes);

        PendingEdit.Begin();   // never arrives
        Keys("Ctrl+S");
        Assert.Equal(2, BallsIn(SceneFile));
        Frames(2000);
        Assert.Equal(3, BallsIn(SceneFile));

        void Arrive()
        {
            download.Make(static () => NativeBridge.Send(Method.AddProp, new AddProp { Id = "ball", Path = "pro/ball" }));
            Frames(60);
        }
    });

    [Theory, InlineData("click"), InlineData("key")]
    public void Closing_asks_for_what_was_done_at_the_same_moment(string means) => Run(() =>
    {
        SelectProp();
        SaveAs(SceneFile);
        if (means == "click") UiTree.Tap("删除");
        else Press(Key.Delete);
        Input.Send(new() { Kind = InputKind.Close });
        Frames();
        Assert.Null(TestHost.Host.ExitStatus);
        Tap("取消");
        Assert.Equal(0, PropCount);
    });

    [Fact]
    public void Closing_waits_for_a_picture_and_stops_if_it_cannot_be_written() => Run(() =>
    {
        SaveAs(SceneFile);
        LoggedErrors.Expect("could not be written");
        Choose(Path.Combine(folder, "missing", "a.png"));
        Press(Key.LeftCtrl, Key.E);
        Frames(2);
        Window.CloseWanted = true;
        Frames();
        Assert.Null(TestHost.Host.ExitStatus);
        Assert.Contains("missing 不存在", Tip);
    });

    [Theory, InlineData("Normal_1"), InlineData("Manga_1")]
    public void A_sample_page_is_fitted_again_when_the_window_turns(string page) => Run(() =>
    {
        TestHost.Do(JsonSerializer.Serialize(new { page }), """{"wait":"OpenComplete"}""", """{"frames":2}""");
        Do(new { size = new[] { 200, 400 } });
        Frames(6);
        var view = LayerCom.Get.layers!.curView.Node;
        Assert.Equal(0.82f * 200, view.Size.X, 1f);
        Assert.Equal(100, view.Centre.X, 1f);
        if (page == "Manga_1") Assert.Equal(view.Size.X, Tovix3.Painting.PaintingCom.Get.tempPaintingMsg!.PageSize.Width, 1f);
    });

    [Fact]
    public void A_scene_that_is_still_loading_is_not_saved_over_the_previous_one() => Run(() =>
    {
        SaveAs(SceneFile);
        NativeBridge.Send(Method.LoadTovixScene, new LoadTovixScene());
        Choose(null);
        Keys("Ctrl+S");
        Assert.Equal(0, PropCount);
        Assert.Contains(TovixScene.Parser.ParseFrom(File.ReadAllBytes(SceneFile)).Nodes, static n => n.Id == "ball");
    });
}
