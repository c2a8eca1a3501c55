/*
 * Tests the cameras of a scene by sending messages or calling the services, advancing frames, and
 * comparing the camera objects, the view and the drawing state. A scene starts with c_0, which the
 * free view uses, and c_1, a shot camera; LookThrough chooses the one in use. Create, Edit and
 * SetEffect each send a message and run a frame, so that its result can be read.
 * UpdateArchiveCameraPos stores the view's place in the camera in use, which tests need after
 * moving the view by hand. After Load, cameras are looked up again by index.
 */
using System.Numerics;
using Google.Protobuf.WellKnownTypes;
using Tovix.Platform;
using Tovix3;
using Xunit;
using static Tovix3.EditCameraNode.Types;
using static Tovix3.EditCameraPostEffects.Types;

namespace Tovix.Tests;

public sealed class CameraTests : SceneFileTest
{
    /// <summary>
    /// Single throws if no camera or more than one has this index, so each lookup also checks that
    /// the number is unique.
    /// </summary>
    static ArchiveCamera Camera(int index) => All<ArchiveCamera>().Single(c => c.cameraIndex == index);

    /// <summary>
    /// Takes the last camera listed, not the one with the highest index, because a new camera can
    /// fill a gap: with c_3 present and c_2 deleted, the next one is c_2.
    /// </summary>
    static ArchiveCamera Create(bool isTarget = false)
    {
        Send(Method.CreateCamera, new CreateCamera { IsTargetCamera = isTarget });
        Frames();
        return All<ArchiveCamera>().Last();
    }

    /// <summary>
    /// All three option values are sent and the operation decides which one counts. A call that
    /// leaves out isOn therefore switches off: SetIsTarget makes a free camera and SetIsShowHdr
    /// hides the sky. The default camera 1 is not the one the view starts with.
    /// </summary>
    static void Edit(EditCameraNode.Types.OperType operation, float value = 0, string text = "", bool isOn = false, int camera = 1)
    {
        Send(Method.EditCameraNode,
            new EditCameraNode { CameraIndex = camera, OperType = operation, OptValue = value, OptStr = text, OptBool = isOn });
        Frames();
    }

    /// <summary>
    /// The type is sent beside the packed effect, so the caller has to pass the two that belong
    /// together.
    /// </summary>
    static void SetEffect(int camera, MsgType type, Google.Protobuf.IMessage effect)
    {
        Send(Method.EditCameraPostEffects, new EditCameraPostEffects
        {
            CameraIndex = camera,
            OperTpye = EditCameraPostEffects.Types.OperType.SetData,
            MType = type,
            Msg = Any.Pack(effect),
        });
        Frames();
    }

    [Fact]
    public void A_scene_that_is_saved_while_the_view_looks_through_a_light_keeps_the_viewpoint_of_its_camera() => Run(() =>
    {
        LookThrough(1);
        var place = Camera(1).Transform.Position;
        Send(Method.CreateLight, new CreateLight { LType = TXLightType.Spot });
        Frames(2);
        Send(Method.AlignViewToSelected, new AlignViewToSelected { IsBegin = true, Index = All<ArchiveLight>().Last().index });
        Frames(5);
        // The view must really have left the camera for the light, or saving could not confuse the
        // two places.
        Assert.NotEqual(place, LayerCom.Get.mainCamera.Transform.Position);
        Save(File());
        Load(File());
        Near(place, Camera(1).Transform.Position);
    });

    [Fact]
    public void The_frame_of_a_new_camera_has_the_shape_of_the_open_page() => Run(() =>
    {
        var page = new Size { Width = 100, Height = 160 };
        Send(Method.OpenPainting, new OpenPainting { PageSize = page, OriginSize = page, TovixLayer = new() });
        // The page has to be open before the camera is created, because the camera takes its shape
        // at that moment.
        WaitFor(Method.OpenComplete);
        // Width by height, 100 / 160. A float holds 0.625 exactly, so no tolerance is needed.
        Assert.Equal(0.625f, Create().cameraNode.AspectRatio);
    });

    [Theory]
    [InlineData(false), InlineData(true)]
    public void A_scene_that_is_saved_while_a_camera_moves_has_it_at_its_goal(bool isTurn) => Run(() =>
    {
        LookThrough(1);
        var turn = new SetCameraShortcutViewType { SType = ShortcutViewType.LeftView, TargetIndex = 1 };
        if (isTurn) Send(Method.SetCameraShortcutViewType, turn);
        else InputCom.Get.DoLookAt(new(5, 1, 5), Quaternion.Identity, new(5, 1, 8));
        // Few enough frames that the move is still under way when the scene is saved.
        Frames(5);
        var view = LayerCom.Get.mainCamera.Transform;
        var onTheWay = view.Position;
        Save(File());
        // The goal is found by letting the same move run to its end after the save.
        Frames(60);
        var goal = view.Position;
        // Guards the test itself: had the move already ended at the save, the loaded position
        // would match in any case.
        Assert.NotInRange(Vector3.Distance(onTheWay, goal), 0, 0.1f);
        Load(File());
        Near(goal, Camera(1).Transform.Position);
    });

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Undoing_the_change_of_a_cameras_kind_leaves_the_view_where_it_has_been_turned_since(bool isSetting) => Run(() =>
    {
        LookThrough(1);
        Select(Camera(1));
        if (isSetting)
            Send(Method.EditCameraNode, new EditCameraNode
            {
                CameraIndex = 1,
                OperType = EditCameraNode.Types.OperType.SetIsTarget,
                OptBool = true,
            });
        else Send(Method.ReplaceObject, new ReplaceObject { OperType = ReplaceObject.Types.OperType.ReplaceTargetCamera });
        Frames(2);
        var view = LayerCom.Get.cameraMain.Transform;
        // Moves the view after the change of kind. This step is not part of that change, so undo
        // and redo must both leave it alone.
        view.Position += new Vector3(1, 0, 0);
        CameraCom.Get.UpdateArchiveCameraPos();
        Frames(2);
        var turned = view.LocalToWorld;
        Undo();
        Assert.False(Camera(1).isTargetCamera);
        Near(turned.Translation, view.Position);
        Near(turned.Translation, Camera(1).Transform.Position);
        OperStackCom.Get.Redo();
        Frames(2);
        Assert.True(Camera(1).isTargetCamera);
        Near(turned.Translation, view.Position);
    });

    [Fact]
    public void The_sky_of_a_new_background_turns_with_the_camera_as_it_does_after_a_reload() => Run(() =>
    {
        LookThrough(1);
        Edit(EditCameraNode.Types.OperType.SetHdrAngle, 25);
        Send(Method.AddScene, new AddScene { Id = "room", Path = "bg/room" });
        Frames(2);
        // The angle is a percentage of a full turn, so 25 gives 90 degrees. The new background
        // must not reset it to 0.
        Assert.Equal(90, Drawing.Surroundings.Sky!.Get<float>("_Rotation"));
    });

    [Fact]
    public void All_cameras_show_the_sky_of_a_new_background_unless_they_have_one_of_their_own() => Run(() =>
    {
        LookThrough(0);
        Create();
        Edit(EditCameraNode.Types.OperType.SetHdrName, text: "dusk", camera: 2);
        Send(Method.AddScene, new AddScene { Id = "classroom", Path = "bg/classroom" });
        Frames(2);
        // Camera 3 is created after the background was added, so it shows that later cameras get
        // its sky too, while camera 2 keeps the one it was given.
        Create();
        var skies = Enumerable.Range(0, 4).Select(static index => Camera(index).cameraNode.HdrName);
        Assert.Equal(["outdoor_day", "outdoor_day", "dusk", "outdoor_day"], skies);
        Assert.False(Camera(1).cameraNode.IsShowBg);   // the gradient would hide the sky
    });

    [Fact]
    public void The_view_keeps_its_sky_when_a_background_is_copied() => Run(() =>
    {
        LookThrough(1);
        Send(Method.AddScene, new AddScene { Id = "room", Path = "bg/room" });
        Frames(2);
        // Set after the background was added, since adding one brings its own sky. The copy must
        // not do so again.
        Edit(EditCameraNode.Types.OperType.SetHdrName, text: "dusk");
        AssetsCom.Get.CopyAsset(All<ArchiveScene>().Single());
        Assert.Equal("dusk", Drawing.Surroundings.Sky!.Name);
        Assert.Equal(2, All<ArchiveScene>().Count());
    });

    [Fact]
    public void A_new_camera_has_the_background_of_the_view() => Run(() =>
    {
        LookThrough(1);
        Edit(EditCameraNode.Types.OperType.SetHdrAngle, 25);
        Edit(EditCameraNode.Types.OperType.SetHdrScale, 40);
        Camera(1).cameraNode.BgColorEnd = new() { R = 200, A = 255 };
        // The looks are compared as values, with the effects blanked on both sides so that only
        // the background settings count.
        Assert.Equal(Camera(1).Look with { Effects = null }, Create().Look with { Effects = null });
    });

    [Fact]
    public void The_view_uses_the_position_lens_and_sky_of_the_current_camera() => Run(() =>
    {
        Edit(EditCameraNode.Types.OperType.SetLensFov, 50);
        Edit(EditCameraNode.Types.OperType.SetNearPlan, 100);
        Edit(EditCameraNode.Types.OperType.SetHdrName, text: "dusk");
        Edit(EditCameraNode.Types.OperType.SetHdrAngle, 25);
        Edit(EditCameraNode.Types.OperType.SetLensDis, 30);
        Camera(1).Transform.Position = new(1, 2, 3);
        Assert.NotEqual("dusk", Drawing.Surroundings.Sky!.Name);   // the camera is not current yet

        LookThrough(1);
        // A lens option of 50 gives a field of view of 90 degrees, and a near plane option of 100
        // gives 10.
        Assert.Equal((90f, 10f), (LayerCom.Get.cameraMain.FieldOfView, LayerCom.Get.cameraMain.Near));
        Assert.Equal(new(1, 2, 3), LayerCom.Get.cameraMain.Transform.Position);
        Assert.Equal(("dusk", 90f, 30f),
            (Drawing.Surroundings.Sky!.Name, Drawing.Surroundings.Sky.Get<float>("_Rotation"), Drawing.Surroundings.ShadowDistance));
        // The lowest option gives 1 degree, not 0.
        Edit(EditCameraNode.Types.OperType.SetLensFov, 0);
        Assert.Equal(1, LayerCom.Get.cameraMain.FieldOfView);
        // The switch is sent as off, so the sky is removed altogether.
        Edit(EditCameraNode.Types.OperType.SetIsShowHdr);
        Assert.Null(Drawing.Surroundings.Sky);

        var list = Ask(Method.GetCameraNodeList, new GetCameraNodeList()).NodeList;
        Assert.Equal([("c_0", false), ("c_1", true)], list.Select(static n => (n.Name, n.IsCurUse)));
    });

    [Theory]
    [InlineData("camera", false), InlineData("group", false), InlineData("camera", true), InlineData("target", true)]
    public void The_view_follows_when_an_edit_moves_its_camera(string edited, bool isTarget) => Run(() =>
    {
        var group = Node<ArchiveGroup>(AssetsCom.Get.AddGroup());
        var camera = Camera(1);
        // As a child of the group, the camera moves when only the group is edited, and the view
        // has to follow that as well.
        camera.Transform.SetParent(group.Transform);
        LookThrough(1);
        if (isTarget) Edit(EditCameraNode.Types.OperType.SetIsTarget, isOn: true);
        var view = LayerCom.Get.cameraMain.Transform;
        Select(edited switch { "camera" => camera, "group" => group, _ => camera.targetTran!.Get<ArchiveLocator>()! });

        // Looking around before the edit is no part of it.
        view.TurnAround(camera.tPos, Vector3.UnitY, 20);
        // Stores the turned view in the camera, so that the undo below must return to this place
        // and not to the one before the turn.
        CameraCom.Get.UpdateArchiveCameraPos();
        var before = view.LocalToWorld;
        // The target's place as the view sees it: X and Y tell where it is in the picture, Z how
        // far away.
        var targetInView = view.ToLocal(camera.tPos);
        Send(Method.EditChannelBoxNode, new EditChannelBoxNode
        {
            OperType = EditChannelBoxNode.Types.OperType.SetCurValue,
            CAxis = ChannelAxis.MoveX,
            OptValue = 3,
        });
        Frames(2);
        var after = view.LocalToWorld;
        // An edit that moved nothing would pass the comparisons after it.
        Assert.NotEqual(before, after);
        AssertViewIsCamera();
        // The target has to stay at the same point of the picture. Its distance is left out,
        // because moving only the camera or only the target changes it.
        Near(targetInView with { Z = 0 }, view.ToLocal(camera.tPos) with { Z = 0 });

        Undo();
        AssertViewIsCamera();
        AssertViewIs(before);
        Redo();
        AssertViewIsCamera();
        AssertViewIs(after);

        void AssertViewIsCamera()
        {
            Near(camera.ViewTransform.Position, view.Position);
            Near(camera.ViewTransform.Forward, view.Forward);
        }

        // Compares place and direction only, with forward being the local Z axis. Roll about that
        // axis is not checked.
        void AssertViewIs(Matrix4x4 expected)
        {
            Near(expected.Translation, view.Position);
            Near(Vector3.TransformNormal(Vector3.UnitZ, expected), view.Forward);
        }
    });

    [Fact]
    public void The_body_of_a_copied_camera_does_not_block_the_view() => Run(() =>
    {
        Send(Method.CopyCamera, new CopyCamera());
        Frames();
        var view = LayerCom.Get.cameraDeputy.Transform;
        var body = All<ArchiveCamera>().Last().cameraTran;
        Near(view.Position, body.Position);
        // The view stands at the origin of the body and looks along positive Z, so a mesh that
        // lies wholly at negative Z is behind it.
        Assert.True(body.Get<MeshRenderer>()!.Mesh!.Bounds.Max.Z < 0);
    });

    [Fact]
    public void A_camera_never_sees_its_own_body() => Run(() =>
    {
        LoggedErrors.Expect("There is no camera \"c_7\"");
        Assert.False(Camera(1).cameraTran.Object.Active);   // the view begins inside it
        // Moved away from the viewpoint, the body of a camera that is not in use must appear.
        Camera(1).Transform.Position += Vector3.UnitX;
        Frames();
        Assert.True(Camera(1).cameraTran.Object.Active);
        // The second pass chooses the camera that is already in use, which must not bring its body
        // back.
        for (var i = 0; i < 2; i++)
        {
            LookThrough(1);
            Assert.False(Camera(1).cameraTran.Object.Active);
        }
        // A camera that does not exist is asked for. The error announced above is logged, and c_1
        // stays in use with its body hidden.
        Send(Method.SetCamera, new SetCamera { Id = "c_7" });
        Frames();
        Assert.Equal("c_1", CameraCom.Get.curVCameraId);
        Assert.False(Camera(1).cameraTran.Object.Active);

        LookThrough(0);
        Assert.True(Camera(1).cameraTran.Object.Active);
        Assert.False(Camera(0).cameraTran.Object.Active);
    });

    [Fact]
    public void The_camera_view_uses_a_shot_camera_and_the_free_view_uses_camera_0() => Run(() =>
    {
        try
        {
            Ask(Method.SetViewMode, new SetViewMode
            {
                Mode = SetViewMode.Types.ViewMode.Camera,
                MixedStartPos = new(),
                MixedViewSize = new() { Width = 320, Height = 200 },
            });
            Assert.Equal("c_1", CameraCom.Get.curVCameraId);
        }
        finally { Ask(Method.SetViewMode, new SetViewMode()); }
        // Leaving out the mode asks for the free view. This is done in a finally block so that a
        // failure does not leave the next test in the camera view.
        Assert.Equal("c_0", CameraCom.Get.curVCameraId);
    });

    [Fact]
    public void New_cameras_take_the_lowest_free_number() => Run(() =>
    {
        Create();
        var third = Create();
        // Deletes a camera from the middle, so that number 2 is free while 3 is taken.
        ObjSelectCom.Get.ClearAndAddSelectEntitys([Camera(2)]);
        Send(Method.DelObject, new DelObject());
        Frames(2);
        Assert.Equal("c_2", Create().Object.Name);

        Edit(EditCameraNode.Types.OperType.SetLensFov, 70, camera: 3);
        third.Transform.Position = new(4, 5, 6);
        Send(Method.CopyCamera, new CopyCamera { CameraIndex = 3 });
        Frames();
        Assert.Equal((70f, new Vector3(4, 5, 6)), (Camera(4).cameraNode.Area, Camera(4).Transform.Position));
        // The name and index stored in the node have to be those of the copy, not the ones copied
        // from camera 3.
        Assert.Equal(("c_4", 4), (Camera(4).cameraNode.Name, Camera(4).cameraNode.CameraIndex));
        Assert.Same(Camera(4).Transform, ObjSelectCom.Get.GetLastTranInfo()!.transform);
    });

    [Fact]
    public void A_request_for_a_camera_that_is_not_there_changes_nothing_and_is_answered() => Run(() =>
    {
        Send(Method.CopyCamera, new CopyCamera { CameraIndex = 9 });
        Edit(EditCameraNode.Types.OperType.SetLensFov, 70, camera: 9);
        Send(Method.SelectObject, new SelectObject { Object = 123456 });
        // Nothing is in focus, so the answer has no node, but it has to arrive all the same.
        Assert.Null(Ask(Method.EditCameraNode, new EditCameraNode { CType = CameraType.CurFocus }).Node);
        Assert.Equal(["c_0", "c_1"], All<ArchiveCamera>().Select(static c => c.Object.Name));
        // The edit with 70 was meant for camera 9 and must not have landed on another one.
        Assert.All(All<ArchiveCamera>(), static c => Assert.Equal(20, c.cameraNode.Area));
    });

    [Fact]
    public void A_host_that_chooses_a_missing_camera_does_not_edit_the_one_in_use() => Run(() =>
    {
        var area = Camera(0).cameraNode.Area;
        LoggedErrors.Expect("There is no camera");
        Send(Method.SetCamera, new SetCamera { Id = "c_9" });
        var edit = new EditCameraNode
        {
            CType = EditCameraNode.Types.CameraType.CurUse,
            OperType = EditCameraNode.Types.OperType.SetLensFov,
            OptValue = 60,
        };
        // The host's last choice failed, so its edit of the current camera must not fall on camera
        // 0, which it did not choose.
        Send(Method.EditCameraNode, edit);
        Frames();
        Assert.Equal(area, Camera(0).cameraNode.Area);
        // The same edit made by a person does apply, because a person means the camera that the
        // view shows.
        SendByPerson(Method.EditCameraNode, edit);
        Frames();
        Assert.Equal(60, Camera(0).cameraNode.Area);
    });

    [Fact]
    public void A_filter_is_applied_once_and_later_edits_are_kept() => Run(() =>
    {
        LookThrough(1);
        Edit(EditCameraNode.Types.OperType.SetFilter, text: "Retro/tape");
        Assert.True(Drawing.Volumes.Get<ColorLookup>().Active);

        SetEffect(1, MsgType.CameraFilmGrain, new CameraFilmGrain { IsOn = true, Intensity = new() { IsOn = true, SValue = 90 } });
        Edit(EditCameraNode.Types.OperType.SetLensFov, 30);
        LookThrough(0);
        Assert.False(Drawing.Volumes.Get<ColorLookup>().Active);
        LookThrough(1);
        // The option 90 is stored as 0.9. Had the filter been applied again on returning to the
        // camera, the grain would be back at the preset's 0.4.
        Assert.Equal(0.9f, Drawing.Volumes.Get<FilmGrain>().Intensity.Value, 3);
        Assert.True(Drawing.Volumes.Get<ColorLookup>().Active);
        // Another camera gets the unmodified preset.
        Edit(EditCameraNode.Types.OperType.SetFilter, text: "Retro/tape", camera: 0);
        // The edit of camera 1 must have changed only its own profile and not the preset that both
        // cameras use.
        Assert.Equal(0.4f, Camera(0).volumeProfile.Get<FilmGrain>().Intensity.Value, 3);

        Edit(EditCameraNode.Types.OperType.SetFilter, text: "../../Retro/tape");
        // A path that leads out of the filter folder gives no effects, and those of the filter
        // before it are gone too.
        Assert.Empty(Camera(1).volumeProfile.Effects);
    });

    [Fact]
    public void Post_effects_survive_save_and_load_exactly() => Run(() =>
    {
        Edit(EditCameraNode.Types.OperType.SetFilter, text: "Retro/tape");
        Edit(EditCameraNode.Types.OperType.SetFilter, text: "cinefilm/teal", camera: Create().cameraIndex);
        SetEffect(2, MsgType.CameraLensType, new CameraLensType { LType = CameraLensType.Types.LensType.WaiAngle });
        SetEffect(2, MsgType.CameraLiftGammaGain, new CameraLiftGammaGain
        {
            IsOn = true,
            GammaColor = new() { IsOn = true, SColor = new() { R = 255, G = 128, B = 0, A = 255 } },
        });
        // The written text is compared, so any setting that is lost or rounded on the way through
        // the file shows up.
        var before = new[] { 1, 2 }.Select(static i => Camera(i).volumeProfile.Write()).ToArray();
        Assert.Contains("LensDistortion", before[0]);
        Assert.Contains("LiftGammaGain", before[1]);
        Save(File());
        Load(File());
        Assert.Equal(before, new[] { 1, 2 }.Select(static i => Camera(i).volumeProfile.Write()));
        Assert.Equal(CameraNode.Types.LensType.WaiAngle, Camera(2).cameraNode.Lens);

        // Files of older versions have the effect records but no serialized profile.
        var old = Read(File());
        NodeNumbers.Visit(old.Nodes, static n =>
        {
            // Other nodes carry a different message in Ext, and Unpack throws when the type does
            // not match.
            if (n.Type != NodeType.Camera) return;
            var ext = n.Ext.Unpack<VirtualCameraExt>();
            // With no serialized profile, the look has to be rebuilt from the effect records. The
            // path set below names another filter than camera 2 has, so finding cinefilm_teal at
            // the end shows that the records take precedence.
            ext.Look = "";
            ext.Node.FilterPath = "Retro/tape";
            // Unpack returns a new message, so the changes reach the file only when they are
            // packed again.
            n.Ext = Any.Pack(ext);
        });
        Write(File("old"), old);
        Load(File("old"));
        LookThrough(2);
        var look = Camera(2).volumeProfile;
        Assert.Equal("cinefilm_teal", look.Get<ColorLookup>().Texture.Value!.Name);
        Assert.True(look.Get<LensDistortion>().Active && look.Get<LiftGammaGain>().Gamma.Override);
    });

    [Fact]
    public void A_target_camera_keeps_looking_at_its_target() => Run(() =>
    {
        var camera = Create(isTarget: true);
        // The body is what gets selected, so that moving the selection moves the viewpoint and not
        // the target.
        Assert.Same(camera.cameraTran, ObjSelectCom.Get.GetLastTranInfo()!.transform);
        camera.cameraTran.Position = new(3, 1, 0);
        camera.targetTran!.Position = new(0, 2, 4);
        Frames();
        AssertAims(camera, new(3, 1, 0), new(0, 2, 4));
        Assert.True(camera.lineRenderer.Object.ActiveInScene);

        LookThrough(2);
        AssertAims(camera, new(3, 1, 0), new(0, 2, 4));
        Near(new(3, 1, 0), LayerCom.Get.cameraMain.Transform.Position);
        Near(new(0, 2, 4), CameraCom.Get.targetPos);
        Frames(2);
        // The line and the target are only helpers for editing, so they are hidden while the view
        // looks through this camera.
        Assert.False(camera.lineRenderer.Object.ActiveInScene || camera.targetTran.Object.ActiveInScene);

        LookThrough(0);
        Assert.True(camera.lineRenderer.Object.ActiveInScene && camera.targetTran.Object.ActiveInScene);
        // A scale on the body shows whether it is handed to the camera itself when the target is
        // taken away.
        camera.cameraTran.LocalScale = new(1, 2, 1);
        var rotation = camera.cameraTran.Rotation;
        // The switch is sent as off, which makes it a free camera: the camera takes over the
        // place, rotation and scale of its body, and the locator of the target is removed.
        Edit(EditCameraNode.Types.OperType.SetIsTarget, camera: 2);
        Near(new(3, 1, 0), camera.Transform.Position);
        Near(new(1, 2, 1), camera.Transform.LocalScale);   // that of the body is not saved for a free camera
        Near(Vector3.One, camera.cameraTran.LocalScale);
        Assert.True(Maths.Angle(rotation, camera.Transform.Rotation) < 0.01f);
        Assert.Empty(All<ArchiveLocator>());
    });

    [Fact]
    public void A_target_camera_stays_where_it_is_while_the_view_is_on_a_detour() => Run(() =>
    {
        var camera = Create(isTarget: true);
        camera.cameraTran.Position = new(3, 1, 0);
        camera.targetTran!.Position = new(0, 2, 4);
        Frames();
        LookThrough(2);
        // From here on the view moves without taking its camera along. Without the detour, the
        // alignment below would move the camera, as it does in the test of a pose.
        CameraCom.Get.BeginDetour();
        CameraCom.Get.AlignViewToTran2(Quaternion.Identity, new(0, 1, -5));
        Frames();
        Near(new(0, 1, -5), LayerCom.Get.mainCamera.Transform.Position);
        AssertAims(camera, new(3, 1, 0), new(0, 2, 4));
        // Leaving the camera is a moment at which the view's place could be stored in it, so the
        // aim is checked again here.
        LookThrough(0);
        AssertAims(camera, new(3, 1, 0), new(0, 2, 4));
        LookThrough(2);
        Near(new(3, 1, 0), LayerCom.Get.mainCamera.Transform.Position);
    });

    /// <summary>
    /// The target must differ from the body, as there is no direction to compare otherwise. Place
    /// is checked as well as angle, because a camera moved along its line of sight would still aim
    /// correctly.
    /// </summary>
    static void AssertAims(ArchiveCamera camera, Vector3 body, Vector3 target)
    {
        Near(body, camera.cameraTran.Position);
        Near(target, camera.targetTran!.Position);
        Assert.True(Maths.Angle(camera.cameraTran.Forward, target - body) < 0.1f);
    }

    [Theory]
    [InlineData(false), InlineData(true)]
    public void A_target_camera_survives_save_and_load_with_its_target(bool isInUse) => Run(() =>
    {
        var camera = Create(isTarget: true);
        camera.cameraTran.Position = new(3, 1, 0);
        camera.targetTran!.Position = new(0, 2, 4);
        Frames();
        if (isInUse) LookThrough(2);
        // The second round saves what the first one loaded, so drift that adds up or a second
        // locator would show.
        for (var i = 0; i < 2; i++)
        {
            Save(File());
            Load(File());
            AssertAims(Camera(2), new(3, 1, 0), new(0, 2, 4));
            Assert.Single(All<ArchiveLocator>());
            Assert.Same(Camera(2).Transform, Camera(2).targetTran!.Parent);
        }
    });

    [Fact]
    public void What_is_composed_in_the_free_view_is_kept_even_if_a_host_has_chosen_a_shot_camera() => Run(() =>
    {
        Send(Method.SetCamera, new SetCamera { Id = "c_1" });
        Frames();
        // Although c_1 was chosen, the free view still draws through the deputy camera, and what
        // is composed there belongs to camera 0.
        var view = LayerCom.Get.cameraDeputy.Transform;
        view.Position = new(2, 1.5f, -3);
        CameraCom.Get.UpdateArchiveCameraPos();
        LookThrough(0);
        Near(new(2, 1.5f, -3), view.Position);
    });

    [Fact]
    public void A_target_camera_in_use_keeps_the_viewpoint_of_a_pose_through_save_and_load() => Run(() =>
    {
        Create(isTarget: true);
        LookThrough(2);
        CameraCom.Get.AlignViewToTran2(Quaternion.Identity, new(3, 1, 0));
        SaveAndReload();
        // Without rotation the camera looks along positive Z, and its target is expected 2 units
        // ahead: (3, 1, 0) + (0, 0, 2).
        AssertAims(Camera(2), new(3, 1, 0), new(3, 1, 2));
    });

    [Fact]
    public void A_move_of_the_free_view_ends_when_another_camera_is_chosen() => Run(() =>
    {
        var target = Camera(1).tPos;
        InputCom.Get.DoLookAt(new(5, 1, 5), Quaternion.Identity, new(5, 1, 8));
        Send(Method.SetViewMode, new SetViewMode { Mode = SetViewMode.Types.ViewMode.Camera });
        // Long enough for the move to have finished, had it gone on in the camera that is now in
        // use.
        Frames(60);
        var after = Camera(1).tPos;
        // The free view is restored before the assertion, so that a failure does not leave the
        // camera view on.
        Send(Method.SetViewMode, new SetViewMode());
        Frames();
        Near(target, after);
    });

    [Fact]
    public void A_turn_to_a_standard_view_ends_at_its_goal_and_leaves_the_next_camera_alone() => Run(() =>
    {
        var turned = Create(isTarget: false);
        Send(Method.SetViewMode, new SetViewMode { Mode = SetViewMode.Types.ViewMode.Camera });
        Send(Method.SetCamera, new SetCamera { Id = "c_2" });
        Frames(2);
        var next = Camera(1).Transform.Position;
        Send(Method.SetCameraShortcutViewType, new SetCameraShortcutViewType { SType = ShortcutViewType.LeftView, TargetIndex = 2 });
        // Interrupts the turn of camera 2 while it is still under way.
        Frames(5);
        Send(Method.SetCamera, new SetCamera { Id = "c_1" });
        Frames(60);
        var view = LayerCom.Get.cameraMain.Transform.Position;
        Send(Method.SetViewMode, new SetViewMode());
        Frames();
        Near(next, view);
        Near(next, Camera(1).Transform.Position);
        // The camera that was left behind must have arrived at its goal, which for the left view
        // means looking along positive X.
        Near(Vector3.UnitX, turned.Transform.Forward);
    });

    [Fact]
    public void A_copy_of_a_target_camera_has_a_target_of_its_own() => Run(() =>
    {
        var camera = Create(isTarget: true);
        var body = camera.cameraTran.Position;
        camera.targetTran!.Position = new(0, 2, 4);
        Frames();
        Send(Method.CopyCamera, new CopyCamera { CameraIndex = 2 });
        Frames();
        var copy = Camera(3);
        AssertAims(copy, body, new(0, 2, 4));
        // Moves only the copy's target. If the two cameras shared one, the first would now aim
        // here as well.
        copy.targetTran!.Position = Vector3.UnitY;
        Frames();
        AssertAims(camera, body, new(0, 2, 4));
    });

    [Fact]
    public void Effects_are_queried_by_camera_and_type() => Run(() =>
    {
        SetEffect(1, MsgType.CameraVignette, new CameraVignette { IsOn = true, Intensity = new() { IsOn = true, SValue = 40 } });
        // With the operation left out, the message reads instead of setting. The answer is in the
        // unit that was sent, 40 and not 0.4.
        var answer = Ask(Method.EditCameraPostEffects, new EditCameraPostEffects { CameraIndex = 1, MType = MsgType.CameraVignette });
        Assert.Equal(40, answer.Msg.Unpack<CameraVignette>().Intensity.SValue);
        // An effect that was never set on this camera is answered as switched off, whereas a
        // camera that does not exist gives no message at all.
        Assert.False(Ask(Method.EditCameraPostEffects, new EditCameraPostEffects { CameraIndex = 0, MType = MsgType.CameraVignette })
            .Msg.Unpack<CameraVignette>().IsOn);
        Assert.Null(Ask(Method.EditCameraPostEffects, new EditCameraPostEffects { CameraIndex = 9, MType = MsgType.CameraVignette }).Msg);
    });

    [Fact]
    public void The_display_mask_applies_to_the_main_and_deputy_cameras_but_not_the_mini_view() => Run(() =>
    {
        var before = Ask(Method.SwitchDisplay, new SwitchDisplay { IsMini = true }).DisType;
        // The mask has one bit for each layer, so this shows props alone.
        Send(Method.SwitchDisplay, new SwitchDisplay { OperType = SwitchDisplay.Types.OperType.SetData, DisType = 1 << SceneLayers.Prop });
        Frames();
        Assert.Equal((1u << SceneLayers.Prop, 1u << SceneLayers.Prop), (LayerCom.Get.cameraMain.Mask, LayerCom.Get.cameraDeputy.Mask));
        Assert.Equal(before, Ask(Method.SwitchDisplay, new SwitchDisplay { IsMini = true }).DisType);
    });

    [Fact]
    public void The_shot_does_not_turn_when_its_camera_gets_a_target_or_is_loaded_again() => Run(() =>
    {
        LookThrough(1);
        var view = LayerCom.Get.cameraMain.Transform;
        view.Position = new(2, 1.5f, -3);
        view.Euler = new(5, 300, 0);
        CameraCom.Get.UpdateArchiveCameraPos();
        // The new target has to be placed on the line of sight, since the camera turns towards it
        // and the shot would swing otherwise.
        Edit(EditCameraNode.Types.OperType.SetIsTarget, isOn: true);
        LookThrough(0);
        Save(File());
        Load(File());
        LookThrough(1);
        // Loading may have replaced the camera behind the view, so its transform is fetched again.
        view = LayerCom.Get.cameraMain.Transform;
        Near(new(2, 1.5f, -3), view.Position);
        Assert.True(Maths.Angle(view.Rotation, Maths.FromEuler(new(5, 300, 0))) < 0.05f);
    });
}
