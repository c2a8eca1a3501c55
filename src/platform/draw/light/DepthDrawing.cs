using System.Numerics;
using Silk.NET.OpenGL;

namespace Tovix.Platform;

/// <summary>Renders the depth of shadow casters, as seen from a light, into the bound framebuffer.</summary>
static class DepthDrawing
{
    static readonly Material depthOnly = new("Tovix/Depth", "depth only");
    static readonly List<DrawItem> items = [];
    static bool isInProgress;

    public static void Begin(bool clear = true)
    {
        Painter.Flush();   // so that none is due before the map is complete; see Finish
        if (Drawing.IsSoftware) Gpu.Finish();
        var gl = Gpu.Gl;
        gl.Enable(EnableCap.PolygonOffsetFill);
        gl.PolygonOffset(2, 1);
        gl.Enable(EnableCap.DepthClamp);   // casters in front of the near plane must still cast shadows
        gl.Disable(EnableCap.ScissorTest);
        gl.DepthMask(true);
        if (!clear) return;
        gl.ClearDepth(1);
        gl.Clear((uint)ClearBufferMask.DepthBufferBit);
    }

    public static void End()
    {
        Gpu.Gl.Disable(EnableCap.PolygonOffsetFill);
        Gpu.Gl.Disable(EnableCap.DepthClamp);
        Painter.Flush();
        isInProgress = true;
    }

    /// <summary>
    /// Waits for the maps. A software renderer remembers the target of a pass until it reuses the memory of that pass, for which it takes
    /// the first that is free. It is always the same one if nothing else is in progress before and after a map is drawn. Otherwise the map
    /// could count as unfinished for many frames, and sampling it would wait for everything that is queued.
    /// </summary>
    public static void Finish()
    {
        if (isInProgress && Drawing.IsSoftware) Gpu.Finish();
        isInProgress = false;
    }

    public static void Draw(Casters casters, in Matrix4x4 worldToLight, in Matrix4x4 lightToClip, Vector3 position, bool lowestLod,
        float range = float.PositiveInfinity)
    {
        Painter.Camera = CameraUniforms.Of(worldToLight, lightToClip, position, Vector3.UnitZ, Vector2.One, 0, 1, true);
        items.Clear();
        var viewPoint = new ViewPoint(position, Vector3.UnitZ, true, 1) { LowestLod = lowestLod };
        Span<Plane> planes = stackalloc Plane[6];
        Camera.FillPlanes(worldToLight * lightToClip, planes);
        foreach (var renderer in casters.Items)
            if (renderer.WorldBounds.Intersects(planes[..4]) && InRange(renderer.WorldBounds, position, range))
                renderer.Collect(viewPoint, items);
        foreach (var item in items) DrawCaster(item);
    }

    static void DrawCaster(in DrawItem item)
    {
        if (item.Material.Shader is { Name: "LitCutout" or "LitTransparent" or "Tovix/Hair" })
            Painter.Draw(item, Shader.Find("Tovix/DepthCutout")!, item.Material.Properties);
        else if (item.Material.Shader is not { Queue: Queue.Overlay }) Painter.Draw(item, depthOnly);
    }

    static bool InRange(in Bounds bounds, Vector3 position, float range) =>
        float.IsPositiveInfinity(range) || Vector3.Distance(position, Vector3.Clamp(position, bounds.Min, bounds.Max)) < range;
}
