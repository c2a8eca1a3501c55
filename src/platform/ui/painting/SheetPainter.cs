/*
 * Drives the canvases of one camera through two steps: Paint arranges them and repaints their
 * sheets in CPU memory, then Composite uploads those sheets and draws all layers back to front
 * with OpenGL. Composite relies on the layers and placements that Paint left behind, so it comes
 * second. Covers and FindBackdrop inspect the same layers to tell a caller when an opaque image
 * hides what lies beneath. The shader programs are built on first use and kept in fields.
 */
using System.Numerics;
using Silk.NET.OpenGL;
using SkiaSharp;

namespace Tovix.Platform;

/// <summary>Paints the canvases and composites their layers into the current render target.</summary>
sealed class SheetPainter : ISheets
{
    // A quad without vertex buffers: the corners are derived from the vertex index.
    const string Vertex = """
        #version 430 core
        layout(location = 0) uniform vec2 windowSize;   // all four in pixels
        layout(location = 1) uniform vec2 corner;
        layout(location = 2) uniform vec2 right;
        layout(location = 3) uniform vec2 up;
        out vec2 at, pixel;
        void main() {
            at = vec2(gl_VertexID & 1, gl_VertexID >> 1);
            pixel = corner + at.x * right + at.y * up;
            gl_Position = vec4(pixel / windowSize * 2 - 1, 0, 1);
        }
        """;

    // Two programs rather than a branch, because a software renderer would run both sides.
    // Painted sheets are premultiplied and stored top row first.
    const string SheetFragment = """
        #version 430 core
        uniform sampler2D picture;
        layout(location = 4) uniform vec4 part;   // the sheet's area in the window
        in vec2 pixel;
        out vec4 result;
        void main() { result = texelFetch(picture, ivec2(pixel.x - part.x, part.y + part.w - pixel.y), 0).BYTES; }
        """;

    // Not glBlitFramebuffer: a software renderer would compile two shaders for it in every start, which takes 25 ms. It only caches ours.
    const string CopyFragment = """
        #version 430 core
        uniform sampler2D picture;
        layout(location = 4) uniform vec4 part;   // the picture's area in the window
        in vec2 pixel;
        out vec4 result;
        void main() { result = texelFetch(picture, ivec2(pixel - part.xy), 0); }
        """;

    // Render textures have straight alpha.
    const string ImageFragment = """
        #version 430 core
        uniform sampler2D picture;
        layout(location = 4) uniform vec4 part;    // the visible UV region
        layout(location = 5) uniform vec4 tint;
        layout(location = 6) uniform vec4 clip;    // left, bottom, right, top in pixels
        layout(location = 7) uniform vec3 shape;   // width, height and corner radius in pixels
        in vec2 at, pixel;
        out vec4 result;
        void main() {
            if (any(lessThan(pixel, clip.xy)) || any(greaterThan(pixel, clip.zw))) discard;
            vec4 color = texture(picture, part.xy + at * part.zw) * tint;
            if (shape.z > 0) {
                vec2 beyond = abs(at - 0.5) * shape.xy - (shape.xy / 2 - shape.z);
                color.a *= clamp(shape.z + 0.5 - length(max(beyond, 0)), 0, 1);
            }
            result = vec4(color.rgb * color.a, color.a);
        }
        """;

    // The uniforms' locations, which are the same in both programs.
    const int WindowSize = 0;
    const int Corner = 1;
    const int Right = 2;
    const int Up = 3;
    /// <summary>
    /// Holds a window area in pixels for the sheet and copy programs, but a UV region for the image
    /// program. The numbers here must match the layout locations in the shader sources.
    /// </summary>
    const int Part = 4;
    const int Tint = 5;
    const int Clip = 6;
    const int Shape = 7;

    uint sheetProgram;
    uint copyProgram;
    uint imageProgram;

    /// <summary>
    /// A null camera selects the canvases that have none. The result is the highest version among
    /// the matching canvases, or 0 if there are none, and changed joins the bounds they repainted.
    /// </summary>
    public long Paint(Camera? camera, out Rect changed)
    {
        changed = default;
        var newest = 0L;
        foreach (var canvas in Canvas.All)
        {
            if (canvas.Camera != camera) continue;
            changed = changed.Join(canvas.Sheets.Paint(canvas));
            newest = Math.Max(newest, canvas.Sheets.Version);
        }
        return newest;
    }

    /// <summary>
    /// Covers the canvases of all cameras. A sheet that still has pixels waiting for upload keeps
    /// its memory, so this takes full effect only after those sheets have been composited.
    /// </summary>
    public void Release()
    {
        foreach (var canvas in Canvas.All)
            foreach (var layer in canvas.Sheets.Layers) layer.Sheet?.ReleasePixels();
    }

    public RenderTexture? FindBackdrop(List<Camera> uiCameras)
    {
        Sheets.Layer? bottom = null;
        // The first camera in the list with any layer decides; later ones are not asked. Canvases
        // without a camera count only if no listed camera has a layer.
        foreach (var camera in uiCameras) bottom ??= BottomLayer(camera);
        bottom ??= BottomLayer(null);
        // Fails when the lowest layer is a painted sheet, since its Picture is null.
        if (bottom is not { Picture: { Texture: RenderTexture texture } image }) return null;
        var window = new Rect(Vector2.Zero, Window.SizePx);
        return image.Placement.Box == window && CanCopy(image) && IsShownOnce(texture) ? texture : null;
    }

    static Sheets.Layer? BottomLayer(Camera? camera)
    {
        foreach (var canvas in Canvas.All)
            if (canvas.Camera == camera && canvas.Sheets.Layers is [var bottom, ..]) return bottom;
        return null;
    }

    /// <summary>
    /// Counts across the canvases of all cameras, so a second image of the texture anywhere rules
    /// it out.
    /// </summary>
    static bool IsShownOnce(RenderTexture texture)
    {
        var count = 0;
        foreach (var canvas in Canvas.All)
            foreach (var layer in canvas.Sheets.Layers)
                if (layer.Picture?.Texture == texture) count++;
        return count == 1;
    }

    public bool Covers(Camera? camera, Rect region) => FindCover(camera, region) != null;

    /// <summary>
    /// Returns the topmost match, because later layers overwrite earlier ones. A single image must
    /// contain the whole region: two that each fill one half yield null.
    /// </summary>
    static Image? FindCover(Camera? camera, Rect region)
    {
        Image? cover = null;
        foreach (var canvas in Canvas.All)
        {
            if (canvas.Camera != camera) continue;
            foreach (var layer in canvas.Sheets.Layers)
                if (layer.Picture is { } image && image.Placement.Box.Intersect(region) == region && CanCopy(image)) cover = image;
        }
        return cover;
    }

    /// <summary>
    /// The region only determines which layers can be skipped; it does not clip the drawing.
    /// </summary>
    public void Composite(Camera? camera, Rect region)
    {
        var cover = FindCover(camera, region);
        var gl = Gpu.Gl;
        Gpu.BindNoBuffers();
        gl.ActiveTexture(TextureUnit.Texture0);
        gl.Disable(EnableCap.DepthTest);
        gl.Disable(EnableCap.CullFace);
        gl.Enable(EnableCap.Blend);
        // The shaders output premultiplied colour, so the source is added unscaled: white at half
        // alpha arrives as 0.5 and the background is halved.
        gl.BlendFunc(BlendingFactor.One, BlendingFactor.OneMinusSrcAlpha);
        foreach (var canvas in Canvas.All)
        {
            if (canvas.Camera != camera) continue;
            foreach (var layer in canvas.Sheets.Layers)
            {
                // Skips everything below the cover, including sheets, whose Picture is null.
                // Reaching the cover clears the variable, so it and all later layers are drawn.
                // With sheet, cover, sheet, only the last two are.
                if (cover != null && layer.Picture != cover) continue;
                cover = null;
                if (layer.Sheet is { } sheet) Lay(gl, sheet);
                else Lay(gl, layer.Picture!);
            }
        }
    }

    void Lay(GL gl, Sheet sheet)
    {
        if (sheet.Area.Size.X <= 0) return;
        sheet.Upload();
        gl.BindTexture(TextureTarget.Texture2D, sheet.Texture.Handle);
        Use(gl, ref sheetProgram, SheetFragment);
        gl.Uniform4(Part, sheet.Area.Min.X, sheet.Area.Min.Y, sheet.Area.Size.X, sheet.Area.Size.Y);
        // The filled rectangles do not overlap, so no pixel is blended twice. The shader finds its
        // texel from the window pixel, so one Part value serves them all.
        foreach (var filled in sheet.Filled) Place(gl, filled.Min, filled.Size with { Y = 0 }, filled.Size with { X = 0 });
    }

    void Lay(GL gl, Image image)
    {
        if (image.Texture is not RenderTexture { Released: false, IsInWindow: false } texture) return;
        if (CanCopy(image))
        {
            Copy(gl, texture, image.Placement.Box);
            return;
        }
        var placement = image.Placement;
        var box = image.Node.Box;
        var toWorld = image.Node.LocalToWorld;
        // The lower left corner and two edge vectors in window pixels, which also describe a
        // rotated image.
        var low = Vector2.Transform(box.Min, toWorld);
        var x = new Vector2(toWorld.M11, toWorld.M12) * box.Size.X;
        var y = new Vector2(toWorld.M21, toWorld.M22) * box.Size.Y;
        // Upright images take the placement's box instead, as upright graphics on the sheets do,
        // so that both follow the same edges.
        if (image.IsUpright)
        {
            low = placement.Box.Min;
            x = placement.Box.Size with { Y = 0 };
            y = placement.Box.Size with { X = 0 };
        }
        gl.BindTexture(TextureTarget.Texture2D, texture.Handle);
        Use(gl, ref imageProgram, ImageFragment);
        var region = image.Region ?? new(0, 0, 1, 1);
        gl.Uniform4(Part, region.Min.X, region.Min.Y, region.Size.X, region.Size.Y);
        gl.Uniform4(Tint, image.Color);
        gl.Uniform4(Clip, placement.Clip.Min.X, placement.Clip.Min.Y, placement.Clip.Max.X, placement.Clip.Max.Y);
        // Edge lengths keep the corner radius in pixels even under rotation. With radius 10, a
        // pixel centre half a pixel inside a straight edge gets 10.5 - 9.5 = 1, full coverage;
        // coverage fades to 0 one pixel further out.
        gl.Uniform3(Shape, x.Length(), y.Length(), image.Corner * image.Node.WorldScale.X);
        Place(gl, low, x, y);
    }

    /// <summary>
    /// Whether the image is an opaque render texture shown 1:1 without tint or clipping, as the main viewport usually is.
    /// </summary>
    static bool CanCopy(Image image)
    {
        var placement = image.Placement;
        // Each condition covers something the copy shader leaves out: it has no tint, rounded
        // corners, clip test, scaling or blending.
        return image is { Texture: RenderTexture { Released: false } texture, Color: { X: 1, Y: 1, Z: 1, W: 1 }, Corner: 0 }
            && image.IsOneToOne(texture)
            && placement.Box.Intersect(placement.Clip) == placement.Box
            && IsOpaque(texture);
    }

    static bool IsOpaque(RenderTexture texture)
    {
        if (texture.IsOpaque) return true;
        // The first non-interface camera that renders into the texture decides by its background's
        // alpha. Without such a camera the texture counts as transparent.
        foreach (var camera in Camera.All)
            if (!camera.Interface && camera.Target == texture) return camera.Background.W >= 1;
        return false;
    }

    void Copy(GL gl, RenderTexture texture, Rect to)
    {
        // Overwrites the target without blending. Blending must be enabled again afterwards,
        // because Composite sets it once for all layers.
        gl.Disable(EnableCap.Blend);
        gl.BindTexture(TextureTarget.Texture2D, texture.Handle);
        Use(gl, ref copyProgram, CopyFragment);
        gl.Uniform4(Part, to.Min.X, to.Min.Y, to.Size.X, to.Size.Y);
        Place(gl, to.Min, to.Size with { Y = 0 }, to.Size with { X = 0 });
        gl.Enable(EnableCap.Blend);
    }

    /// <summary>
    /// Draws the corners low, low + x, low + y and low + x + y, the order a triangle strip needs.
    /// The uniforms go to the current program, so Use must come first.
    /// </summary>
    static void Place(GL gl, Vector2 low, Vector2 x, Vector2 y)
    {
        gl.Uniform2(Corner, low);
        gl.Uniform2(Right, x);
        gl.Uniform2(Up, y);
        gl.DrawArrays(PrimitiveType.TriangleStrip, 0, 4);
    }

    static void Use(GL gl, ref uint program, string fragment)
    {
        // Zero means not built yet; the ref parameter stores the new program in the caller's
        // field. BYTES occurs only in the sheet shader, where it swaps red and blue if Skia paints
        // in BGRA order.
        if (program == 0)
            program = ShaderProgram.Build("interface", (ShaderType.VertexShader, Vertex),
                (ShaderType.FragmentShader, fragment.Replace("BYTES", Sheet.Order == SKColorType.Bgra8888 ? "bgra" : "rgba")));
        gl.UseProgram(program);
        // Set on each use, because every program has its own uniforms and the window's size can
        // change.
        gl.Uniform2(WindowSize, Canvas.WindowPx);
    }
}
