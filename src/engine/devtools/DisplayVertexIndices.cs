using System.Globalization;
using System.Numerics;
using SkiaSharp;
using Tovix.Platform;

namespace Tovix3;

/// <summary>
/// Helps to find vertex indices: marks the vertices of its object's mesh, labels those near the camera, and logs those in view while
/// the space key is held.
/// </summary>
public sealed class DisplayVertexIndices : Component, ISettle
{
    const float MarkerMetres = 0.001f;

    sealed class Labels : Graphic
    {
        public DisplayVertexIndices Source = null!;

        public override void Paint(SKCanvas c, SKRect box)
        {
            var size = Source.fontSize;
            foreach (var (index, pixel) in Source.Labelled())
            {
                var text = index.ToString(CultureInfo.InvariantCulture);
                var place = SKRect.Create(pixel.X, box.Height - pixel.Y, TextPainter.Width(text, size), size);
                TextPainter.Paint(c, text, size, place, Source.textColor);
            }
        }
    }

    SceneObject? markers;
    Labels? labels;
    // Everything that the labels depended on when they were last painted.
    (Matrix4x4 ToClip, long? Mesh, float Distance, int Size, Vector4 Color) painted;

    /// <summary>Vertices farther from the camera than this, in metres, get no label.</summary>
    public float displayDistance { get; set; } = 1;
    public int fontSize { get; set; } = 12;
    public Vector4 textColor { get; set; } = new(1, 0, 0, 1);
    /// <summary>The working camera, unless another is set.</summary>
    public Camera cam { get => field.Alive() ? field : LayerCom.Get.mainCamera; set; }

    Mesh? mesh => Get<MeshRenderer>()?.Mesh;
    IEnumerable<(int Index, Vector3 Position)> Vertices => (mesh?.Positions ?? []).Select(Transform.ToWorld).Index();

    protected override void Started()
    {
        Setup();
        labels = RectNode.Make("labels", Canvas.Make("vertexCanvas").Transform).Fill().Add<Labels>(added => added.Source = this);
    }

    protected override void TurnedOn() => ShowLabels(true);
    protected override void TurnedOff() => ShowLabels(false);

    protected override void Destroyed()
    {
        if (markers.Alive()) markers.Destroy();
        if (labels.Alive()) labels.Transform.Parent!.Object.Destroy();
    }

    void ShowLabels(bool isShown)
    {
        if (labels.Alive()) labels.Object.Active = isShown;
    }

    /// <summary>Puts a tiny sphere on each vertex, named after its index.</summary>
    public void Setup()
    {
        if (markers.Alive()) markers.Destroy();
        markers = new("vertexMarkers");
        var sphere = Shapes.Sphere(around: 8, up: 4);
        var material = new Material("Lit", "vertex");
        foreach (var (index, position) in Vertices)
        {
            var marker = new SceneObject(index.ToString(CultureInfo.InvariantCulture), markers.Transform);
            marker.Transform.Position = position;
            marker.Transform.LocalScale = new(MarkerMetres);
            marker.Add<MeshRenderer>(renderer =>
            {
                renderer.Mesh = sphere;
                renderer.Materials = [material];
            });
        }
    }

    /// <summary>Returns the vertices that get a label, with their positions in pixels.</summary>
    public IEnumerable<(int Index, Vector3 Pixel)> Labelled() =>
        from vertex in Vertices
        let pixel = cam.ToPixel(vertex.Position)
        where pixel.Z > 0 && Vector3.Distance(cam.Transform.Position, vertex.Position) <= displayDistance
        select (vertex.Index, pixel);

    void ISettle.Settle(in Tick frame)
    {
        if (Input.Held(Key.Space)) LogVisible();
        var current = (Transform.LocalToWorld * cam.WorldToClip, mesh?.Version, displayDistance, fontSize, textColor);
        if (current == painted) return;
        painted = current;
        labels?.Redraw();
    }

    void LogVisible()
    {
        var size = cam.SizePx;
        var visible = from vertex in Vertices
                      let pixel = cam.ToPixel(vertex.Position)
                      where pixel is { X: >= 0, Y: >= 0, Z: > 0 } && pixel.X <= size.X && pixel.Y <= size.Y
                      select $"{vertex.Index},";
        Log.Info("顶点为" + string.Concat(visible));
    }
}
