/*
 * Puts one picture into a scene in one of three forms and checks that it survives changes of form,
 * copies, undo, saving and loading. Create sends the request that makes the quad, Edit changes it
 * and returns the program's answer, and CountOnScreen measures the result by the number of pixels
 * in the picture's colour. TheQuad searches the scene anew at each use and fails unless there is
 * exactly one, so a test that makes a copy has to keep the original in a variable first. The
 * counts depend on the camera, which is why tests send SetCamera after a reload before they count.
 */
using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Tovix3;
using Tovix3.Native;
using Xunit;
using static Tovix.Tests.PictureChecks;

namespace Tovix.Tests;

public sealed class QuadTests : SceneFileTest
{
    static readonly Vector4 Red = new(1, 0, 0, 1);
    static readonly Vector4 Green = new(0, 1, 0, 1);

    /// <summary>
    /// Flat is a 2D image on the screen, Plane is that image switched into the scene, and Frame is
    /// created in the scene from the start. The enum is public because public test methods take it
    /// as a parameter.
    /// </summary>
    public enum Form { Flat, Plane, Frame }

    static ArchiveQuad TheQuad => Assert.Single(All<ArchiveQuad>());

    static int CountOnScreen(Vector4 color) => WindowPicture().Count(pixel => pixel.IsNear(color));

    /// <summary>
    /// Fills in the index itself, so callers give the other fields. A request with nothing else set
    /// leaves the form alone and serves to ask for the present state.
    /// </summary>
    static ModifyQuad Edit(ModifyQuad request)
    {
        request.Index = TheQuad.index;
        return Ask(Method.ModifyQuad, request);
    }

    static void Create(Form form)
    {
        Quality.Fixed = Quality.Still;
        LayerCom.Get.mainCamera.Mask = 1u << SceneLayers.Quad;   // the grid and the light would cover a distant plane
        Send(Method.ModifyQuad, new ModifyQuad
        {
            IsNew = true,
            Is3D = form == Form.Frame,
            IsTop = true,
            Id = "picture",
            Path = "quad/picture",
            Uuid = "layer 7",
            Tex = new() { Path = WriteSolid(Red) },
            Position = new() { X = 20, Y = 130, Z = 80, W = 40 },
        });
        Frames();
        // A plane is not created directly: it starts as the flat image above and is then switched.
        if (form == Form.Plane) Edit(new() { IsLayer = true, Is3D = true, IsTop = true });
    }

    /// <summary>Returns a picture of twice the size of the view.</summary>
    static Pixels Export()
    {
        var path = NewPath();
        // Must come before the request, or an earlier UpdateGrid3D could end the wait too soon.
        Received.Clear();
        Send(Method.CapturePainting, new CapturePainting
        {
            ShotType = CapturePainting.Types.ShotType.Shotcut,
            RenderSize = new() { Width = 2 * Screen.Size.X, Height = 2 * Screen.Size.Y },
            Path = path,
        });
        WaitFor(Method.UpdateGrid3D);
        return Open(path);
    }

    [Theory, InlineData(Form.Plane), InlineData(Form.Frame)]
    public void A_picture_in_the_scene_is_selected_by_a_click_on_it(Form form) => Run(() =>
    {
        Create(form);
        // Create left just the quad layer visible. The click has to find the quad among the other
        // layers as well.
        LayerCom.Get.mainCamera.Mask = ~0u;
        // A selection left from creating the quad would make the test pass without the click.
        InputCom.Get.UnSelectTargetObject();
        var box = TovixUtils.CalculateBounds(TheQuad.Transform);
        Ui.Tap(LayerCom.Get.mainCamera.ToPixel(box.Center).AsVector2());
        Frames(30);
        Assert.True(ObjSelectCom.Get.IsSelect(TheQuad.Transform));
    });

    [Theory, InlineData(true), InlineData(false)]
    public void Switching_forms_keeps_the_place_the_index_and_the_uuid(bool isNear) => Run(() =>
    {
        Create(Form.Flat);
        var index = TheQuad.index;
        var flat = WindowPicture();
        Assert.Equal(80 * 40, CountOnScreen(Red));
        Select(TheQuad);

        var report = Edit(new() { IsLayer = true, Is3D = true, IsTop = isNear });
        // Messages are compared as a whole, so the answer must not contain a position or other
        // extra fields.
        Assert.Equal(new ModifyQuad { Index = index, Is3D = true, IsTop = isNear, Uuid = "layer 7" }, report);
        var camera = LayerCom.Get.mainCamera;
        // The Z of a pixel position is the distance from the camera: a near plane stands 1 behind
        // the near limit, a far one 100 before the far limit.
        Assert.Equal(isNear ? camera.Near + 1 : camera.Far - 100, camera.ToPixel(TheQuad.Transform.Position).Z, 0.01f);
        Assert.True(ObjSelectCom.Get.IsSelect(TheQuad.Transform));
        InputCom.Get.UnSelectTargetObject();
        // The plane must cover the same pixels as the flat image did, at whichever distance it
        // stands; a few may differ at the edges.
        Assert.InRange(Differences(flat, WindowPicture()), 0, 10);
        var size = Edit(new());
        Assert.Equal("layer 7", size.Uuid);
        Assert.Equal(80, size.Position.Z, 0.1f);
        Assert.Equal(40, size.Position.W, 0.1f);

        Assert.Equal(new ModifyQuad { Index = index, IsTop = true, Uuid = "layer 7" }, Edit(new() { IsLayer = true, IsTop = true }));
        Assert.InRange(Differences(flat, WindowPicture()), 0, 10);
        // With IsTop unset the flat image goes behind the view, where none of it is seen.
        Edit(new() { IsLayer = true });
        Assert.Equal(0, CountOnScreen(Red));
    });

    [Fact]
    public void A_framed_painting_stays_the_same_image_when_it_becomes_flat_and_solid_again_and_is_loaded() => Run(() =>
    {
        Create(Form.Frame);
        // The texture message has no path, so the frame does not get its image from a file of the
        // test.
        Send(Method.ModifyQuad, new ModifyQuad { Index = TheQuad.index, Tex = new() });
        Edit(new() { IsLayer = true, IsTop = true });
        var image = TheQuad.Get<Image>()!.Texture!;
        var pixels = image.Read();
        Assert.NotEqual(pixels[0, 0], pixels[0, pixels.Height - 1]);   // the field and the sky
        SaveAndReload();
        // The same object is demanded, not just equal pixels, so loading must find the texture
        // again instead of making another.
        Assert.Same(image, TheQuad.Get<Image>()!.Texture);
        Send(Method.SetCamera, new SetCamera { Id = "c_0" });
        Edit(new() { IsLayer = true, Is3D = true });
        Assert.Same(image, TheQuad.Object.Below<MeshRenderer>()!.Materials[0].Get<Texture>("_MainTex"));
    });

    [Theory, InlineData(Form.Flat), InlineData(Form.Plane), InlineData(Form.Frame)]
    public void A_changed_image_survives_copying_storing_saving_and_loading(Form form) => Run(() =>
    {
        Create(form);
        Send(Method.ModifyQuad, new ModifyQuad { Index = TheQuad.index, Tex = new() { Path = WriteSolid(Green) } });
        var shown = CountOnScreen(Green);
        // Guards the comparisons below, which would also hold if nothing were visible before and
        // after.
        Assert.True(shown > 20);

        var original = TheQuad;
        AssetsCom.Get.CopyAsset(original);
        // From here on TheQuad is the copy, so the count shows that the copy does not depend on
        // the original.
        original.Delete();
        Assert.Equal(shown, CountOnScreen(Green));

        // The stored form is taken before the quad is deleted and has to be enough to rebuild it.
        var stored = TheQuad.Archive();
        TheQuad.Delete();
        AssetsCom.Get.LoadDiyArchiveNode(stored);
        Assert.Equal(shown, CountOnScreen(Green));

        SaveAndReload();
        Send(Method.SetCamera, new SetCamera { Id = "c_0" });
        Assert.Equal(shown, CountOnScreen(Green));
        Assert.Equal("layer 7", TheQuad.GetUUID());
    });

    [Theory, InlineData(Form.Flat), InlineData(Form.Plane), InlineData(Form.Frame)]
    public void An_open_scene_keeps_an_image_whose_file_is_gone_and_the_next_load_names_it(Form form) => Run(() =>
    {
        Create(form);
        var path = TheQuad.GetTexPath();
        var shown = CountOnScreen(Red);
        Assert.True(shown > 20);
        // From here the image exists only in the running program, so the undo, the copy and the
        // export have to do without the file.
        System.IO.File.Delete(path);

        TheQuad.Transform.LocalPosition += new Vector3(0, 1, 0);
        EngineChangeCom.Get.Report();
        Frames(5);
        Undo();
        Assert.Equal(shown, CountOnScreen(Red));
        var original = TheQuad;
        AssetsCom.Get.CopyAsset(original);
        original.Delete();
        Assert.Equal(shown, CountOnScreen(Red));
        // The export is twice as large in both directions, hence four times the pixels. Just the
        // flat form has a size known in advance.
        if (form == Form.Flat) Assert.Equal(4 * 80 * 40, Export().Count(static color => color.IsNear(Red)));

        SaveAndReload();
        Send(Method.SetCamera, new SetCamera { Id = "c_0" });
        Assert.Equal(0, CountOnScreen(Red));
        // The quad keeps the path although loading failed, and the message names the file without
        // its folder.
        Assert.Equal(path, TheQuad.GetTexPath());
        Assert.Equal($"找不到图片 {Path.GetFileName(path)}", Assert.Single(SceneObject.All<TipsView>()).Object.Below<Label>()!.Text);
    });

    [Fact]
    public void A_turned_2D_image_is_loaded_as_it_was() => Run(() =>
    {
        Create(Form.Flat);
        TheQuad.Transform.LocalEuler = new(0, 0, 270);
        TheQuad.Transform.LocalScale = new(1, 0.5f, 1);
        var shown = CountOnScreen(Red);
        // Half the height leaves 80 * 20 = 1600 pixels, and a quarter turn does not change their
        // number.
        Assert.Equal(80 * 20, shown);
        SaveAndReload();
        Near(new(0, 0, 270), TheQuad.Transform.LocalEuler);
        Assert.Equal(shown, CountOnScreen(Red));
    });

    [Fact]
    public void An_image_belongs_to_one_quad_and_is_read_again_when_sent_again() => Run(() =>
    {
        Create(Form.Plane);
        var original = TheQuad;
        // Moved aside by twice the quad's width, so that the two do not cover each other and both
        // colours can be counted.
        AssetsCom.Get.CopyAsset(original)!.Transform.Position += original.Transform.Right * original.Transform.LocalScale.X * 2;
        var path = WriteSolid(Green);
        var edit = new ModifyQuad { Index = original.index, Tex = new() { Path = path } };
        Send(Method.ModifyQuad, edit);
        Assert.True(CountOnScreen(Red) > 2000 && CountOnScreen(Green) > 2000);

        // Same path, new content: the second identical request must read the file again and not
        // rely on what it loaded for that path.
        System.IO.File.Copy(WriteSolid(Red), path, overwrite: true);
        Send(Method.ModifyQuad, edit);
        Assert.Equal(0, CountOnScreen(Green));
    });

    [Fact]
    public void An_export_holds_the_2D_images_over_the_view_at_its_own_scale() => Run(() =>
    {
        Create(Form.Flat);
        var picture = Export();
        Assert.Equal(160 * 80, picture.Count(static color => color.IsNear(Red)));
        // The lower left corner (20, 130) of the image is at twice these coordinates in the
        // export.
        Assert.True(picture[40, 260].IsNear(Red));
    });

    [Fact]
    public void A_2D_image_stays_in_its_layer_when_a_container_adopts_it() => Run(() =>
    {
        Create(Form.Flat);
        Node<ArchiveScene>(AssetsCom.Get.CreateEmptyScene("set")).AddToScene(TheQuad);
        Assert.Equal(80 * 40, CountOnScreen(Red));
    });
}
