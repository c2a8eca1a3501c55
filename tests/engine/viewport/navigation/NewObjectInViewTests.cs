/*
 * Checks where newly created figures, lamps, cameras, props, quads and notes are placed, and how
 * the view reacts to them. A test goes through Run, which pretends that panels cover the edges of
 * the window, or through RunInShot, which shows the scene in camera mode without those pretended
 * panels. It then sets up a view, sends creation messages, lets frames pass and looks the new
 * objects up in Ring. The Assert helpers project world points to pixels or cast rays to judge what
 * can be seen. Panels and view mode outlive a test, so both runners reset them in a finally block.
 */
using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix3;
using VuVOD;
using Xunit;

namespace Tovix.Tests;

public sealed class NewObjectInViewTests : ViewTest
{
    /// <summary>
    /// The numbers are x, y, width and height, so the area spans 15 to 305 in x and 60 to 185 in y.
    /// </summary>
    static readonly Rect FreeArea = new(15, 60, 290, 125);   // as with four rows open at the bottom

    /// <summary>
    /// Hides the inherited Run, so a test in this class gets four bars around FreeArea unless it
    /// asks for ViewTest.Run by name.
    /// </summary>
    static new void Run(Action test) => ViewTest.Run(() =>
    {
        var original = Framing.CoveredPixels;
        Framing.CoveredPixels = static () =>
        [
            new(0, 0, FreeArea.Min.X, 200), new(0, 0, 320, FreeArea.Min.Y),
            new(FreeArea.Max.X, 0, 320, 200), new(0, FreeArea.Max.Y, 320, 200),
        ];
        // CoveredPixels is static: without the finally block, a failing test would leave its bars
        // behind for the tests that run later. This also undoes a value that the test itself has
        // assigned.
        try { test(); }
        finally { Framing.CoveredPixels = original; }
    });

    static void AssertClearOfTheBars(Vector3 point)
    {
        // A point behind the camera can project to a pixel inside the area too, so the depth in Z
        // must be positive as well.
        var pixel = LayerCom.Get.mainCamera.ToPixel(point);
        Assert.True(pixel.Z > 0 && FreeArea.Contains(pixel.AsVector2()), $"{point} is at {pixel}");
    }

    [Theory]
    [InlineData(3), InlineData(0.5f)]
    public void New_figures_do_not_push_the_earlier_ones_out_of_view(float eyeHeight) => Run(() =>
    {
        // The eye is 6 units in front of the origin and looks at (0, 1, 0). With eyeHeight 3 the
        // direction is (0, -2, -6), which leads from (0, 3, 6) exactly there.
        CameraCom.Get.AlignViewToTran2(Maths.Look(new(0, 1 - eyeHeight, -6), Vector3.UnitY), new(0, eyeHeight, 6));
        for (var i = 0; i < 3; i++)
        {
            Send(Method.AddActor, new AddActor { Id = "mira", Path = "ch/movable/mira" });
            Frames(40);
        }
        // A low eye that backs away to fit in more figures could sink through the floor, hence the
        // case with 0.5. Each figure is then tested at its feet and at two points 1.7 up and 0.7
        // to either side.
        Assert.True(ViewTransform.Position.Y > 0, "the camera is under the ground");
        foreach (var figure in Ring.Get.GetGoEntities<ArchiveActor>())
            foreach (var offset in (Vector3[])[Vector3.Zero, new(0.7f, 1.7f, 0), new(-0.7f, 1.7f, 0)])
                AssertClearOfTheBars(figure.Transform.Position + offset);
    });

    [Fact]
    public void A_figure_stands_near_the_first_even_if_panels_cover_that_place() => Run(() =>
    {
        // Replaces the bars from Run with two side panels, which leave a strip from x = 100 to
        // 220. Run restores the value afterwards.
        Framing.CoveredPixels = static () => [new(0, 0, 100, 200), new(220, 0, 100, 200)];
        for (var i = 0; i < 2; i++)
        {
            Send(Method.AddActor, new AddActor { Id = "mira", Path = "ch/movable/mira" });
            Frames(40);
        }
        var figures = Ring.Get.GetGoEntities<ArchiveActor>();
        // The lower limit rules out two figures on one spot, the upper one a second figure that
        // was sent far away to escape the panels.
        Assert.InRange(Vector3.Distance(figures[0].Transform.Position, figures[1].Transform.Position), 1, 4);
    });

    /// <summary>
    /// With x = 20 the origin is far outside the view, so a lamp that was simply put at the origin
    /// would fail.
    /// </summary>
    [Theory]
    [InlineData(0, 2), InlineData(0, 6), InlineData(20, 3)]
    public void A_new_lamp_is_in_view(float x, float distance) => Run(() =>
    {
        CameraCom.Get.AlignViewToTran2(Maths.Look(-Vector3.UnitZ, Vector3.UnitY), new(x, 1, distance));
        Frames(2);
        Send(Method.CreateLight, new CreateLight { LType = TXLightType.Spot });
        Frames(2);
        AssertClearOfTheBars(Ring.Get.GetGoEntities<ArchiveLight>()[^1].Transform.Position);
    });

    [Theory]
    [InlineData(0.5f, false), InlineData(4, false), InlineData(0.5f, true), InlineData(4, true)]
    public void Several_lamps_or_cameras_are_in_view_and_beside_each_other(float distance, bool isCamera) => Run(() =>
    {
        CameraCom.Get.AlignViewToTran2(Maths.Look(-Vector3.UnitZ, Vector3.UnitY), new(20, 1.5f, distance));
        // The target lies straight ahead of the eye at the given distance, so 0.5 tests a very
        // close target and 4 a roomy one.
        CameraCom.Get.targetPos = new(20, 1.5f, 0);
        Frames(2);
        var bodies = new List<Transform>();
        for (var i = 0; i < 3; i++)
        {
            // The second of the three cameras is a target camera, so both kinds have to find room
            // beside each other.
            if (isCamera) Send(Method.CreateCamera, new CreateCamera { IsTargetCamera = i == 1 });
            else Send(Method.CreateLight, new CreateLight { LType = TXLightType.Point });
            Frames(40);
            // Relies on a new object becoming the active node, which spares a separate lookup for
            // lamps and cameras.
            bodies.Add(ObjSelectCom.HandleOf(ObjSelectCom.Get.ActiveNode!));
            AssertClearOfTheBars(bodies[^1].Position);
        }
        var boxes = bodies.ConvertAll(TovixUtils.CalculateBounds);
        // Each box is compared with the earlier ones only, which covers every pair once and never
        // compares a box with itself.
        for (var i = 0; i < boxes.Count; i++) Assert.DoesNotContain(boxes.Take(i), boxes[i].Intersects);
    });

    /// <summary>
    /// From (0, 1.5, 5) a slope of -0.3 drops 1.5 over 5 units and meets the floor at the origin,
    /// so the object can be placed in sight and the view must stay. A slope of 0.5 looks up and
    /// away from the floor, so the view has to move.
    /// </summary>
    [Theory]
    [InlineData(-0.3f, false, false), InlineData(0.5f, false, true), InlineData(-0.3f, true, false), InlineData(0.5f, true, true)]
    public void The_view_moves_for_a_new_object_only_if_it_would_be_out_of_sight(float upward, bool isLocator, bool moves) => Run(() =>
    {
        CameraCom.Get.AlignViewToTran2(Maths.Look(new(0, upward, -1), Vector3.UnitY), new(0, 1.5f, 5));
        Frames(2);
        var before = ViewTransform.Position;
        if (isLocator) SendByPerson(Method.OperLocator, new OperLocator());
        else SendByPerson(Method.AddProp, new AddProp { Id = "ball", Path = "pro/ball" });
        Frames(40);
        AssertClearOfTheBars(Ring.Get.GetGoEntities<ArchiveBase>()[^1].Transform.Position);
        // The comparison is exact, so even a tiny drift of the camera counts as a move.
        Assert.Equal(moves, ViewTransform.Position != before);
    });

    [Theory]
    [InlineData(0, 0.1f), InlineData(0.6f, 1.5f), InlineData(2.5f, 0.3f), InlineData(0, 8)]
    public void The_view_never_moves_below_the_floor_by_itself(float height, float size) => Run(() =>
    {
        // A cube centred on the Y axis with its underside at the given height: 0.6 and 1.5 give a
        // box from y = 0.6 to 2.1 that reaches 0.75 to each side.
        var box = new Bounds(new(-size / 2, height, -size / 2), new(size / 2, height + size, size / 2));
        Action<Bounds>[] moves =
        [
            static box => Framing.Fill(box),
            static box => Framing.Reveal(box),
            static box => Framing.LookAt(box.Center, 3, box),
            static box => InputCom.Get.DoLookAt(box.Center, 3),
        ];
        // Four eye heights, five slopes and four moves make 80 combinations per case. The view is
        // set anew before each move, so no result depends on the one before. The distance 3 + size
        // keeps the eye outside the box, whose front is at size / 2.
        foreach (var eyeHeight in (float[])[0.1f, 0.5f, 1.5f, 4])
            foreach (var upward in (float[])[-1, -0.3f, 0, 0.5f, 2])
                for (var i = 0; i < moves.Length; i++)
                {
                    CameraCom.Get.AlignViewToTran2(Maths.Look(new(0, upward, -1), Vector3.UnitY), new(0, eyeHeight, 3 + size));
                    moves[i](box);
                    // No frame runs between the move and this read, so View must already tell
                    // where the move leads.
                    var view = CameraCom.Get.View;
                    Assert.True(view.Position.Y > 0, $"move {i} from {eyeHeight} with slope {upward} leads to {view.Position}");
                    // Part of the box in the picture is enough, but a projection that yields null
                    // fails.
                    Assert.True(Framing.Project(box, view) is { } area && area.Intersect(Picture).Size is { X: > 0, Y: > 0 },
                        $"move {i} from {eyeHeight} with slope {upward} loses the object");
                }
    });

    /// <summary>
    /// The ratio 1.6 is that of the 320 by 200 window. The field of view is read on each use, so a
    /// change of it is followed.
    /// </summary>
    static Rect Picture => Framing.Picture(LayerCom.Get.mainCamera.FieldOfView, 1.6f);

    [Fact]
    public void New_objects_do_not_end_up_in_each_other() => Run(() =>
    {
        // Two quads with the same id and a figure between them are requested without a call to
        // Frames in between, so each must take account of objects that were only just added.
        SendByPerson(Method.ModifyQuad, new ModifyQuad { IsNew = true, Is3D = true, Id = "picture", Path = "quad/picture", Tex = new() });
        Send(Method.AddActor, new AddActor { Id = "mira", Path = "ch/movable/mira" });
        SendByPerson(Method.ModifyQuad, new ModifyQuad { IsNew = true, Is3D = true, Id = "picture", Path = "quad/picture", Tex = new() });
        Frames(40);
        // Aims the view at the body of the figure, so a note placed right at the target would end
        // up inside it.
        CameraCom.Get.targetPos = Ring.Get.GetGoEntity<ArchiveActor>()!.Transform.Position + Vector3.UnitY;
        Send(Method.OperNote3D, new OperNote3D { Title = "1" });
        Frames(40);
        // Joins the bounds of mesh and skinned renderers on the three object layers; other
        // renderers below an entity would enlarge its box and report false overlaps.
        var boxes = Ring.Get.GetGoEntities<ArchiveBase>()
            .Where(static entity => entity.Get<ArchiveBase>() is ArchiveQuad or ArchiveActor or ArchiveNote3D)
            .Select(static entity => entity.Object.AllBelow<Renderer>().Where(static part => part is MeshRenderer or SkinnedRenderer)
                .Where(static part => part.Object.Layer is SceneLayers.Quad or SceneLayers.Actor or SceneLayers.Note)
                .Aggregate(Bounds.Empty, static (box, part) => box.With(part.WorldBounds)))
            .ToArray();
        // Two quads, one figure and one note. With fewer boxes the loop below could pass without
        // having compared anything.
        Assert.Equal(4, boxes.Length);
        for (var i = 0; i < boxes.Length; i++)
            for (var j = 0; j < i; j++) Assert.False(boxes[i].Intersects(boxes[j]), $"{i} and {j}");
    });

    [Fact]
    public void New_notes_do_not_cover_each_other() => Run(() =>
    {
        for (var i = 0; i < 3; i++)
        {
            Send(Method.OperNote3D, new OperNote3D { Title = "1" });
            Frames(5);
        }
        var notes = Ring.Get.GetGoEntities<ArchiveNote3D>().ConvertAll(static note => TovixUtils.CalculateBounds(note.Transform));
        Assert.Equal(3, notes.Count);
        for (var i = 0; i < notes.Count; i++) Assert.DoesNotContain(notes.Take(i), notes[i].Intersects);
    });

    /// <summary>
    /// The first three props are expected on the table top, while the stool and the guitar belong
    /// on the floor even though the table is selected.
    /// </summary>
    [Theory]
    [InlineData("cup", true), InlineData("vase", true), InlineData("pen", true), InlineData("stool", false), InlineData("guitar", false)]
    public void Small_things_stand_side_by_side_on_the_selected_table(string name, bool isOnTable) => Run(() =>
    {
        var table = AddNew("table");
        // Moved, lifted by 0.1 and turned by 30 degrees, so a placement that assumes a table at
        // the origin, on the floor or along the axes does not pass.
        table.Transform.Position = new(4, 0.1f, -3);
        table.Transform.Euler = new(0, 30, 0);
        Send(Method.SelectObject, new SelectObject { Object = table.id });
        Frames(5);
        var top = TovixUtils.CalculateBounds(table.Transform).Max.Y;
        // ToArray runs the query once, and each prop is measured right after it was added. The
        // table is selected only before the first one, yet all three must find it.
        var boxes = Enumerable.Range(0, 3).Select(_ => TovixUtils.CalculateBounds(AddNew(name).Transform)).ToArray();
        Assert.All(boxes, box => Assert.Equal(isOnTable ? top : 0, box.Min.Y, 0.003f));
        for (var i = 0; i < boxes.Length; i++) Assert.DoesNotContain(boxes[..i], boxes[i].Intersects);
    });

    /// <summary>
    /// Takes the last prop in the list as the new one, after five frames in which it can appear.
    /// </summary>
    static GoEntity AddNew(string prop)
    {
        SendByPerson(Method.AddProp, new AddProp { Id = prop, Path = "pro/" + prop });
        Frames(5);
        return Ring.Get.GetGoEntities<ArchiveProp>()[^1];
    }

    [Fact]
    public void Many_props_added_in_one_frame_stay_together() => Run(() =>
    {
        for (var i = 0; i < 100; i++) SendByPerson(Method.AddProp, new AddProp { Id = "sword", Path = "pro/sword" });
        for (var i = 0; i < 8; i++) Loop.Step(0.1);   // until the view has moved; a hundred props take long to draw
        var places = Ring.Get.GetGoEntities<ArchiveProp>().ConvertAll(static prop => prop.Transform.Position);
        // Only identical positions count as equal here; whether the swords touch is not tested.
        Assert.Equal(100, places.Distinct().Count());
        Assert.All(places, static place => Assert.InRange(place.Length(), 0, 20));
        AssertClearOfTheBars(places[^1]);
    });

    [Fact]
    public void A_view_that_is_covered_completely_counts_as_free() => Run(() =>
    {
        // The rectangle reaches beyond the window on all sides. With nothing left free, FreeArea
        // has to fall back to the size of the whole picture instead of an empty area.
        Framing.CoveredPixels = static () => [new(-10, -10, 1000, 1000)];
        Near(Picture.Size, Framing.FreeArea().Size, 1e-3f);
    });

    /// <summary>
    /// Calls ViewTest.Run directly, so the bars of this class do not apply. The default SetViewMode
    /// message in the finally block leaves camera mode even if the test fails, and two frames let
    /// that take effect.
    /// </summary>
    static void RunInShot(Action test) => ViewTest.Run(() =>
    {
        var size = new Size { Width = 120, Height = 170 };
        Send(Method.SetViewMode, new SetViewMode { Mode = SetViewMode.Types.ViewMode.Camera, MixedStartPos = new(), MixedViewSize = size });
        try
        {
            Frames(5);
            test();
        }
        finally
        {
            Send(Method.SetViewMode, new SetViewMode());
            Frames(2);
        }
    });

    [Theory]
    [InlineData("room"), InlineData("square")]
    public void New_objects_in_a_shot_stand_in_sight_on_the_free_floor(string background) => RunInShot(() =>
    {
        Send(Method.AddScene, new AddScene { Id = background, Path = "bg/" + background });
        Frames(5);
        // Read after the background has had its frames, because in a shot new objects must leave
        // the view exactly where it is.
        var view = ViewTransform.Position;
        SendByPerson(Method.AddProp, new AddProp { Id = "table", Path = "pro/table" });
        for (var i = 0; i < 3; i++)
        {
            Frames(5);
            Send(Method.AddActor, new AddActor { Id = "mira", Path = "ch/movable/mira" });
        }
        Frames(40);
        Assert.Equal(view, ViewTransform.Position);
        var figures = Ring.Get.GetGoEntities<ArchiveActor>().Select(static entity => entity.Transform).ToArray();
        Assert.Equal(3, figures.Length);
        Assert.All(figures, AssertStandsFreeAndInSight);
    });

    [Fact]
    public void A_new_object_in_a_shot_is_in_the_picture_even_if_other_things_cover_its_lower_part() => RunInShot(() =>
    {
        CameraCom.Get.AlignViewToTran2(Maths.Look(-Vector3.UnitZ, Vector3.UnitY), new(0, 1.3f, 3));
        Frames(2);
        CameraCom.Get.targetPos = new(0, 1, -1);
        var table = AddNew("table");
        table.Transform.Position = Vector3.UnitZ;
        // Stretched in height and thinned in depth, the table at z = 1 acts as a screen between
        // the eye at z = 3 and the target at z = -1.
        table.Transform.LocalScale = new(1.6f, 1.55f, 0.25f);
        Frames(2);
        var lamp = TovixUtils.CalculateBounds(AddNew("lamp").Transform);
        // Only the top of the lamp has to be in the picture, as its lower part may be hidden.
        AssertInPicture(lamp.Center with { Y = lamp.Max.Y });
    });

    /// <summary>
    /// Looking level, both objects fit in and no tip is due. A slope of 3 looks up at about 72
    /// degrees, so the figure and the ball cause one tip each, two in all.
    /// </summary>
    [Theory]
    [InlineData(0, 0), InlineData(3, 1)]
    public void The_user_is_told_of_a_new_object_outside_the_picture_of_a_shot(float upward, int tipsPerObject) => RunInShot(() =>
    {
        CameraCom.Get.AlignViewToTran2(Maths.Look(new(0, upward, -1), Vector3.UnitY), new(0, 1.3f, 4));
        Frames(2);
        var tips = new List<string>();
        using var listener = EventManager.AddEventListener(UIEvent.SHOW_TIPS, (tip, _) => tips.Add(tip));
        Send(Method.AddActor, new AddActor { Id = "mira", Path = "ch/movable/mira" });
        Frames(5);
        AddNew("ball");
        // Counts only tips that contain the words for "outside the picture", so unrelated tips do
        // not disturb the result.
        Assert.Equal(2 * tipsPerObject, tips.Count(static tip => tip.Contains("画面之外")));
    });

    static void AssertInPicture(Vector3 point)
    {
        var view = LayerCom.Get.mainCamera;
        var pixel = view.ToPixel(point);
        Assert.True(pixel.Z > 0 && new Rect(Vector2.Zero, view.SizePx).Contains(pixel.AsVector2()), $"{point} is at {pixel}");
    }

    static void AssertStandsFreeAndInSight(Transform figure)
    {
        Assert.Equal(0, figure.Position.Y, 0.02f);
        var chest = figure.Position + 1.1f * Vector3.UnitY;   // below the outstretched arms of others
        AssertInPicture(chest);
        // The first thing hit on the way from the eye to the chest must be part of the figure
        // itself; anything else hides it.
        Assert.True(Physics.Ray(new(ViewTransform.Position, chest - ViewTransform.Position), out var hit));
        Assert.True(hit.Object.Transform.IsWithin(figure), $"{hit.Object} hides {chest}");
        var knees = figure.Position + 0.5f * Vector3.UnitY;
        // Short rays along both floor axes find walls, furniture or other figures within 0.25 of
        // the knees.
        foreach (var side in (Vector3[])[Vector3.UnitX, -Vector3.UnitX, Vector3.UnitZ, -Vector3.UnitZ])
            Assert.DoesNotContain(Physics.RayAll(new(knees, side), 0.25f), near => !near.Object.Transform.IsWithin(figure));
    }
}
