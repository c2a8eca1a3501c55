/*
 * Keeps the appearance of a 3D move gizmo, adding plane slider sizes and borders and a 2D vertex
 * snap cap to the inherited slider look. The plane properties write all entries of the inherited
 * planes list and read the first, so a value read speaks for all planes only while none has been
 * changed on its own. The snap cap properties forward to the single knob object, and
 * ConnectVertSnapCapLookAndFeel hands that object itself to a cap.
 */
namespace Zarn;

public sealed class MoveGizmoLookAndFeel3D : AxisSlidersLookAndFeel3D
{
    readonly GizmoCap2DLookAndFeel knob = new()
    {
        FillMode = GizmoFillMode2D.Border,
        Color = Vector4.One.KeepAllButAlpha(ZarnSystemValues.AxisAlpha),
        HoveredColor = ZarnSystemValues.HoveredAxisColor.KeepAllButAlpha(ZarnSystemValues.AxisAlpha),
    };

    public MoveGizmoLookAndFeel3D()
    {
        DblSliderSize = 1.5f;
        MidCapSphereRadius = 0.67f;
    }

    /// <summary>
    /// Starts out false, as it has no initializer, while the rotation look's property of the same
    /// name starts out true.
    /// </summary>
    public bool IsMidCapVisible { get; set => Set(ref field, value); }
    /// <summary>
    /// One number sets both sides, so the constructor's 1.5 makes each quad 1.5 by 1.5. Reading
    /// returns the width alone.
    /// </summary>
    public override float DblSliderSize { get => planes[0].QuadWidth; set => planes.ForEach(p => p.QuadWidth = p.QuadHeight = value); }
    public float DblSliderBorderBoxHeight { get => planes[0].BorderBoxHeight; set => planes.ForEach(p => p.BorderBoxHeight = value); }
    public float DblSliderBorderBoxDepth { get => planes[0].BorderBoxDepth; set => planes.ForEach(p => p.BorderBoxDepth = value); }

    public GizmoQuad3DBorderType DblSliderBorderType
    {
        get => planes[0].QuadBorderType;
        set => planes.ForEach(p => p.QuadBorderType = value);
    }

    public GizmoShadeMode DblSliderBorderShadeMode
    {
        get => planes[0].BorderShadeMode;
        set => planes.ForEach(p => p.BorderShadeMode = value);
    }

    public GizmoFillMode3D DblSliderBorderFillMode
    {
        get => planes[0].BorderFillMode;
        set => planes.ForEach(p => p.BorderFillMode = value);
    }

    public GizmoCap2DType VertSnapCapType
    {
        get => knob.CapType;
        // A type that is not allowed is dropped without an error, because the setter then writes
        // the current type back. Callers who must know ask IsVertSnapCapTypeAllowed first.
        set => knob.CapType = IsVertSnapCapTypeAllowed(value) ? value : knob.CapType;
    }

    public GizmoFillMode2D VertSnapCapFillMode { get => knob.FillMode; set => knob.FillMode = value; }
    public float VertSnapCapQuadWidth { get => knob.QuadWidth; set => knob.QuadWidth = value; }
    public float VertSnapCapQuadHeight { get => knob.QuadHeight; set => knob.QuadHeight = value; }
    public float VertSnapCapCircleRadius { get => knob.CircleRadius; set => knob.CircleRadius = value; }
    public Vector4 VertSnapCapColor { get => knob.Color; set => knob.Color = value; }
    public Vector4 VertSnapCapBorderColor { get => knob.BorderColor; set => knob.BorderColor = value; }
    public Vector4 VertSnapCapHoveredColor { get => knob.HoveredColor; set => knob.HoveredColor = value; }
    public Vector4 VertSnapCapHoveredBorderColor { get => knob.HoveredBorderColor; set => knob.HoveredBorderColor = value; }

    public void SetVertSnapCapType(GizmoCap2DType value) => VertSnapCapType = value;
    /// <summary>
    /// Builds a new list on each call, so a caller can alter the result without changing what the
    /// setter accepts.
    /// </summary>
    public List<GizmoCap2DType> GetAllowedVertSnapCapTypes() => [GizmoCap2DType.Quad, GizmoCap2DType.Circle];
    public bool IsVertSnapCapTypeAllowed(GizmoCap2DType type) => GetAllowedVertSnapCapTypes().Contains(type);
    public void ConnectVertSnapCapLookAndFeel(GizmoCap2D cap) => cap.SharedLookAndFeel = knob;
}
