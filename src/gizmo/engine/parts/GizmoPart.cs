namespace Zarn;

/// <summary>
/// A slider or a cap: one handle, a transform below the gizmo's, and a controller for each form that the part can take. The shapes of all
/// forms stay on the handle; the look and feel chooses which are visible. A 2D part is a part whose zoom factor is always 1.
/// </summary>
public abstract class GizmoPart : IGizmoPart
{
    private protected GizmoPart(Gizmo gizmo, int handleId, GizmoDimension dimension)
    {
        Handle = gizmo.CreateHandle(handleId) ?? throw new ArgumentException($"The gizmo already has handle {handleId}", nameof(handleId));
        Transform.Position3D = gizmo.Transform.Position3D;
        Transform.Rotation3D = gizmo.Transform.Rotation3D;
        Transform.Position2D = gizmo.Transform.Position2D;
        Transform.Rotation2DDegrees = gizmo.Transform.Rotation2DDegrees;
        Transform.SetParent(gizmo.Transform);
        Transform.Changed += (_, change) =>
        {
            if (change.ChangeReason == GizmoTransform.ChangeReason.ParentChange || change.TRSDimension == dimension)
                UpdateTransforms(Gizmo.GetWorkCamera());
        };
        gizmo.PreUpdateBegin += _ => Refresh();
        gizmo.PostEnabled += _ => Refresh();
    }

    public GizmoHandle Handle { get; }
    public Gizmo Gizmo => Handle.Gizmo;
    public int HandleId => Handle.Id;
    public Priority HoverPriority3D => Handle.HoverPriority3D;
    public Priority HoverPriority2D => Handle.HoverPriority2D;
    public Priority GenericHoverPriority => Handle.GenericHoverPriority;
    public bool IsVisible { get; private set => Settings.Set(ref field, value); } = true;
    public bool IsHoverable { get; private set; } = true;
    public bool IsHovered => Gizmo.HoverHandleId == HandleId;
    public abstract GizmoPartLookAndFeel LookAndFeel { get; }

    internal GizmoTransform Transform { get; } = new();

    /// <summary>The controller of the form that the look and feel asks for.</summary>
    private protected abstract IGizmoPartController Controller { get; }

    bool UsesZoomFactor => LookAndFeel is GizmoPart3DLookAndFeel { UseZoomFactor: true };

    public void SetVisible(bool isVisible)
    {
        if (isVisible == IsVisible) return;
        IsVisible = isVisible;
        Refresh();
    }

    public void SetHoverable(bool isHoverable)
    {
        IsHoverable = isHoverable;
        Handle.SetHoverable(isHoverable);
    }

    public float GetZoomFactor(Camera camera) => UsesZoomFactor ? Handle.GetZoomFactor(camera) : 1;
    public virtual void SetZoomFactorTransform(GizmoTransform? transform) => Handle.SetZoomFactorTransform(transform);

    /// <summary>Sizes the part for another camera than the focus camera, until its next refresh.</summary>
    public void ApplyZoomFactor(Camera camera) => UpdateTransforms(camera);

    /// <summary>Brings the shapes up to date with the settings and the camera. The gizmo does this at the start of every update.</summary>
    public virtual void Refresh()
    {
        var camera = Gizmo.GetWorkCamera();
        Handle.SetAll2DShapesVisible(false);
        Handle.SetAll3DShapesVisible(false);
        Controller.UpdateHandles(IsVisible);
        Controller.UpdateEpsilons(GetZoomFactor(camera));
        UpdateTransforms(camera);
    }

    public abstract void Render(Camera camera);

    /// <summary>The point by which a collection orders its parts for drawing.</summary>
    internal virtual Vector3 GetSortPoint(Camera camera) => Transform.Position3D;

    /// <summary>The real size of something that has this size in the look and feel.</summary>
    internal float Real(float size, float zoomFactor = 1) => size * LookAndFeel.Scale * (UsesZoomFactor ? zoomFactor : 1);

    private protected virtual void UpdateTransforms(Camera camera) => Controller.UpdateTransforms(GetZoomFactor(camera));

    private protected Vector4 GetColor(GizmoOverrideColor? overrideColor = null) =>
        overrideColor is { IsActive: true } ? overrideColor.Color : IsHovered ? LookAndFeel.HoveredColor : LookAndFeel.Color;

    private protected void Render3D(Camera camera, GizmoOverrideColor overrideColor, GizmoFillMode3D fillMode, GizmoShadeMode shadeMode)
    {
        if (fillMode == GizmoFillMode3D.Wire) GizmoPaint.UseLines(GetColor(overrideColor));
        else GizmoPaint.UseSolid(GetColor(overrideColor), shadeMode, camera);
        Controller.Render(camera, asWire: fillMode == GizmoFillMode3D.Wire);
    }

    /// <summary>The two overrides are switched together, by the flag of the first.</summary>
    private protected void Render2D(Camera camera, GizmoOverrideColor fill, GizmoOverrideColor border, GizmoFillMode2D fillMode)
    {
        if (fillMode != GizmoFillMode2D.Border)
        {
            GizmoPaint.UseTwoSided(GetColor(fill), GizmoShadeMode.Flat, camera);
            Controller.Render(camera, asWire: false);
        }
        if (fillMode == GizmoFillMode2D.Filled) return;
        var look = (GizmoPart2DLookAndFeel)LookAndFeel;
        GizmoPaint.UseLines(fill.IsActive ? border.Color : IsHovered ? look.HoveredBorderColor : look.BorderColor);
        Controller.Render(camera, asWire: true);
    }
}
