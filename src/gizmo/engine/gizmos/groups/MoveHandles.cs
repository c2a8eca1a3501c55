namespace Zarn;

public enum VertexSnapState { SelectingPivot, Snapping, Inactive }

/// <summary>The arrows and squares, with the two modes that replace them: the 2D mode and vertex snapping.</summary>
sealed class MoveHandles
{
    readonly GizmoBehaviour owner;
    readonly ScreenSliders screenSliders;
    readonly GizmoCap2D knob;
    readonly GizmoObjectVertexSnapDrag3D vertexSnapDrag = new();
    MoveGizmoLookAndFeel3D look3D = null!;
    MoveGizmoLookAndFeel2D look2D = null!;

    // Where the gizmo returns to from the snap pivot, and where vertex snapping last left it.
    Vector3 positionAfterVertexSnap;
    Vector3 snappedPosition;

    public MoveHandles(GizmoBehaviour owner)
    {
        this.owner = owner;
        Sliders = new(Gizmo, GizmoDragChannel.Offset);
        Sliders.Lines.Make3DHoverPriorityLowerThan(Sliders.PlanePriority);
        knob = new(Gizmo, GizmoHandleId.VertSnap) { DragSession = vertexSnapDrag };
        vertexSnapDrag.AddTargetTransform(Gizmo.Transform);
        screenSliders = new(Gizmo);
    }

    public AxisSliders Sliders { get; }
    public bool Is2DModeEnabled { get; private set; }
    public bool IsVertexSnapEnabled { get; private set; }
    public bool IsInNormalMode => !Is2DModeEnabled && !IsVertexSnapEnabled;

    /// <summary>Takes effect at the next <see cref="Refresh"/>.</summary>
    public bool Hidden { get; set; }

    public VertexSnapState VertexSnapState => !IsVertexSnapEnabled ? VertexSnapState.Inactive
        : vertexSnapDrag.IsActive ? VertexSnapState.Snapping
        : VertexSnapState.SelectingPivot;

    Gizmo Gizmo => owner.Gizmo;
    bool CanChangeMode => owner.IsEnabled && !Gizmo.IsDragged;

    /// <summary>The vertex snap knob does not count.</summary>
    public bool Owns(int handleId) => Sliders.Owns(handleId) || screenSliders.Owns(handleId);

    public void Connect(MoveGizmoLookAndFeel3D look, MoveGizmoSettings3D settings)
    {
        look3D = look;
        Sliders.Connect(look, settings);
        look.ConnectVertSnapCapLookAndFeel(knob);
        vertexSnapDrag.Settings = settings.VertexSnapSettings;
    }

    public void Connect(MoveGizmoLookAndFeel2D look, MoveGizmoSettings2D settings)
    {
        look2D = look;
        screenSliders.Connect(look, settings);
    }

    public void SetVertexSnapTargetObjects(IEnumerable<SceneObject>? objects) => vertexSnapDrag.SetTargetObjects(objects);

    public void SetSnapEnabled(bool enabled)
    {
        Sliders.SetSnapEnabled(enabled);
        screenSliders.SetSnapEnabled(enabled);
    }

    public void Set2DModeEnabled(bool enabled)
    {
        if (CanChangeMode && !IsVertexSnapEnabled) Is2DModeEnabled = enabled;
    }

    public void SetVertexSnapEnabled(bool enabled)
    {
        if (!CanChangeMode || Is2DModeEnabled) return;
        if (!IsVertexSnapEnabled) positionAfterVertexSnap = snappedPosition = Gizmo.Transform.Position3D;
        IsVertexSnapEnabled = enabled;
    }

    /// <summary>Like <see cref="SetVertexSnapEnabled"/>, but the gizmo returns from the snap pivot when snapping ends.</summary>
    public void HoldVertexSnap(bool held)
    {
        var wasEnabled = IsVertexSnapEnabled;
        SetVertexSnapEnabled(held);
        if (!wasEnabled || IsVertexSnapEnabled) return;
        AdoptOutsideMove();
        Gizmo.Transform.Position3D = positionAfterVertexSnap;
    }

    public void FollowSnapPivot()
    {
        if (!IsVertexSnapEnabled) return;
        AdoptOutsideMove();
        if (vertexSnapDrag.SelectSnapPivotPoint(Gizmo)) Gizmo.Transform.Position3D = vertexSnapDrag.SnapPivot;
        snappedPosition = Gizmo.Transform.Position3D;
    }

    public void OnDragUpdate()
    {
        if (!IsVertexSnapEnabled) return;
        positionAfterVertexSnap += Gizmo.RelativeDragOffset;
        snappedPosition = Gizmo.Transform.Position3D;
    }

    /// <summary>Shows the parts of the current mode, and places them for the focus camera.</summary>
    public void Refresh()
    {
        FollowOnScreen(Gizmo.FocusCamera);
        var isOnScreen = Gizmo.IsInFrontOf(Gizmo.FocusCamera);
        knob.SetVisible(IsVertexSnapEnabled && isOnScreen);
        Sliders.Refresh(look3D, showLines: !Hidden && !Is2DModeEnabled, showPlanes: !Hidden && IsInNormalMode);
        screenSliders.Refresh(look2D, show: Is2DModeEnabled && isOnScreen);
    }

    public void FollowOnScreen(Camera camera) => Gizmo.Transform.Position2D = camera.ToPixel(Gizmo.Transform.Position3D).AsVector2();

    public void FitTo(Camera camera)
    {
        Sliders.FitTo(camera);
        FollowOnScreen(camera);
    }

    public void RenderScreenParts(Camera camera)
    {
        knob.Render(camera);
        screenSliders.Render(camera);
    }

    // If something else has placed the gizmo, as an undo does, that is where it now belongs.
    void AdoptOutsideMove()
    {
        if (Gizmo.Transform.Position3D != snappedPosition) positionAfterVertexSnap = Gizmo.Transform.Position3D;
    }
}
