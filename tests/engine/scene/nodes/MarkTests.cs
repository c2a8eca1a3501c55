/*
 * Checks where new locators and notes appear, how they behave under groups, distance and
 * visibility, and that a note leads back to its stored view. Commands go through Send and are
 * followed by enough frames for the scene and the camera to settle, after which the objects are
 * found with All. Eye is the camera that the expected positions and directions are measured
 * against.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix3;
using VuVOD;
using Xunit;

namespace Tovix.Tests;

/// <summary>Locators and notes.</summary>
public sealed class MarkTests : SceneFileTest
{
    static Transform Eye => LayerCom.Get.mainCamera.Transform;

    static ArchiveNote3D AddNote(string title, string text)
    {
        // Without an OperType the command adds a note. The new note is taken from the end of the
        // list, so this relies on the order of All.
        Send(Method.OperNote3D, new OperNote3D { Title = title, Des = text });
        Frames();
        return All<ArchiveNote3D>().Last();
    }

    static void Oper(OperNote3D.Types.OperType what, int index, string title = "", string text = "")
    {
        // Selecting a note moves the camera, and the 60 frames give it time to arrive before the
        // caller compares positions.
        Send(Method.OperNote3D, new OperNote3D { OperType = what, NoteIndex = index, Title = title, Des = text });
        Frames(60);
    }

    [Fact]
    public void A_new_locator_stands_in_the_middle_of_the_picture() => Run(() =>
    {
        Send(Method.OperLocator, new OperLocator { Index = 99 });
        Frames(60);
        var locator = All<ArchiveLocator>().Single();
        Assert.Equal("定位器", locator.Object.Name);
        // The vector from the eye to the origin is the negated eye position. Together, the
        // distance of 3 and the direction below say that the camera looks straight at the origin
        // from 3 units away.
        Assert.Equal(3, Vector3.Distance(Eye.Position, Vector3.Zero), 2);
        Near(-Vector3.Normalize(Eye.Position), Eye.Forward);
        Assert.Equal(locator.index, Ring.Get.GetGoEntity<SelectedTarget>()!.id);

        Send(Method.OperLocator, new OperLocator { OperType = OperLocator.Types.OperType.Del, Index = 99 });
        Frames();
        // Number 99 was sent with the creation too, but the locator got an index of its own.
        // Deleting 99 therefore leaves it in the list.
        Assert.Equal([locator.index], LocatorCom.Get.GetNodes().Select(static n => n.Object));
        Send(Method.OperLocator, new OperLocator { OperType = OperLocator.Types.OperType.Del, Index = locator.index });
        Frames();
        Assert.Empty(All<ArchiveLocator>());
    });

    [Fact]
    public void A_locator_marks_a_place_in_the_world_but_follows_a_copied_group() => Run(() =>
    {
        var locator = Node<ArchiveLocator>(AssetsCom.Get.AddLocator());
        var group = Node<ArchiveGroup>(AssetsCom.Get.AddGroup());
        locator.Transform.Position = new(1, 2, 3);
        group.AddToGroup(locator);
        // Taken before the group moves, so the record can lead back to (1, 2, 3) only if it holds
        // the place in the world.
        var record = locator.Archive();
        group.Transform.Position = new(5, 0, 0);
        locator.Unpack(record);
        Near(new(1, 2, 3), locator.Transform.Position);

        var home = new SceneObject("moved") { Transform = { Position = new(0, 7, 0) } };
        // The group keeps its local place under the new parent and is lifted by 7, so its member
        // stands at 2 + 7 = 9 in height. The copied member is expected there and not at the
        // recorded height of 2.
        group.Transform.SetParent(home.Transform, keepWorld: false);
        var copy = (ArchiveGroup)AssetsCom.Get.CopyAsset(group)!;
        Near(new(1, 9, 3), copy.members.Single().Transform.Position);
    });

    [Fact]
    public void A_note_keeps_its_size_in_the_picture_and_goes_when_far() => Run(() =>
    {
        var note = AddNote("title", "text");
        Frames(60);
        var bg = note.Transform.Child("bg")!.Object;
        // Five units away the note is shown at half scale. Twelve units away it is beyond the
        // limit and its background becomes inactive.
        note.Transform.Position = Eye.Position + Eye.Forward * 5;
        Frames();
        Assert.Equal(0.5f, note.Transform.LocalScale.X, 3);
        Assert.True(bg.ActiveInScene);
        Near(-Eye.Forward, note.Transform.Forward);
        note.Transform.Position = Eye.Position + Eye.Forward * 12;
        Frames();
        Assert.False(bg.ActiveInScene);

        Note3DCom.Get.SetNote3DVisable(false);
        // The background is inactive at this distance, so the search has to include hidden objects
        // to reach colliders below it.
        Assert.All(note.Object.AllBelow<Collider>(hidden: true), static c => Assert.False(c.Enabled));
        // Changing the lock must respect that notes are switched off, so the colliders stay
        // disabled until the visibility returns.
        note.SetIsLock(false);
        Assert.All(note.Object.AllBelow<Collider>(hidden: true), static c => Assert.False(c.Enabled));
        Note3DCom.Get.SetNote3DVisable(true);
        Assert.All(note.Object.AllBelow<Collider>(hidden: true), static c => Assert.True(c.Enabled));
    });

    [Fact]
    public void Notes_lead_back_to_their_view() => Run(() =>
    {
        var note = AddNote("first", "text");
        var view = Eye.Position;
        (note.cameraPos, note.camRotation) = (new(1, 2, 3), Maths.FromEuler(new(10, 20, 30)));
        var index = note.index;
        Save(File());
        Load(File());
        Send(Method.SetCamera, new SetCamera { Id = "c_0" });
        Frames();
        // Loading brings a new object for the note, so the old reference is replaced before
        // anything is compared.
        note = All<ArchiveNote3D>().Single();
        Assert.Equal(("first", "text"), (note.noteTitle, note.noteText));
        Near(new(10, 20, 30), Maths.ToEuler(note.camRotation));
        // The index is read from the loaded note, which the command has to find before the camera
        // can go to the stored view.
        Oper(OperNote3D.Types.OperType.Select, note.index);
        Near(new(1, 2, 3), Eye.Position);
        Near(new(10, 20, 30), Eye.Euler);
    });

    [Fact]
    public void An_unknown_note_is_not_the_current_one() => Run(() =>
    {
        var note = AddNote("first", "text");
        // An unknown number must be ignored. If it fell back to the current note, the title would
        // become "wrong" and the next command would delete the note.
        Oper(OperNote3D.Types.OperType.Edit, 999, "wrong");
        Oper(OperNote3D.Types.OperType.Del, 999);
        Assert.Equal("first", note.noteTitle);
        Oper(OperNote3D.Types.OperType.Edit, 0, text: "changed");   // none named: the current one
        Assert.Equal(("first", "changed"), (note.noteTitle, note.noteText));
        Oper(OperNote3D.Types.OperType.Del, note.index);
        // The deleted note was the only one, so number 0 has nothing to refer to and the command
        // must not create a note either.
        Oper(OperNote3D.Types.OperType.Edit, 0, "gone");
        Assert.Empty(All<ArchiveNote3D>());
    });
}
