/*
 * Drives the touch manager by hand, passing it taps from a full-screen pad and showing its events
 * in a status line. A tap that yields a model hides the pad and attaches a move gizmo, whose drag
 * events go back to the manager. Clearing the gizmo brings the pad back for the next tap.
 */
using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Zarn;

namespace Tovix3;

/// <summary>The lab entry for the older touch manager. It stands in for the views that would listen to the manager.</summary>
static class TouchLab
{
    public static void Open(LabScene lab)
    {
        lab.Add<LabGizmos>();
        lab.Add<TouchManager>().Init();
        // The colliders give the taps something to hit.
        lab.AddShape(Shapes.Cube(), new(-1, 0.5f, -1), new(0.33f, 0.72f, 1, 1)).Add<BoxCollider>();
        lab.AddShape(Shapes.Sphere(), new(1, 0.5f, -1), new(1, 0.62f, 0.24f, 1)).Add<SphereCollider>();

        // The manager takes only taps that go through a UI element.
        var pad = lab.Root.New("pad").Fill(inset: 1.5f * Grid.Step);   // clear of the menus
        pad.AddImage(Look.Violet with { W = 0.12f }, Look.PlateCorner, hitTarget: true);
        lab.Panel.Line("A long press shows the tools panel", cells: 6);
        var status = lab.Panel.Line("Tap an object", cells: 6);
        pad.Add<PushButton>().Clicked += () =>
        {
            TouchManager.OnTapPlayer(Input.PressPosition);
            // After a tap without a model the pad stays active, so the user can simply try again.
            if (ModModel.Instance.model is not { } model) return;
            // The pad covers the scene and takes hits, so it must be out of the way while the
            // gizmo is dragged.
            pad.Object.Active = false;
            status.Text = "Model: " + model.Name;
            AttachGizmo(model);
        };
        lab.Panel.Button("Clear the gizmo", cells: 6).Clicked += () =>
        {
            TouchManager.ClearGizmo();
            pad.Object.Active = true;
            status.Text = "Tap an object";
        };
        lab.Closed += TouchManager.ClearGizmo;
        foreach (var key in (EventKey[])[TOUCH_EVENT.GIZMO_BEGIN, TOUCH_EVENT.GIZMO_DRAG, TOUCH_EVENT.GIZMO_END])
            lab.Listen(key, () => status.Text = key.Name);
        AddToolsPanel(lab);
    }

    static void AttachGizmo(SceneObject model)
    {
        // The gizmo is also stored in ModModel, where code outside this method can reach it.
        var move = ModModel.Instance.gizmo = ZarnGizmosEngine.Get!.CreateObjectMoveGizmo();
        move.SetTargetObject(model);
        move.Gizmo.PostDragBegin += TouchManager.OnGizmoPostDragBegin;
        move.Gizmo.PostDragUpdate += TouchManager.OnGizmoPostDrag;
        move.Gizmo.PostDragEnd += TouchManager.OnGizmoPostDragEnd;
    }

    static void AddToolsPanel(LabScene lab)
    {
        var tools = lab.Root.Plate();
        // The pivot is the middle of the lower edge, so the plate stands above the pressed point.
        tools.Pivot = new(0.5f, 0);
        tools.Line("Tools panel", cells: 2, Align.Middle);
        tools.Object.Active = false;
        lab.Listen(UIEvent.SHOW_TOOLS_PANEL, (isShown, pixel) =>
        {
            tools.Object.Active = isShown;
            tools.Position = new Vector3(pixel, 0);
        });
    }
}
