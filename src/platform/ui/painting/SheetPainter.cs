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
        uniform vec2 windowSize, corner, right, up;   // pixels of the window
        out vec2 at, pixel;
        void main() {
            at = vec2(gl_VertexID & 1, gl_VertexID >> 1);
            pixel = corner + at.x * right + at.y * up;
            gl_Position = vec4(pixel / windowSize * 2 - 1, 0, 1);
        }
        """;

    // Painted sheets are premultiplied and stored top row first; for them "part" is their area in the window.
    // Render textures have straight alpha; for them "part" is the visible UV region.
    const string Fragment = """
        #version 430 core
        uniform sampler2D picture;
        uniform bool painted;
        uniform vec4 part, tint, clip;   // clip: left, bottom, right, top in pixels
        uniform vec3 shape;              // width, height and corner radius in pixels
        in vec2 at, pixel;
        out vec4 result;
        void main() {
            if (painted) { result = texture(picture, vec2(0, 1) + vec2(1, -1) * (pixel - part.xy) / part.zw).BYTES; return; }
            if (any(lessThan(pixel, clip.xy)) || any(greaterThan(pixel, clip.zw))) discard;
            vec4 color = texture(picture, part.xy + at * part.zw) * tint;
            if (shape.z > 0) {
                vec2 beyond = abs(at - 0.5) * shape.xy - (shape.xy / 2 - shape.z);
                color.a *= clamp(shape.z + 0.5 - length(max(beyond, 0)), 0, 1);
            }
            result = vec4(color.rgb * color.a, color.a);
        }
        """;

    uint program;
    uint emptyVertexArray;
    int windowSize;
    int corner;
    int right;
    int up;
    int painted;
    int part;
    int tint;
    int clip;
    int shape;

    public long Paint(Camera? camera, out Rect changed)
    {
        changed = default;
        var newest = 0L;
        foreach (var canvas in Canvas.All)
        {
            if (canvas.Camera != camera) continue;
            changed = Sheet.Join(changed, canvas.Sheets.Paint(canvas));
            newest = Math.Max(newest, canvas.Sheets.Version);
        }
        return newest;
    }

    public void Composite(Camera? camera)
    {
        var gl = Gpu.Gl;
        if (program == 0) Prepare(gl);
        gl.UseProgram(program);
        gl.BindVertexArray(emptyVertexArray);
        gl.ActiveTexture(TextureUnit.Texture0);
        gl.Disable(EnableCap.DepthTest);
        gl.Disable(EnableCap.CullFace);
        gl.Enable(EnableCap.Blend);
        gl.BlendFunc(BlendingFactor.One, BlendingFactor.OneMinusSrcAlpha);
        gl.Uniform2(windowSize, Canvas.WindowPx);
        foreach (var canvas in Canvas.All)
        {
            if (canvas.Camera != camera) continue;
            foreach (var layer in canvas.Sheets.Layers)
                if (layer.Sheet is { } sheet) Lay(gl, sheet);
                else Lay(gl, layer.Picture!);
        }
    }

    void Lay(GL gl, Sheet sheet)
    {
        if (sheet.Area.Size.X <= 0) return;
        sheet.Upload();
        gl.BindTexture(TextureTarget.Texture2D, sheet.Texture.Handle);
        gl.Uniform1(painted, 1);
        gl.Uniform4(part, sheet.Area.Min.X, sheet.Area.Min.Y, sheet.Area.Size.X, sheet.Area.Size.Y);
        foreach (var filled in sheet.Filled) Place(gl, filled.Min, filled.Size with { Y = 0 }, filled.Size with { X = 0 });
    }

    void Lay(GL gl, Image image)
    {
        if (image.Texture is not RenderTexture { Released: false } texture) return;
        var placement = image.Placement;
        var box = image.Node.Box;
        var toWorld = image.Node.LocalToWorld;
        var low = Vector2.Transform(box.Min, toWorld);
        var x = new Vector2(toWorld.M11, toWorld.M12) * box.Size.X;
        var y = new Vector2(toWorld.M21, toWorld.M22) * box.Size.Y;
        if (x is { X: > 0, Y: 0 } && y is { X: 0, Y: > 0 })   // upright and not flipped
        {
            low = placement.Box.Min;
            x = placement.Box.Size with { Y = 0 };
            y = placement.Box.Size with { X = 0 };
            if (CanBlit(image, texture))
            {
                Blit(gl, texture, low);
                return;
            }
        }
        gl.BindTexture(TextureTarget.Texture2D, texture.Handle);
        gl.Uniform1(painted, 0);
        var region = image.Region ?? new(0, 0, 1, 1);
        gl.Uniform4(part, region.Min.X, region.Min.Y, region.Size.X, region.Size.Y);
        gl.Uniform4(tint, image.Color);
        gl.Uniform4(clip, placement.Clip.Min.X, placement.Clip.Min.Y, placement.Clip.Max.X, placement.Clip.Max.Y);
        gl.Uniform3(shape, x.Length(), y.Length(), image.Corner * image.Node.WorldScale.X);
        Place(gl, low, x, y);
    }

    /// <summary>
    /// Whether the image is an opaque camera target shown 1:1 without tint or clipping, as the main viewport usually is.
    /// </summary>
    static bool CanBlit(Image image, RenderTexture texture)
    {
        var placement = image.Placement;
        return image is { Color: { X: 1, Y: 1, Z: 1, W: 1 }, Corner: 0, Region: null }
            && placement.Box.Size == new Vector2(texture.Width, texture.Height) && placement.Box.Min == Vector2.Round(placement.Box.Min)
            && placement.Box.Intersect(placement.Clip) == placement.Box
            && IsOpaque(texture);
    }

    static bool IsOpaque(RenderTexture texture)
    {
        for (var i = 0; i < Camera.All.Count; i++)
            if (Camera.All[i] is { Interface: false } camera && camera.Target == texture) return camera.Background.W >= 1;
        return false;
    }

    // With a software rasterizer, a blit is several times faster than drawing a quad.
    static void Blit(GL gl, RenderTexture texture, Vector2 low)
    {
        var x = (int)low.X;
        var y = (int)low.Y;
        gl.BindFramebuffer(FramebufferTarget.ReadFramebuffer, texture.Framebuffer);
        gl.BlitFramebuffer(0, 0, texture.Width, texture.Height, x, y, x + texture.Width, y + texture.Height,
            ClearBufferMask.ColorBufferBit, BlitFramebufferFilter.Nearest);
    }

    void Place(GL gl, Vector2 low, Vector2 x, Vector2 y)
    {
        gl.Uniform2(corner, low);
        gl.Uniform2(right, x);
        gl.Uniform2(up, y);
        gl.DrawArrays(PrimitiveType.TriangleStrip, 0, 4);
    }

    void Prepare(GL gl)
    {
        var fragment = Fragment.Replace("BYTES", Sheet.Order == SKColorType.Bgra8888 ? "bgra" : "rgba");
        program = ShaderProgram.Build("interface sheets", (ShaderType.VertexShader, Vertex), (ShaderType.FragmentShader, fragment));
        emptyVertexArray = gl.GenVertexArray();
        windowSize = gl.GetUniformLocation(program, "windowSize");
        corner = gl.GetUniformLocation(program, "corner");
        right = gl.GetUniformLocation(program, "right");
        up = gl.GetUniformLocation(program, "up");
        painted = gl.GetUniformLocation(program, "painted");
        part = gl.GetUniformLocation(program, "part");
        tint = gl.GetUniformLocation(program, "tint");
        clip = gl.GetUniformLocation(program, "clip");
        shape = gl.GetUniformLocation(program, "shape");
    }
}
