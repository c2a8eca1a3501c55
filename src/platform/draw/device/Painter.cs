using Silk.NET.OpenGL;

namespace Tovix.Platform;

/// <summary>What the buffer that is drawn into holds: display values, or linear light.</summary>
enum Output { Display, Light }

/// <summary>Draws single items into the buffer that is bound. Cameras decide what, where and in which order.</summary>
static unsafe class Painter
{
    static readonly HashSet<Material> reported = [];
    static uint eyeBuffer;

    /// <summary>Values for every shader that names them and whose material does not: shadow maps, the camera's depth.</summary>
    public static Properties Everywhere { get; } = new();

    public static Output Output { get; set; }

    /// <summary>Counts draws, to tell whether something came into a buffer, and those that may have written depth.</summary>
    public static int Draws { get; private set; }
    public static int DepthWrites { get; private set; }

    /// <summary>What everything is seen from until the next call.</summary>
    public static Eye Eye
    {
        get;
        set
        {
            field = value;
            var gl = Gpu.Gl;
            if (eyeBuffer == 0) eyeBuffer = gl.GenBuffer();
            gl.BindBufferBase(BufferTargetARB.UniformBuffer, 0, eyeBuffer);
            gl.BufferData(BufferTargetARB.UniformBuffer, (nuint)sizeof(Eye), &value, BufferUsageARB.StreamDraw);
        }
    }

    /// <summary><paramref name="instead"/> takes the place of the item's own material: depth, masks, normals.</summary>
    public static void Draw(in DrawItem item, Material? instead = null)
    {
        if (item.Mesh.Positions.Length == 0) return;
        var material = instead ?? item.Material;
        if (material.Shader == null && reported.Add(material)) Log.Warn($"Material \"{material.Name}\" has no shader: it draws magenta");
        Prepare(material.Shader ?? Shader.Missing, material.Properties, item);
        DrawVertices(item.Mesh, item.Part, item.Level);
    }

    /// <summary>With what was prepared.</summary>
    public static void DrawVertices(Mesh mesh, int part, int level)
    {
        mesh.Buffers.Bind(mesh);
        if (part >= 0) DrawPart(mesh.Parts[part], level);
        else foreach (var each in mesh.Parts) DrawPart(each, level);
    }

    /// <summary>Program, values and state for whatever vertices come next.</summary>
    public static void Prepare(Shader shader, Properties material, in DrawItem item)
    {
        Draws++;
        var program = shader.Program;
        program.Use();
        program.Apply(item.Overrides, material, Everywhere);
        program.Place(item.ToWorld, item.Layer, Output);
        SetState(shader, material, item.Overrides, item.Mirrored ^ item.ToWorld.GetDeterminant() < 0, item.Replaces);
    }

    static void DrawPart(MeshPart part, int level)
    {
        var kind = part.Topology switch { Topology.Lines => PrimitiveType.Lines, Topology.LineStrip => PrimitiveType.LineStrip, _ => PrimitiveType.Triangles };
        var count = part.Bind(level);
        Gpu.Gl.DrawElements(kind, (uint)count, DrawElementsType.UnsignedInt, null);
    }

    static readonly int zWrite = Properties.Id("_ZWrite"), zTest = Properties.Id("_ZTest"), cullMode = Properties.Id("_CullMode");

    static void SetState(Shader shader, Properties material, Properties? overrides, bool mirrored, bool replaces)
    {
        var gl = Gpu.Gl;
        var usual = shader.DrawState;
        int Value(int id, int usual) => (overrides?.Find(id) ?? material.Find(id)) is { } entry ? (int)entry.Number.X : usual;

        var writes = Value(zWrite, usual.ZWrite) != 0;
        if (writes) DepthWrites++;
        gl.DepthMask(writes);
        gl.Enable(EnableCap.DepthTest);   // off would also switch writing off
        gl.DepthFunc(Value(zTest, usual.ZTest) switch { 2 => DepthFunction.Less, 8 => DepthFunction.Always, _ => DepthFunction.Lequal });

        var cull = Value(cullMode, usual.CullMode);
        if (cull == 0) gl.Disable(EnableCap.CullFace);
        else
        {
            gl.Enable(EnableCap.CullFace);
            gl.CullFace(cull == 1 ? TriangleFace.Front : TriangleFace.Back);
        }
        gl.PolygonMode(TriangleFace.FrontAndBack, usual.Wire ? PolygonMode.Line : PolygonMode.Fill);
        gl.FrontFace(mirrored ? FrontFaceDirection.Ccw : FrontFaceDirection.CW);

        if (replaces || shader.Queue == Queue.Opaque) gl.Disable(EnableCap.Blend);
        else
        {
            gl.Enable(EnableCap.Blend);
            gl.BlendFuncSeparate(BlendingFactor.SrcAlpha, BlendingFactor.OneMinusSrcAlpha, BlendingFactor.One, BlendingFactor.OneMinusSrcAlpha);
        }
    }
}
