/*
 * Runs as a callback of the range overlay layer, registered on creation and removed on
 * destruction. Each call walks the current selection and turns a qualifying light or camera into
 * wire outlines in world space. Every shape opens its own line batch through Begin, fills the
 * shared point list, and must close the batch with Immediate.End before the next shape begins.
 */
using System.Numerics;
using Tovix.Platform;
using VuVOD;

namespace Tovix3;

/// <summary>Draws the view frustums of the selected cameras and the ranges of the selected lights.</summary>
public sealed class ModelRangeSublineCom : ComSingleton<ModelRangeSublineCom>
{
    const float MaxFrustumLength = 5;   // metres
    const float TargetDistanceFactor = 1.15f;

    static readonly Vector4 cameraSublineColor = new(0, 1, 0, 1);
    static readonly Vector4 lightSublineColor = new(1, 0.578577f, 0, 0.8f);
    static readonly Vector4 lightSublineColor2 = lightSublineColor with { W = 0.4f };

    readonly Material lineMaterial = new("Custom/Lines", "range");
    /// <summary>
    /// Scratch list reused by all shapes, so its contents only last until the next Begin or
    /// DrawCircle.
    /// </summary>
    readonly List<Vector3> points = [];

    protected override void Created() => CameraCom.Get.RegistGLRenderLayer(GLRenderLayer.Range, _ => Draw());
    protected override void Destroyed() => CameraCom.Get.RemoveGLRenderLayer(GLRenderLayer.Range);

    void Draw()
    {
        foreach (var info in ObjSelectCom.Get.Selected)
            switch (info.archiveBase)
            {
                case ArchiveLight { isShowRangeSubline: true } node when node.Alive() && node.Get<Light>() is { } light:
                    DrawLight(light);
                    break;
                case ArchiveCamera { IsCurrent: false, cameraNode.IsShowRangeSubline: true } camera when camera.Alive():
                    DrawFrustum(camera);
                    break;
            }
    }

    /// <summary>Starts a batch. Returns false when the material cannot be used.</summary>
    bool Begin(Primitive kind)
    {
        // On false no batch is open, so callers return without calling Immediate.End.
        if (!Immediate.Use(lineMaterial)) return false;
        points.Clear();
        Immediate.Begin(kind);
        return true;
    }

    void DrawLight(Light light)
    {
        switch (light.Kind)
        {
            case LightKind.Spot: DrawCone(light); break;
            case LightKind.Directional: DrawRays(light.Transform); break;
            case LightKind.Point: DrawSphere(light); break;
        }
    }

    void DrawFrustum(ArchiveCamera camera)
    {
        if (!Begin(Primitive.Lines)) return;
        var view = camera.ViewTransform;
        var node = camera.cameraNode;
        // A live target sets the length without the five metre cap: 4 m away gives 4.6 m, so the
        // outline reaches past the target. Otherwise a far plane of 1000 is cut to 5.
        var length = camera.isTargetCamera && camera.targetTran.Alive()
            ? Vector3.Distance(camera.targetTran.Position, view.Position) * TargetDistanceFactor
            : Math.Clamp(node.Far, 0, MaxFrustumLength);
        var up = TovixUtils.ToLerp(node.Area, 1, 179) / 2;
        var side = up * node.AspectRatio;
        // The near quad collapses into the camera position, which makes a pyramid and supplies the
        // first four of the eight corners DrawTrapezoid insists on.
        for (var i = 0; i < 4; i++) points.Add(view.Position);
        // The corners go round the rim, because DrawTrapezoid joins neighbours; another order
        // would draw diagonals.
        foreach (var (pitch, yaw) in (ReadOnlySpan<(float, float)>)[(up, side), (up, -side), (-up, -side), (-up, side)])
        {
            var direction = Vector3.Transform(view.Forward, Maths.AngleAxis(pitch, view.Right) * Maths.AngleAxis(yaw, view.Up));
            // The dot product is the cosine of the corner's angle off the view axis, so wide views
            // are drawn shorter: at 60 degrees a corner lies at half the length.
            points.Add(view.Position + direction * (length * Math.Abs(Vector3.Dot(view.Forward, direction))));
        }
        GLUtils.DrawTrapezoid(points, cameraSublineColor);
        Immediate.End();
    }

    // Ranges are outlines, because a filled shape would tint the lit scene, which the user has to see while adjusting the light.
    void DrawSphere(Light light)
    {
        if (!Begin(Primitive.Lines)) return;
        foreach (var axis in (ReadOnlySpan<Vector3>)[Vector3.UnitX, Vector3.UnitY, Vector3.UnitZ])
            DrawCircle(light.Transform.Position, axis, light.Range, lightSublineColor);
        Immediate.End();
    }

    /// <summary>Leaves the circle's points in <see cref="points"/>.</summary>
    void DrawCircle(Vector3 center, Vector3 normal, float radius, Vector4 color)
    {
        // The generator appends, so without this a second circle would be joined to the first, and
        // callers that index by Count would pick wrong points.
        points.Clear();
        GLUtils.GenerateCircleOutline(center, normal, radius, points);
        GLUtils.DrawLines(points, color);
    }

    void DrawCone(Light light)
    {
        var position = light.Transform.Position;
        var forward = light.Transform.Forward;
        var length = light.Range;
        // The product is negative when the light points towards the plane Y = 0, from above or
        // below.
        if (forward.Y * position.Y < 0) length = Math.Min(length, position.Length());   // the cone ends at the ground
        DrawFan(light.OuterAngle, 0, LightRanges.MaxOuterAngle, lightSublineColor2);
        DrawFan(light.InnerAngle, LightRanges.MinInnerAngle, LightRanges.MaxInnerAngle, lightSublineColor);

        // The slider value (0 to 100) is used as degrees. That is close to the half angle, and keeps the cone from becoming flat.
        void DrawFan(float angle, float min, float max, Vector4 color)
        {
            // A value of 30 gives a radius of half the length.
            var radius = length * MathF.Sin(TovixUtils.ToOneHundred(angle, min, max) * Maths.Radians);
            if (!Begin(Primitive.Lines)) return;
            DrawCircle(position + forward * length, forward, radius, color);
            // Reads the circle just drawn: 37 points give indices 0, 9, 18 and 27, a quarter turn
            // apart.
            for (var i = 0; i < 4; i++) GLUtils.DrawLine(position, points[points.Count * i / 4], color);
            Immediate.End();
        }
    }

    /// <summary>Draws a directional light's rays at a constant size on screen.</summary>
    void DrawRays(Transform light)
    {
        if (!Begin(Primitive.Lines)) return;
        var position = light.Position;
        var forward = light.Forward;
        // Sizes scale with the distance to the working camera. At 10 m the circle has a radius of
        // 0.2 m and lies 0.5 m behind the light, and the 1 m rays end 0.5 m in front of it.
        var size = Vector3.Distance(LayerCom.Get.mainCamera.Transform.Position, position);
        DrawCircle(position - forward * (size * 0.05f), forward, size * 0.02f, lightSublineColor);
        for (var i = 0; i < 8; i++)
        {
            // Indices run from 0 to 32, so the closing point, which repeats the first, is not used
            // twice.
            var start = points[points.Count * i / 8];
            GLUtils.DrawLine(start + forward * (size * 0.1f), start, lightSublineColor);
        }
        Immediate.End();
    }
}
