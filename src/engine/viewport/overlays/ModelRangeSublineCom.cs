using System.Numerics;
using Tovix.Platform;
using VuVOD;

namespace Tovix3;

/// <summary>Shows how far the selected cameras see and the selected lights reach.</summary>
public sealed class ModelRangeSublineCom : ComSingleton<ModelRangeSublineCom>
{
    const float LongestView = 5;   // metres; a target camera's view goes a little past its target
    const float PastTarget = 1.15f;

    static readonly Vector4 cameraSublineColor = new(0, 1, 0, 1);
    static readonly Vector4 lightSublineColor = new(1, 0.578577f, 0, 0.5f), lightSublineColor2 = lightSublineColor with { W = 0.2f };

    readonly Material lineMaterial = new("Custom/Lines", "range");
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
                    Draw(Primitive.Lines, () => DrawView(camera));
                    break;
            }
    }

    void Draw(Primitive kind, Action vertices)
    {
        if (!Immediate.Use(lineMaterial)) return;
        points.Clear();
        Immediate.Begin(kind);
        vertices();
        Immediate.End();
    }

    void DrawLight(Light light)
    {
        switch (light.Kind)
        {
            case LightKind.Spot: Draw(Primitive.Triangles, () => DrawCone(light)); break;
            case LightKind.Directional: Draw(Primitive.Lines, () => DrawRays(light.Transform)); break;
            case LightKind.Point: Draw(Primitive.Triangles, () => DrawSphere(light)); break;
        }
    }

    void DrawView(ArchiveCamera camera)
    {
        var (eye, node) = (camera.ViewTransform, camera.cameraNode);
        var length = camera.isTargetCamera && camera.targetTran.Alive()
            ? Vector3.Distance(camera.targetTran.Position, eye.Position) * PastTarget : Math.Clamp(node.Far, 0, LongestView);
        var up = TovixUtils.ToLerp(node.Area, 1, 179) / 2;
        var side = up * node.AspectRatio;
        for (var i = 0; i < 4; i++) points.Add(eye.Position);
        foreach (var (pitch, yaw) in (ReadOnlySpan<(float, float)>)[(up, side), (up, -side), (-up, -side), (-up, side)])
        {
            var way = Vector3.Transform(eye.Forward, Maths.AngleAxis(pitch, eye.Right) * Maths.AngleAxis(yaw, eye.Up));
            points.Add(eye.Position + way * (length * Math.Abs(Vector3.Dot(eye.Forward, way))));
        }
        GLUtils.DrawTrapezoid(points, cameraSublineColor);
    }

    void DrawSphere(Light light)
    {
        GLUtils.GenerateShpere(light.Transform.Position, light.Range, 18, 18, points);
        GLUtils.DrawTriangles(points, lightSublineColor with { W = 0.12f });   // front and back lie over the scene that the lamp is set for
    }

    static void DrawCone(Light light)
    {
        var (place, ahead, length) = (light.Transform.Position, light.Transform.Forward, light.Range);
        if (ahead.Y * place.Y < 0) length = Math.Min(length, place.Length());   // it ends on the ground
        DrawFan(light.OuterAngle, 0, 178, lightSublineColor2);
        DrawFan(light.InnerAngle, 1, 179, lightSublineColor);

        // The slider's position taken for degrees: near half the angle, and never so wide that the cone turns into a plane.
        void DrawFan(float angle, float min, float max, Vector4 color)
        {
            var radius = length * MathF.Sin(TovixUtils.ToOneHundred(angle, min, max) * Maths.Radians);
            var rim = GLUtils.GenerateCircle(place + ahead * length, ahead, radius);
            Immediate.Color(color);
            for (var i = 1; i < rim.Count; i++)
            {
                Immediate.Vertex(place);
                Immediate.Vertex(rim[i - 1]);
                Immediate.Vertex(rim[i]);
            }
        }
    }

    /// <summary>As large in the picture from wherever one looks.</summary>
    static void DrawRays(Transform light)
    {
        var (place, ahead) = (light.Position, light.Forward);
        var size = Vector3.Distance(LayerCom.Get.mainCamera.Transform.Position, place);
        var circle = GLUtils.GenerateCircle(place - ahead * (size * 0.05f), ahead, size * 0.02f);
        GLUtils.DrawLines(circle, lightSublineColor);
        for (var i = 0; i < 8; i++)
        {
            var start = circle[circle.Count * i / 8];
            GLUtils.DrawLine(start + ahead * (size * 0.1f), start, lightSublineColor);
        }
    }
}
