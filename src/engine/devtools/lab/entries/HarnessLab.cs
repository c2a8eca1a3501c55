/*
 * Puts the commands of a shared test harness on lab controls, so that they can be run by hand.
 * Both entries begin with UseHarness, which keeps the entry alive across scene loads and sets a
 * flag on the harness until the entry closes. Strip then builds its buttons from a table of
 * captions and actions. MangaPages shows the harness's page number and the neighbouring pages, and
 * redraws them when the harness reports a change of view mode.
 */
using RuruzAdi;
using Tovix.Platform;
using VuVOD;

namespace Tovix3;

/// <summary>The lab entries for the test commands of the harness.</summary>
static class HarnessLab
{
    public static void Strip(LabScene lab)
    {
        // Turns the slider's share into metres: its starting value of 0.5 corresponds to 10.
        const float MaxShadowMetres = 20;
        var harness = UseHarness(lab);
        var strip = lab.Add<Tovix3TestUICB>();
        harness.NumberSceneAsNewPage();
        lab.AddSelectedFigure(static _ => { });

        var modes = lab.Panel.Row();
        modes.Dropdown(cells: 2, 0, "Move", "Rotate", "Scale").Slim().Changed += Tovix3TestUICB.OnSublineTogChange;
        modes.Dropdown(cells: 2, 2, "FK", "IK", "FK and IK").Slim().Changed += Tovix3TestUICB.OnIKFKTogChange;
        modes.Dropdown(cells: 2, 0, "Global", "Local").Slim().Changed += Tovix3TestUICB.OnSpaceTogChange;
        (string Caption, Action Run)[] commands =
        [
            ("Body pose", Tovix3TestUICB.OnClickPlayPose),
            ("Hand poses", Tovix3TestCom.PlayHandPoses),
            ("Face pose", Tovix3TestCom.PlayFacePose),
            ("Write pose", Tovix3TestCom.SaveSelectedPose),
            ("Delete", Tovix3TestUICB.OnClickDelCurTarget),
            ("Load assets", Tovix3TestUICB.OnClickLoadAsset),
            ("View mode", strip.OnClickOpenPting),
            ("Small inset", Tovix3TestCom.ShowFixedMixedView),
            ("Capture", Tovix3TestUICB.OnClickCapture),
            ("Wide page", () => lab.Start(ShowPage(harness.SendOpenPainting))),
            ("Tall page", () => lab.Start(ShowPage(Tovix3TestCom.SendOpenPainting2))),
            ("Log layers", () => harness.DecodeTovixLayerNode(Tovix3TestCom.BuiltInTree())),
            ("Log scene", static () => Tovix3TestCom.DumpScene(ArchiveCom.Get.ArchiveAll(out _))),
            ("Save scene", Tovix3TestUICB.OnClickSaveTovixScene),
            ("Load scene", Tovix3TestUICB.OnClickLoadTovixScene),
            ("Square shot", Tovix3TestCom.Capture),
            ("Log index", static () => Tovix3TestUICB.OnInitSceneSelected(0)),
            ("Delete figure", DeleteFirstFigure),
        ];
        // The 18 commands make six rows of three. At two cells a button, a row is six cells wide,
        // like the row of dropdowns above. A command added to the table needs no change here.
        foreach (var line in commands.Chunk(3))
        {
            var row = lab.Panel.Row();
            foreach (var (caption, run) in line) row.Button(caption, cells: 2).Slim().Clicked += run;
        }

        var look = lab.Panel.Row();
        look.Button("Occlusion", cells: 2).Slim().Clicked += Tovix3TestCom.ModifyRenderFeature;
        look.Dropdown(cells: 4, 0, "Plain lens", "Wide angle", "Fisheye").Slim().Changed += SelectLens;
        lab.AddSlider("shadows", 0.5f).Changed += static part => Tovix3TestCom.ChangeShadowDistance(part * MaxShadowMetres);
    }

    public static void MangaPages(LabScene lab)
    {
        var harness = UseHarness(lab);
        // The sample page is only made when there are no stored pages to resume. It waits for the
        // figure, so that the page has something to show.
        if (!harness.ResumeStoredPages())
        {
            harness.NumberSceneAsNewPage();
            lab.AddFigure(_ => harness.Start(harness.ShowSamplePage(OpenPainting.Types.PaintingType.Normal, "1")));
        }

        var title = lab.Panel.Line("", cells: 6, Align.Middle);
        var turners = lab.Panel.Row();
        var previous = AddTurner(turners, "Previous (A)", harness.PreMangaIndex);
        var next = AddTurner(turners, "Next (C)", harness.AddMangaIndex);
        lab.Panel.Button("New page", cells: 6).Clicked += harness.CreateNewManga;
        // The buttons do not redraw anything themselves; they rely on this event. The direct call
        // below fills in the first state, for which no event may come.
        lab.Listen(MODEL_EVENT.UPDATE_VIEWMODE, _ => Refresh());
        Refresh();

        // At either end of the range one of the two indices lies outside it: page 0 asks for
        // picture -1, and the last page asks for one past saveIndexMax. ShowPicture accepts null
        // for a page without a picture.
        void Refresh()
        {
            title.Text = $"Page {harness.saveIndex} (0 to {harness.saveIndexMax})";
            ShowPicture(previous, harness.LoadSaveFilePic(harness.saveIndex - 1));
            ShowPicture(next, harness.LoadSaveFilePic(harness.saveIndex + 1));
        }
    }

    /// <summary>Switches on what the harness does only in the lab. The entry outlives the scenes that its controls load.</summary>
    static Tovix3TestCom UseHarness(LabScene lab)
    {
        var harness = Tovix3TestCom.Get;
        lab.Object.Persistent = true;
        lab.Add<HarnessKeys>();
        harness.ReopensPage = true;
        // The harness is reached through a shared instance and outlives the entry, so the flag has
        // to be taken back here.
        lab.Closed += () => harness.ReopensPage = false;
        return harness;
    }

    /// <summary>
    /// Opens the page at once, then gives it two frames to take effect before the view switches to
    /// the shot camera. It must run as a routine, since a plain call would execute none of it.
    /// </summary>
    static IEnumerator<Wait> ShowPage(Action open)
    {
        open();
        yield return Wait.Frame;
        yield return Wait.Frame;
        Tovix3TestCom.LookThroughShotCamera();
    }

    /// <summary>
    /// Does nothing when the scene has no figure left.
    /// </summary>
    static void DeleteFirstFigure()
    {
        if (Ring.Get.GetGoEntity<ArchiveActor>() is { } figure) Tovix3TestCom.DelTarget(figure);
    }

    /// <summary>
    /// Prepares the volumes before the harness picks the lens. A volume without a profile of its
    /// own first gets a copy of the shared one, so that the change does not reach other users of
    /// the shared profile; one with neither is passed over. Get is called for its effect on the
    /// profile, as its result is dropped.
    /// </summary>
    static void SelectLens(int lens)
    {
        // The harness only changes profiles that have the effect.
        Ring.Get.Execute<Volume>(static volume => (volume.OwnProfile ??= volume.Shared?.Copy())?.Get<LensDistortion>());
        Tovix3TestCom.SelectLens(lens);
    }

    /// <summary>Adds a button below the picture of the page that it leads to.</summary>
    static Image AddTurner(RectNode row, string caption, Action turn)
    {
        var column = row.Row(column: true);
        // The height is 10/16 of the width, which gives the picture a 16:10 shape.
        var picture = column.New("picture").Fix(Grid.Wide(3), Grid.Wide(3) * 10 / 16).AddImage(Look.Black, Look.Corner);
        column.Button(caption, cells: 3).Clicked += turn;
        return picture;
    }

    /// <summary>
    /// The color tints the texture: white leaves a picture as it is, and black makes an empty frame
    /// look like a blank page.
    /// </summary>
    static void ShowPicture(Image image, Texture? picture)
    {
        image.Texture = picture;
        image.Color = picture == null ? Look.Black : Look.White;
    }
}
