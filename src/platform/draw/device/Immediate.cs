using System.Numerics;
using Silk.NET.OpenGL;

namespace Tovix.Platform;

public enum Primitive
{
    Lines,
    Triangles,
    Quads,
    /// <summary>Each vertex forms a triangle with the two before it, until <see cref="Immediate.NextStrip"/>.</summary>
    Strips,
}

/// <summary>The coordinate space of vertices. Screen space runs from 0 to 1 across the target, from the lower left.</summary>
public enum Space { World, Screen }

/// <summary>
/// Immediate-mode drawing for a scene camera's render callbacks; outside them it draws nothing. There is no matrix stack: vertices are
/// given in world or screen space.
/// </summary>
public static unsafe class Immediate
{
    internal record struct ColoredVertex(Vector3 Position, Vector4 Color, Vector4 TexCoords);

    static readonly Properties values = new();
    static Shader? shader;
    static ColoredVertex[] vertices = new ColoredVertex[1024];
    static int count;
    static bool drawing;
    static bool startsStrip;
    static Primitive kind;
    static Space space;
    static Vector4 color = Vector4.One;
    static Vector4 texCoords;
    static uint vertexArray;
    static uint buffer;

    /// <summary>True while a scene camera runs its render callbacks.</summary>
    internal static bool Enabled { get; set; }

    /// <summary>Takes what is drawn, instead of the bound target.</summary>
    internal static OverlayList? Recorder { get; set; }

    /// <summary>
    /// Copies the material's current properties, so one material can serve several draws with different values. Returns false if it has
    /// no shader.
    /// </summary>
    public static bool Use(Material material)
    {
        if (material.Shader == null) return false;
        shader = material.Shader;
        values.CopyFrom(material.Properties);
        return true;
    }

    public static void Begin(Primitive kind, Space space = Space.World)
    {
        if (drawing) throw new InvalidOperationException("Begin was called again before End");
        drawing = true;
        Immediate.kind = kind;
        Immediate.space = space;
        count = 0;
        startsStrip = false;
        color = Vector4.One;
        texCoords = default;
    }

    /// <summary>Separates the following vertices from those of the last strip.</summary>
    public static void NextStrip() => startsStrip = count > 0;

    /// <summary>Sets the colour of the following vertices.</summary>
    public static void Color(Vector4 color) => Immediate.color = color;

    /// <summary>Sets what the shader gets as the two texture coordinates of the following vertices.</summary>
    public static void TexCoords(Vector2 uv, Vector2 uv2) => texCoords = new(uv.X, uv.Y, uv2.X, uv2.Y);

    public static void Vertex(Vector3 point)
    {
        if (!drawing) throw new InvalidOperationException("Call Begin before Vertex");
        if (count + 3 > vertices.Length) Array.Resize(ref vertices, vertices.Length * 2);
        if (kind == Primitive.Quads && count % 6 == 3)
        {
            // A quad becomes two triangles: 0 1 2 and 0 2 3.
            vertices[count] = vertices[count - 3];
            vertices[count + 1] = vertices[count - 1];
            count += 2;
        }
        if (startsStrip)
        {
            // Triangles with a repeated vertex cover nothing.
            startsStrip = false;
            vertices[count] = vertices[count - 1];
            vertices[count + 1] = new(point, color, texCoords);
            count += 2;
        }
        vertices[count++] = new(point, color, texCoords);
    }

    public static void End()
    {
        if (!drawing) throw new InvalidOperationException("End was called without Begin");
        drawing = false;
        count -= count % (kind switch { Primitive.Lines => 2, Primitive.Quads => 6, Primitive.Strips => 1, _ => 3 });
        if (!Enabled || count == 0) return;
        if (space == Space.Screen && Camera.Current is { Post: true } camera && Lens.Bends) Unbend(camera.SizePx);
        var type = kind switch
        {
            Primitive.Lines => PrimitiveType.Lines,
            Primitive.Strips => PrimitiveType.TriangleStrip,
            _ => PrimitiveType.Triangles,
        };
        if (Recorder is { } recorder) recorder.Add(Shader, values, type, space, vertices.AsSpan(0, count));
        else Draw(Shader, values, type, space, vertices.AsSpan(0, count));
    }

    // The lens will bend the overlays with the scene.
    static void Unbend(Vector2 sizePx)
    {
        foreach (ref var vertex in vertices.AsSpan(0, count))
            vertex.Position = new(Lens.ToDrawn(vertex.Position.AsVector2(), sizePx), vertex.Position.Z);
    }

    public static void Draw(Mesh mesh, Matrix4x4 toWorld, int part = 0)
    {
        if (!Enabled || mesh.Positions.Length == 0) return;
        if (Recorder is { } recorder) recorder.Add(Shader, values, mesh, toWorld, part);
        else Draw(Shader, values, mesh, toWorld, part);
    }

    static Shader Shader => shader ?? Shader.Find("Custom/Lines")!;

    internal static void Draw(Shader shader, Properties values, PrimitiveType type, Space space, ReadOnlySpan<ColoredVertex> vertices)
    {
        var previousCamera = Painter.Camera;
        if (space == Space.Screen) Painter.Camera = CameraUniforms.Screen(new(previousCamera.Size.X, previousCamera.Size.Y));
        Painter.Prepare(shader, values, new DrawItem { ToWorld = Matrix4x4.Identity });
        Upload(vertices);
        Gpu.Gl.DrawArrays(type, 0, (uint)vertices.Length);
        if (space == Space.Screen) Painter.Camera = previousCamera;
    }

    internal static void Draw(Shader shader, Properties values, Mesh mesh, in Matrix4x4 toWorld, int part)
    {
        Painter.Prepare(shader, values, new DrawItem { ToWorld = toWorld });
        Painter.DrawVertices(mesh, part, level: 0);
    }

    static void Upload(ReadOnlySpan<ColoredVertex> vertices)
    {
        var gl = Gpu.Gl;
        if (vertexArray == 0)
        {
            vertexArray = gl.GenVertexArray();
            buffer = gl.GenBuffer();
            gl.BindVertexArray(vertexArray);
            gl.BindBuffer(BufferTargetARB.ArrayBuffer, buffer);
            Attach(gl, MeshBuffers.Position, 3, 0);
            Attach(gl, MeshBuffers.Color, 4, 3);
            Attach(gl, MeshBuffers.Uv, 2, 7);
            Attach(gl, MeshBuffers.Uv2, 2, 9);
        }
        gl.BindVertexArray(vertexArray);
        gl.BindBuffer(BufferTargetARB.ArrayBuffer, buffer);
        fixed (ColoredVertex* from = vertices)
            gl.BufferData(BufferTargetARB.ArrayBuffer, (nuint)(vertices.Length * sizeof(ColoredVertex)), from, BufferUsageARB.StreamDraw);
    }

    static void Attach(GL gl, uint attribute, int components, int first)
    {
        gl.EnableVertexAttribArray(attribute);
        gl.VertexAttribPointer(attribute, components, VertexAttribPointerType.Float, false, (uint)sizeof(ColoredVertex),
            (void*)(first * sizeof(float)));
    }
}
