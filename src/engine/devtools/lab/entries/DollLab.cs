/*
 * Assembles a test scene in which dolls are added, posed by handles and given facial shapes. Open
 * first creates the handler, the board with its slots and handles, and the controls, then
 * registers the input systems, and only then adds the first doll. The handler and the handles are
 * entities in the shared Ring. The panel's pages take turns through active states: the switch row
 * follows the handle rig, and a Back button makes the board active again.
 */
using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix3.Dolls;
using VuVOD;
using VuVOD.Test;

namespace Tovix3;

/// <summary>The lab entry for the doll board. Its panel shows the board, the handle switches or a doll's blend shapes.</summary>
static class DollLab
{
    /// <summary>
    /// Distance between neighbouring slots, which stand at x = 0, 1.3 and -1.3.
    /// </summary>
    const float SlotSpacingMetres = 1.3f;
    const float HandleMetres = 0.17f;

    static readonly string[] ShapeNames = ["eyeBlinkLeft", "eyeBlinkRight", "jawOpen"];

    public static void Open(LabScene lab)
    {
        lab.Panel.AnchorMin = lab.Panel.AnchorMax = lab.Panel.Pivot = new(0.5f, 0);
        lab.Panel.Anchored = new(0, Grid.Step + 2 * Grid.Gap);   // above the bottom menu
        lab.Add<LabGizmos>();
        var handler = new SceneObject("handler", lab.Transform).Add<TestHandlerCom>();
        Ring.Get.AddGoEntity(handler.Object);
        var board = AddBoard(lab);
        AddHandleSwitches(lab, board, handler);
        AddShapeSliders(lab, board);

        // Both namespaces have a TestSystemTouchInput, hence the qualified names.
        Ring.Get.AddSystem<VuVOD.Test.TestSystemTouchInput>(isSingleton: true);   // tags the clicked handle
        Ring.Get.AddSystem<Dolls.TestSystemTouchInput>(isSingleton: true);
        Ring.Get.AddSystem<TestDollHandler>(isSingleton: true);
        // Comes after the board's template, slots, container and handles have been assigned.
        board.AddTovixDoll();
        board.HumanIK(false);
        Framing.LookAt(new(0, 0.7f, 0), 5, Bounds.Around(Vector3.UnitY, new(2)));
    }

    static DebugBoard AddBoard(LabScene lab)
    {
        var page = lab.Panel.Row(column: true);
        var rowTemplate = page.Row().Object;
        // The template is itself a child of the page, so it would show up as an extra row if it
        // stayed active.
        rowTemplate.Active = false;
        rowTemplate.Add<DebugTovixDollItem>();

        var board = page.Add<DebugBoard>();
        board.testNode = lab.Transform;
        board.dollTemplate = DollTemplate.Build(lab.Transform);
        board.testPs = [AddSlot(0), AddSlot(1), AddSlot(-1)];
        board.itemPFDoll = rowTemplate;
        board.container = page;
        board.ik = AddHandles(lab);
        page.Button("Add a doll", cells: 12).Slim().Clicked += board.AddTovixDoll;
        return board;

        SceneObject AddSlot(int column)
        {
            var slot = new SceneObject("slot", lab.Transform);
            slot.Transform.Position = new(column * SlotSpacingMetres, 0, 0);
            return slot;
        }
    }

    static DebugHumanIK AddHandles(LabScene lab)
    {
        var rig = new SceneObject("HandleRig", lab.Transform);
        foreach (var (effector, _, isIK) in DollTemplate.Handles)
        {
            // The body handle is a ring and the others are balls, so it also gets the wider
            // collider, 1.4 against 0.6. The scale shrinks the meshes to handle size.
            var ball = lab.AddShape(effector == End.Body ? Shapes.Torus(1.3f, 0.15f) : Shapes.Sphere(), default, Look.Violet);
            ball.SetParent(rig.Transform);
            ball.LocalScale = new(HandleMetres);
            ball.Add<SphereCollider>(collider => collider.Radius = effector == End.Body ? 1.4f : 0.6f);
            ball.Add<TestHandlerTrigger>(trigger => trigger.effector = effector);
            // A handle carries exactly one of these two components, according to its entry in
            // DollTemplate.Handles.
            if (isIK) ball.Add<TestIK>();
            else ball.Add<TestFK>();
            Ring.Get.AddGoEntity(ball.Object);
        }
        // Added last, when the handles are already below the rig.
        return rig.Add<DebugHumanIK>();
    }

    static void AddHandleSwitches(LabScene lab, DebugBoard board, TestHandlerCom handler)
    {
        var row = lab.Panel.Row();
        row.Line("Click a handle, then drag its gizmo", cells: 5);
        row.Button("IK handles", cells: 2).Slim().Clicked += () => ShowHandles(isIK: true);
        row.Button("FK handles", cells: 2).Slim().Clicked += () => ShowHandles(isIK: false);
        row.Button("Back", cells: 2).Slim().Clicked += () =>
        {
            ShowHandles(isIK: true);
            board.HumanIK(false);
            board.Object.Active = true;
        };
        // Ties the switches to the object that carries the handles, so they are shown only while
        // it is active. The follower is set in the callback because TurnedOn and TurnedOff use it
        // without a null check.
        board.ik.Add<ActiveWith>(link => link.Follower = row.Object);

        void ShowHandles(bool isIK)
        {
            // Drops the tag of the handle clicked last, so that it does not stay chosen after the
            // other set is shown.
            Ring.Get.FindAndRemoveComponent<TestHitTag>();
            handler.SetTrigger(isIK);
        }
    }

    /// <summary>
    /// Builds a new page for the doll in each event, so the sliders start from its current weights.
    /// Back destroys the page instead of hiding it.
    /// </summary>
    static void AddShapeSliders(LabScene lab, DebugBoard board) => lab.Listen(DebugBoard.SHOW_BLENDSHAPE, doll =>
    {
        var page = lab.Panel.Row(column: true);
        var skins = doll.AllBelow<SkinnedRenderer>();
        foreach (var name in ShapeNames)
        {
            var row = page.Row();
            row.Line(name, cells: 2);
            // Skins may differ in their shapes. One without this shape counts as 0, and the
            // highest weight sets the slider. Weights run to 100 and sliders to 1, so 40 becomes
            // 0.4, and the handler multiplies by 100 again.
            var weight = skins.Max(skin => skin.ShapeIndex(name) is >= 0 and var index ? skin.GetShape(index) : 0);
            row.Slider(cells: 4, weight / 100).Slim().Changed += part => skins.ForEach(skin => skin.SetShape(name, part * 100));
        }
        page.Button("Back", cells: 6).Slim().Clicked += () =>
        {
            page.Object.Destroy();
            board.Object.Active = true;
        };
    });

    /// <summary>Shows another object for as long as its own is active.</summary>
    sealed class ActiveWith : Component
    {
        public SceneObject Follower = null!;

        protected override void TurnedOn() => Follower.Active = true;
        protected override void TurnedOff() => Follower.Active = false;
    }
}
