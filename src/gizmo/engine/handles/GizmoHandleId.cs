/*
 * Lists the fixed ids by which the handles of the toolkit's gizmos are told apart.
 * GizmoHandleCollection drops a handle whose id is taken, so ids must be unique within a gizmo.
 * The values are constants, which the compiler copies into the assemblies that use them, so after
 * a change those must be rebuilt too.
 */
namespace Zarn;

public static class GizmoHandleId
{
    /// <summary>
    /// Equals the default of an int, so an id that was never set reads as no handle.
    /// </summary>
    public const int None = 0;

    public const int SceneGizmoMidCap = 1;
    public const int SceneGizmoPositiveXAxis = 2;
    public const int SceneGizmoPositiveYAxis = 3;
    public const int SceneGizmoPositiveZAxis = 4;
    public const int SceneGizmoNegativeXAxis = 5;
    public const int SceneGizmoNegativeYAxis = 6;
    public const int SceneGizmoNegativeZAxis = 7;
    public const int SceneGizmoCamPrjSwitchLabel = 8;

    /// <summary>
    /// Sliders and caps run in the same order, six apart: PXSlider is 20 and PXCap is 26, NZSlider
    /// is 25 and NZCap is 31. Keep the order when editing.
    /// </summary>
    public const int PXSlider = 20;
    public const int PYSlider = 21;
    public const int PZSlider = 22;
    public const int NXSlider = 23;
    public const int NYSlider = 24;
    public const int NZSlider = 25;
    public const int PXCap = 26;
    public const int PYCap = 27;
    public const int PZCap = 28;
    public const int NXCap = 29;
    public const int NYCap = 30;
    public const int NZCap = 31;

    public const int XRotationSlider = 32;
    public const int YRotationSlider = 33;
    public const int ZRotationSlider = 34;
    public const int XYDblSlider = 35;
    public const int YZDblSlider = 36;
    public const int ZXDblSlider = 37;

    /// <summary>
    /// Here a cap follows its slider by four: PCamXSlider is 38 and PCamXCap is 42.
    /// </summary>
    public const int PCamXSlider = 38;
    public const int PCamYSlider = 39;
    public const int NCamXSlider = 40;
    public const int NCamYSlider = 41;
    public const int PCamXCap = 42;
    public const int PCamYCap = 43;
    public const int NCamXCap = 44;
    public const int NCamYCap = 45;
    public const int CamXYSlider = 46;
    public const int CamXYRotation = 47;
    public const int CamZRotation = 48;

    public const int VertSnap = 200;
    public const int MidScaleCap = 201;
    public const int MidDisplayCap = 202;
    public const int MidSnapCap = 203;

    /// <summary>
    /// Left, right, front, back, top, bottom: the extrude sliders and caps below repeat this order.
    /// </summary>
    public const int BoxTickLeftCenter = 300;
    public const int BoxTickRightCenter = 301;
    public const int BoxTickFrontCenter = 302;
    public const int BoxTickBackCenter = 303;
    public const int BoxTickTopCenter = 304;
    public const int BoxTickBottomCenter = 305;

    public const int ExtrudeSliderLeft = 400;
    public const int ExtrudeSliderRight = 401;
    public const int ExtrudeSliderFront = 402;
    public const int ExtrudeSliderBack = 403;
    public const int ExtrudeSliderTop = 404;
    public const int ExtrudeSliderBottom = 405;

    /// <summary>
    /// Each cap is its slider's id plus 100, so ExtrudeSliderTop at 404 goes with ExtrudeCapTop at
    /// 504.
    /// </summary>
    public const int ExtrudeCapLeft = 500;
    public const int ExtrudeCapRight = 501;
    public const int ExtrudeCapFront = 502;
    public const int ExtrudeCapBack = 503;
    public const int ExtrudeCapTop = 504;
    public const int ExtrudeCapBottom = 505;

    /// <summary>
    /// The highest id in this list below SafeClientId.
    /// </summary>
    public const int MirrorPlane = 600;

    /// <summary>Ids from here on are free for the toolkit's users.</summary>
    public const int SafeClientId = 10000;
}
