/*
 * Draws a texture over a render target of the given size with its own shaders, as a fixed amount
 * of graphics work to compare with. The constructor builds the program, both textures and the
 * framebuffer once, and needs a current OpenGL context; Run can then be repeated and only sets
 * state, draws and waits.
 */
using Silk.NET.OpenGL;

namespace Tovix.Benchmarks;

/// <summary>One textured triangle over a whole half-float target, in plain OpenGL, so that no change to the renderer can move it.</summary>
sealed class BarePass
{
    /// <summary>
    /// Makes the corners from the vertex number, without a vertex buffer. Vertices 0, 1 and 2 get
    /// uv (0,0), (2,0) and (0,2), hence positions (-1,-1), (3,-1) and (-1,3): the triangle covers
    /// the target, and uv runs from 0 to 1 inside it.
    /// </summary>
    const string Vertex = """
        #version 430 core
        out vec2 uv;
        void main() {
            uv = vec2(gl_VertexID & 1, gl_VertexID >> 1) * 2;
            gl_Position = vec4(uv * 2 - 1, 0, 1);
        }
        """;

    const string Fragment = """
        #version 430 core
        uniform sampler2D picture;
        in vec2 uv;
        out vec4 result;
        void main() { result = texture(picture, uv); }
        """;

    readonly GL gl;
    readonly uint width;
    readonly uint height;
    readonly uint program;
    readonly uint picture;
    readonly uint framebuffer;
    readonly uint vertexArray;

    public BarePass(GL gl, int width, int height)
    {
        this.gl = gl;
        // Must be set before CreateTexture is called, which takes its size from these fields.
        this.width = (uint)width;
        this.height = (uint)height;
        program = gl.CreateProgram();
        Attach(ShaderType.VertexShader, Vertex);
        Attach(ShaderType.FragmentShader, Fragment);
        gl.LinkProgram(program);
        picture = CreateTexture(SizedInternalFormat.Rgba8);
        framebuffer = gl.GenFramebuffer();
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, framebuffer);
        gl.FramebufferTexture2D(FramebufferTarget.Framebuffer, FramebufferAttachment.ColorAttachment0, TextureTarget.Texture2D,
            CreateTexture(SizedInternalFormat.Rgba16f), 0);
        // Stays empty, but the core profile refuses to draw without a bound vertex array.
        vertexArray = gl.GenVertexArray();
    }

    public void Run()
    {
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, framebuffer);
        gl.Viewport(0, 0, width, height);
        gl.Disable(EnableCap.Blend);
        gl.Disable(EnableCap.DepthTest);
        gl.Disable(EnableCap.CullFace);
        gl.UseProgram(program);
        gl.ActiveTexture(TextureUnit.Texture0);
        gl.BindTexture(TextureTarget.Texture2D, picture);
        gl.BindVertexArray(vertexArray);
        gl.DrawArrays(PrimitiveType.Triangles, 0, 3);
        // Blocks until the graphics card has finished, so that a timer around Run includes the
        // drawing and not just the issuing of commands.
        gl.Finish();
    }

    void Attach(ShaderType type, string source)
    {
        var shader = gl.CreateShader(type);
        gl.ShaderSource(shader, source);
        gl.CompileShader(shader);
        gl.AttachShader(program, shader);
    }

    uint CreateTexture(SizedInternalFormat format)
    {
        var texture = gl.GenTexture();
        gl.BindTexture(TextureTarget.Texture2D, texture);
        gl.TexStorage2D(TextureTarget.Texture2D, 1, format, width, height);
        gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMinFilter, (int)TextureMinFilter.Linear);
        return texture;
    }
}
