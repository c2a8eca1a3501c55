namespace Zarn;

/// <summary>A cone that points at the centre, with a letter if its axis is positive. It fades out when it is seen end-on.</summary>
public sealed class SceneGizmoAxisCap : SceneGizmoCap
{
    readonly AxisDescriptor axisDesc;
    readonly ColorRef color = new();
    readonly ColorTransition fade;
    (Vector4 Color, Vector3 Position) drawnState;

    public SceneGizmoAxisCap(SceneGizmo sceneGizmo, int handleId, AxisDescriptor axisDesc) : base(sceneGizmo, handleId)
    {
        this.axisDesc = axisDesc;
        fade = new(color);
        Cap.SetZoomFactorTransform(sceneGizmo.Gizmo.Transform);
        color.Value = Style.GetAxisCapColor(axisDesc.Index, axisDesc.Sign);
        Style.ConnectAxisCapLookAndFeel(Cap, axisDesc.Index, axisDesc.Sign);
    }

    SceneGizmoLookAndFeel Style => SceneGizmo.LookAndFeel;
    ZarnSceneGizmoCamera GizmoCamera => SceneGizmo.SceneGizmoCamera;
    Vector3 Direction => SceneGizmo.Gizmo.Transform.GetAxis3D(axisDesc);
    /// <summary>1 when the axis is seen end-on, 0 when it lies across the view.</summary>
    float ViewAlignment => Math.Abs(Direction.Dot(GizmoCamera.Look));
    bool IsFadedOut => fade.TransitionState is ColorTransition.State.FadingOut or ColorTransition.State.CompleteFadeOut;

    public override void Render(Camera camera)
    {
        base.Render(camera);
        if (axisDesc.IsPositive) RenderLetter(camera);
    }

    private protected override void OnPicked() => ZarnFocusCamera.Get!.PerformRotationSwitch(Maths.Look(-Direction, Vector3.UnitY));

    private protected override void Update()
    {
        Style.ConnectAxisCapLookAndFeel(Cap, axisDesc.Index, axisDesc.Sign);
        UpdateColor();
        SetHoverable(!fade.IsActive && !IsFadedOut);

        var midSize = Style.MidCapType == GizmoCap3DType.Box ? Style.MidCapBoxSize : 2 * Style.MidCapSphereRadius;
        var zoom = Cap.GetZoomFactor(GizmoCamera.Camera);
        Cap.CapSlider3DInvert(Direction, GizmoCamera.LookAtPoint + Direction * (zoom * midSize / 2));
        // Both follow their causes, such as a hover, by one frame, and so need a redraw of their own.
        Settings.Set(ref drawnState, (color.Value, Position));
    }

    void UpdateColor()
    {
        var plain = Cap.IsHovered ? Style.HoveredColor : Style.GetAxisCapColor(axisDesc.Index, axisDesc.Sign);
        var isEndOn = ViewAlignment > Style.AxisCamAlignFadeOutThreshold;
        fade.DurationInSeconds = Style.AxisCamAlignFadeOutDuration;
        if (isEndOn && !IsFadedOut)
        {
            fade.FadeOutColor = plain with { W = Style.AxisCamAlignFadeOutAlpha };
            fade.BeginFadeOut(startFromCurrentColor: true);
        }
        else if (!isEndOn && IsFadedOut)
        {
            fade.FadeInColor = plain;
            fade.BeginFadeIn(startFromCurrentColor: true);
        }
        else if (!isEndOn) color.Value = plain;
        fade.Update(Clock.FrameSeconds);
        Cap.OverrideColor.Set(isActive: true, color.Value);
    }

    void RenderLetter(Camera camera)
    {
        var textures = TexturePool.Get;
        var material = GizmoLabelMaterial.Get;
        material.SetZWriteEnabled(false);
        material.SetZTestLessEqual();
        material.SetColor(Style.AxesLabelTint with { W = color.Value.W });
        material.SetTexture(axisDesc.Index switch { 0 => textures.XAxisLabel, 1 => textures.YAxisLabel, _ => textures.ZAxisLabel });
        material.SetPass();

        var size = Style.GetAxesLabelWorldSize(camera, Position);
        var anchor = Position + Direction * (size / 2);
        var anchorPx = camera.ToPixel(anchor);
        // The more the axis is foreshortened, the farther the letter is pushed outward, to stay clear of the cone's base.
        var outward = Maths.Normal((anchorPx - camera.ToPixel(GizmoCamera.LookAtPoint)) with { Z = 0 });
        var letterPx = anchorPx + outward * (Style.AxisLabelScreenSize * ViewAlignment);
        var position = camera.ToWorld(letterPx.AsVector2(), Vector3.Distance(anchor, GizmoCamera.WorldPosition));
        Immediate.Draw(MeshPool.Get.UnitQuadXY, Maths.Compose(position, GizmoCamera.WorldRotation, new(size)));
    }
}
