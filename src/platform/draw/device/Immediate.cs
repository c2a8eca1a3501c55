using System.Numerics;
using Silk.NET.OpenGL;

namespace Tovix.Platform;

public enum Primitive { Lines, Triangles, Quads }

/// <summary>Screen: 0 to 1 over the picture, from the lower left.</summary>
public enum Space { World, Screen }

/// <summary>
/// Draws at once, inside a scene camera's hooks; anywhere else it draws nothing.
/// There is no matrix stack: vertices are world positions.
/// </summary>
public static unsafe class Immediate
{
    struct Corner { public Vector3 Position; public Vector4 Color; }

    static readonly Properties values = new();
    static Shader? shader;
    static Corner[] corners = new Corner[1024];
    static int count;
    static bool drawing;
    static Primitive kind;
    static Space space;
    static Vector4 color = Vector4.One;
    static uint array, buffer;

    /// <summary>Set by a scene camera while its hooks run.</summary>
    internal static bool Open { get; set; }

    /// <summary>Reads the material's properties now, so one material serves several draws with other values; false without a shader.</summary>
    public static bool Use(Material material)
    {
        if (material.Shader == null) return false;
        shader = material.Shader;
        values.Become(material.Properties);
        return true;
    }

    public static void Begin(Primitive kind, Space space = Space.World)
    {
        if (drawing) throw new InvalidOperationException("End the figure that was begun before you begin another");
        (drawing, Immediate.kind, Immediate.space, count, color) = (true, kind, space, 0, Vector4.One);
    }

    /// <summary>Of the vertices that follow.</summary>
    public static void Color(Vector4 color) => Immediate.color = color;

    public static void Vertex(Vector3 point)
    {
        if (!drawing) throw new InvalidOperationException("Begin a figure before you give its vertices");
        if (count + 3 > corners.Length) Array.Resize(ref corners, corners.Length * 2);
        if (kind == Primitive.Quads && count % 6 == 3)
        {
            // Two triangles: 0 1 2 and 0 2 3.
            corners[count] = corners[count - 3];
            corners[count + 1] = corners[count - 1];
            count += 2;
        }
        corners[count++] = new() { Position = point, Color = color };
    }

    public static void End()
    {
        if (!drawing) throw new InvalidOperationException("Nothing was begun");
        drawing = false;
        count -= count % (kind switch { Primitive.Lines => 2, Primitive.Quads => 6, _ => 3 });
        if (!Open || count == 0) return;
        var eye = Painter.Eye;
        if (space == Space.Screen) Painter.Eye = Eye.Screen(new(eye.Size.X, eye.Size.Y));
        Painter.Prepare(shader ?? Shader.Find("Custom/Lines")!, values, new DrawItem { ToWorld = Matrix4x4.Identity });
        Send();
        Gpu.Gl.DrawArrays(kind == Primitive.Lines ? PrimitiveType.Lines : PrimitiveType.Triangles, 0, (uint)count);
        if (space == Space.Screen) Painter.Eye = eye;
    }

    public static void Draw(Mesh mesh, Matrix4x4 toWorld, int part = 0)
    {
        if (!Open || mesh.Positions.Length == 0) return;
        Painter.Prepare(shader ?? Shader.Find("Custom/Lines")!, values, new DrawItem { ToWorld = toWorld });
        Painter.DrawVertices(mesh, part, level: 0);
    }

    static void Send()
    {
        var gl = Gpu.Gl;
        if (array == 0)
        {
            (array, buffer) = (gl.GenVertexArray(), gl.GenBuffer());
            gl.BindVertexArray(array);
            gl.BindBuffer(BufferTargetARB.ArrayBuffer, buffer);
            gl.EnableVertexAttribArray(MeshBuffers.Position);
            gl.EnableVertexAttribArray(MeshBuffers.Color);
            gl.VertexAttribPointer(MeshBuffers.Position, 3, VertexAttribPointerType.Float, false, (uint)sizeof(Corner), (void*)0);
            gl.VertexAttribPointer(MeshBuffers.Color, 4, VertexAttribPointerType.Float, false, (uint)sizeof(Corner), (void*)sizeof(Vector3));
        }
        gl.BindVertexArray(array);
        gl.BindBuffer(BufferTargetARB.ArrayBuffer, buffer);
        fixed (Corner* from = corners) gl.BufferData(BufferTargetARB.ArrayBuffer, (nuint)(count * sizeof(Corner)), from, BufferUsageARB.StreamDraw);
    }
}
