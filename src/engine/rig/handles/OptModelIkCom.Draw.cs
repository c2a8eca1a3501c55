using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

// Drawing: a disc for each handle, and two circles at the feet for selecting the whole figure.
public sealed partial class OptModelIkCom
{
    // Disc radii in metres, for a thigh length of one metre.
    const float ikSize = 0.04f;
    const float hanIkSize = 0.016f;
    const float MaxSizeDistanceMetres = 2;   // discs stop growing on screen when the camera is closer than this
    const float MinRadiusFraction = 0.0055f;   // of the viewport height; keeps distant discs visible and clickable
    const float MaxEnlargement = 2.2f;   // caps that minimum, so that discs do not cover a distant figure

    static readonly Vector4 circleColor = new(1, 1, 1, 0.45f);
    static readonly Vector4 ringColor = new(0.12f, 0.12f, 0.13f, 0.85f);
    static readonly Vector4 haloColor = new(1, 1, 1, 0.5f);
    static readonly Vector4 rootColor = new(1, 1, 1, 0.9f);
    static readonly Vector4 selectedColor = new(1, 0.95f, 0.2f, 1);
    static readonly Vector4 hoverColor = new(1, 0.95f, 0.2f, 0.9f);
    static readonly Vector4 shadowColor = new(0, 0, 0, 0.35f);

    readonly record struct Disc(Vector2 Centre, float Radius, float Depth, BonePoint Point);

    readonly List<Disc> discs = [];
    readonly Vector2[] circle = new Vector2[36];
    readonly Vector2[] bone = new Vector2[2];

    /// <summary>Whether the figure shows anything by which it could be posed.</summary>
    bool CanPose => ikCom.Alive() && isRendering && ikCom.IsOn && !ikCom.isActorLock;

    /// <summary>Whether the camera shows the current figure's handles and circles. Bones have a layer of their own.</summary>
    bool IsShownBy(Camera camera) => CanPose && ModelSublineCom.IsLayerVisible(camera, SceneLayers.Ik);

    static bool IsShown(BonePoint point) => point.ik is { canShow: true, active: true, activeInDisplayer: true } handle
        && !handle.ikCore.AreHandlesHidden && handle.fk is null or { canShow: true } && point.tran.Object.ActiveInScene;

    /// <summary>Returns the handle's disc in the camera's pixels, or null if it is behind the camera.</summary>
    Disc? DiscOf(BonePoint point, Camera camera)
    {
        var position = point.Position;
        var projected = camera.ToPixel(position);
        if (projected.Z <= camera.Near) return null;
        var pixelsPerUnit = SublinePicture.PixelsPerUnit(camera);
        var distance = SublinePicture.GetDistanceMultiplier(camera, position);
        var size = ikCom!.GetFkScaleParam() * (point.ik!.fk != null ? hanIkSize : ikSize) * pixelsPerUnit / distance;
        var maxRadius = ikCom.GetFkScaleParam() * ikSize * pixelsPerUnit / MaxSizeDistanceMetres;
        var radius = Math.Max(Math.Min(size, maxRadius), Math.Min(MinRadiusFraction * camera.SizePx.Y, MaxEnlargement * size));
        return new(projected.AsVector2(), radius * scaleFactor, projected.Z, point);
    }

    void RenderObject(Camera camera)
    {
        if (!IsShownBy(camera) || !OverlayPen.Begin(camera.SizePx)) return;
        if (ikCom!.Transform.Parent is { } node) DrawCircles(camera, node);
        if (hovered.Point is { ik: null } bone) DrawBone(camera, bone);
        discs.Clear();
        var (start, end) = GetShowBoneRange();
        for (var i = Math.Max(start, ikStartIndex); i < end; i++)
            if (IsShown(fkPoints[i]) && DiscOf(fkPoints[i], camera) is { } disc) discs.Add(disc);
        discs.Sort(static (a, b) => b.Depth.CompareTo(a.Depth));
        foreach (var disc in discs) Draw(disc);
        OverlayPen.End();
    }

    // The other discs fade during a drag, so that they do not distract from the pose.
    void Draw(in Disc disc)
    {
        var isHovered = disc.Point == hovered.Point;
        var isSelected = ObjSelectCom.Get.IsSelect(disc.Point.control);
        var opacity = ModelSublineCom.Get.isTransforming && !isSelected ? 0.3f : 1;
        var radius = isHovered ? disc.Radius * 1.25f : disc.Radius;
        var width = Math.Clamp(disc.Radius * 0.18f, 0.5f, 1.5f);
        OverlayPen.Circle(disc.Centre, radius, width + 1, Faded(haloColor, opacity), soft: 2);
        OverlayPen.Disc(disc.Centre, radius, Faded(isHovered || isSelected ? hoverColor : disc.Point.Side.Accent(), opacity));
        OverlayPen.Circle(disc.Centre, radius, width, Faded(ringColor, opacity));
        // A dark centre marks the handles that rotate but do not move.
        if (IsRotateOnly(disc.Point.ik!)) OverlayPen.Disc(disc.Centre, radius * 0.38f, Faded(ringColor, opacity));
    }

    static Vector4 Faded(Vector4 color, float opacity) => color with { W = color.W * opacity };

    void DrawBone(Camera camera, BonePoint point)
    {
        var from = camera.ToPixel(point.tran.Position);
        var joint = point.tran.Get<FKBone>()!;
        foreach (var tip in joint.Tips)
        {
            var to = camera.ToPixel(point.tran.ToWorld(tip));
            if (from.Z <= camera.Near || to.Z <= camera.Near) continue;
            bone[0] = Vector2.Lerp(from.AsVector2(), to.AsVector2(), joint.Gap);
            bone[1] = Vector2.Lerp(from.AsVector2(), to.AsVector2(), 0.85f);
            OverlayPen.Stroke(bone, closed: false, 3, shadowColor, soft: 2);
            OverlayPen.Stroke(bone, closed: false, 2, hoverColor);
        }
    }

    void DrawCircles(Camera camera, Transform node)
    {
        if (BuildNodeCircle(camera, node)) DrawRing(ColorOf(node), 1.5f);
        if (!BuildModelCircle(camera)) return;
        OverlayPen.Fill(circle, circleColor);
        DrawRing(ColorOf(ikCom!.Transform), 1);
    }

    void DrawRing(Vector4 color, float halfWidth)
    {
        OverlayPen.Stroke(circle, closed: true, halfWidth + 1, shadowColor, soft: 2);
        OverlayPen.Stroke(circle, closed: true, halfWidth, color);
    }

    Vector4 ColorOf(Transform target) =>
        hovered.Circle == target ? hoverColor : ModelSublineCom.Get.IsTargetObj(target) ? selectedColor : rootColor;

    // The next two methods project a circle into the circle buffer. They return false if part of it is behind the camera.

    /// <summary>The ring on the ground around the figure's node.</summary>
    bool BuildNodeCircle(Camera camera, Transform node)
    {
        var radius = Math.Min(0.06f * DistanceTo(camera, node), 0.3f * ikCom!.Transform.WorldScale.X) * scaleFactor;
        return ProjectCircle(camera, node.Position, node.Right * radius, node.Forward * radius);
    }

    /// <summary>The dot at the model's origin, which may be offset from the node.</summary>
    bool BuildModelCircle(Camera camera)
    {
        var model = ikCom!.Transform;
        var view = camera.Transform;
        var radius = Math.Min(0.008f * DistanceTo(camera, model), 0.02f * model.WorldScale.X) * scaleFactor;
        return ProjectCircle(camera, model.Position, view.Right * radius, view.Up * radius);
    }

    static float DistanceTo(Camera camera, Transform t) => Vector3.Distance(camera.Transform.Position, t.Position);

    bool ProjectCircle(Camera camera, Vector3 centre, Vector3 a, Vector3 b)
    {
        for (var i = 0; i < circle.Length; i++)
        {
            var (sin, cos) = MathF.SinCos(i * MathF.Tau / circle.Length);
            var projected = camera.ToPixel(centre + a * cos + b * sin);
            if (projected.Z <= camera.Near) return false;
            circle[i] = projected.AsVector2();
        }
        return true;
    }

    static Vector2 CentreOf(Vector2[] points) => (points[0] + points[points.Length / 2]) / 2;
}
