using System.Numerics;
using Silk.NET.OpenGL;

namespace Tovix.Platform;

/// <summary>Draws the depth of casters, as a light sees them, into the frame buffer that is bound.</summary>
static class DepthDrawing
{
    static readonly Material depthOnly = new("Tovix/Depth", "depth only");
    static readonly List<DrawItem> items = [];

    public static void Begin()
    {
        var gl = Gpu.Gl;
        gl.Enable(EnableCap.PolygonOffsetFill);
        gl.PolygonOffset(2, 1);
        gl.Enable(EnableCap.DepthClamp);   // what stands before the near plane throws its shadow all the same
        gl.Disable(EnableCap.ScissorTest);
        gl.DepthMask(true);
        gl.ClearDepth(1);
        gl.Clear((uint)ClearBufferMask.DepthBufferBit);
    }

    public static void End()
    {
        Gpu.Gl.Disable(EnableCap.PolygonOffsetFill);
        Gpu.Gl.Disable(EnableCap.DepthClamp);
    }

    public static void Draw(Casters casters, in Matrix4x4 worldToLight, in Matrix4x4 lightToClip, Vector3 place, bool light, float reach = float.PositiveInfinity)
    {
        Painter.Eye = Eye.Of(worldToLight, lightToClip, place, Vector3.UnitZ, Vector2.One, 0, 1, true);
        items.Clear();
        var from = new ViewPoint(place, Vector3.UnitZ, true, 1) { Lightest = light };
        Span<Plane> planes = stackalloc Plane[6];
        Camera.FillPlanes(worldToLight * lightToClip, planes);
        foreach (var renderer in casters.Items)
            if (Sees(planes[..4], renderer.WorldBounds) && Near(renderer.WorldBounds, place, reach)) renderer.Collect(from, items);
        foreach (var item in items)
            if (item.Material.Shader is not { Queue: Queue.Overlay }) Painter.Draw(item, depthOnly);
    }

    static bool Near(in Bounds bounds, Vector3 place, float reach) =>
        float.IsPositiveInfinity(reach) || Vector3.Distance(place, Vector3.Clamp(place, bounds.Min, bounds.Max)) < reach;

    /// <summary>False when the box lies wholly behind one of the planes.</summary>
    public static bool Sees(ReadOnlySpan<Plane> planes, in Bounds bounds)
    {
        if (bounds.IsEmpty) return false;
        var (center, half) = (bounds.Center, bounds.Extents);
        foreach (var plane in planes)
            if (Plane.DotCoordinate(plane, center) + Vector3.Dot(Vector3.Abs(plane.Normal), half) < 0) return false;
        return true;
    }
}
