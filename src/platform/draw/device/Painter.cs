using Silk.NET.OpenGL;

namespace Tovix.Platform;

/// <summary>What the current render target holds. Each value selects a shader variant, by its name in upper case.</summary>
enum Output
{
    /// <summary>sRGB values.</summary>
    Display,
    /// <summary>Linear light.</summary>
    Linear,
    /// <summary>Linear light for a moving picture, in which shaders may approximate. See <see cref="Quality.Draft"/>.</summary>
    Draft,
    /// <summary>sRGB values, too, but for a moving picture that goes straight into a <see cref="DirectTarget"/>.</summary>
    Direct,
}

/// <summary>
/// Issues the draw calls for single items into the bound framebuffer. The caller decides what is drawn and in which order.
/// </summary>
static unsafe class Painter
{
    // About 2 ms of work for a software renderer's front end.
    const int FlushIndices = 60_000;

    // Smoother surfaces show more than the blurred sky.
    const float MaxPlainSmoothness = 0.35f;

    static readonly Shader depthOnly = Shader.Find("Tovix/Depth")!;
    static readonly Shader lit = Shader.Find("Lit")!;
    // By ShadowReach.
    static readonly Shader[] plainLit =
        [Shader.Find("Tovix/Plain")!, Shader.Find("Tovix/Plain", "HIGH")!, Shader.Find("Tovix/Plain", "HIGH, AVERTED")!];
    static readonly Shader characterLit = Shader.Find("Lit", "CHARACTER")!;
    static readonly Shader skin = Shader.Find("Tovix/Skin")!;
    static readonly Shader characterSkin = Shader.Find("Tovix/Skin", "CHARACTER")!;
    static readonly HashSet<Material> reportedMissingShader = [];
    static readonly HashSet<int> reportedRenderers = [];
    static uint cameraBuffer;
    static int queuedIndices;

    /// <summary>Properties for all shaders, such as shadow maps and the camera's depth. Material properties take precedence.</summary>
    public static Properties Globals { get; } = new();

    public static Output Output { get; set; }

    /// <summary>The number of draw calls so far. Callers compare it before and after a pass to see whether anything was drawn.</summary>
    public static int Draws { get; private set; }
    public static int DepthWrites { get; private set; }

    /// <summary>The camera for all following draw calls. Setting it uploads the uniform block.</summary>
    public static CameraUniforms Camera
    {
        get;
        set
        {
            field = value;
            var gl = Gpu.Gl;
            if (cameraBuffer == 0) cameraBuffer = gl.GenBuffer();
            gl.BindBufferBase(BufferTargetARB.UniformBuffer, 0, cameraBuffer);
            gl.BufferData(BufferTargetARB.UniformBuffer, (nuint)sizeof(CameraUniforms), &value, BufferUsageARB.StreamDraw);
        }
    }

    /// <summary>Draws an item. <paramref name="replacement"/> is used in place of its material, for example in depth passes.</summary>
    public static void Draw(in DrawItem item, Material? replacement = null)
    {
        if (item.Mesh.Positions.Length == 0) return;
        var material = replacement ?? item.Material;
        if (material.Shader == null && reportedMissingShader.Add(material))
            Log.Warn($"Material \"{material.Name}\" has no shader: it draws magenta");
        Draw(item, material.Shader ?? Shader.Missing, material.Properties);
    }

    /// <summary>An object that cannot be drawn, for example because its texture was released, is left out and reported once.</summary>
    public static void Draw(in DrawItem item, Shader shader, Properties material)
    {
        try
        {
            if (item.Selection?.Count == 0 || ShaderWarmUp.Skips()) return;
            Prepare(shader, material, item);
            if (item.DepthOffset == 0) DrawVertices(item);
            else DrawFurtherAway(item);
        }
        catch (Exception e) when (item.Renderer is { } renderer)
        {
            if (reportedRenderers.Add(renderer.Id)) Log.Error($"{renderer} cannot be drawn", e);
        }
    }

    /// <summary>
    /// Draws only the depth of an opaque item, of the same faces as its material. Items with holes and small triangles are left out.
    /// </summary>
    public static void DrawDepth(in DrawItem item)
    {
        if (!HidesWhatIsBehind(item)) return;
        var part = item.Mesh.Parts[item.Part];
        var program = depthOnly.Program;
        program.Use();
        program.SetObject(item.ToWorld, item.Layer, item.Thing);
        SetState(item.Material.Shader!, item.Material.Properties, item);
        item.Mesh.Buffers.Bind(item.Mesh);
        DrawIndices(PrimitiveType.Triangles, 0, part.BindLargeTriangles(item.Level, item.Mesh));
    }

    /// <summary>Whether an opaque item consists of triangles without holes.</summary>
    public static bool HidesWhatIsBehind(in DrawItem item) => item.Mesh.Positions.Length > 0 && item.Part >= 0
        && item.Mesh.Parts[item.Part].Topology == Topology.Triangles && item.Material.Shader is { IsLit: true, Name: not "LitCutout" };

    static void DrawFurtherAway(in DrawItem item)
    {
        Gpu.Gl.Enable(EnableCap.PolygonOffsetFill);
        Gpu.Gl.PolygonOffset(item.DepthOffset, item.DepthOffset);
        DrawVertices(item);
        Gpu.Gl.Disable(EnableCap.PolygonOffsetFill);
    }

    static void DrawVertices(in DrawItem item)
    {
        if (item.Selection is not { } selection)
        {
            DrawVertices(item.Mesh, item.Part, item.Level);
            return;
        }
        item.Mesh.Buffers.Bind(item.Mesh);
        Gpu.Gl.BindBuffer(BufferTargetARB.ElementArrayBuffer, selection.Buffer);
        DrawIndices(PrimitiveType.Triangles, selection.First, selection.Count);
    }

    /// <summary>Draws a mesh with the state set by <see cref="Prepare"/>.</summary>
    public static void DrawVertices(Mesh mesh, int part, int level)
    {
        mesh.Buffers.Bind(mesh);
        if (part >= 0) DrawPart(mesh.Parts[part], level);
        else foreach (var each in mesh.Parts) DrawPart(each, level);
    }

    /// <summary>Binds the shader program and sets its uniforms and the render state for the next draw call.</summary>
    public static void Prepare(Shader shader, Properties material, in DrawItem item)
    {
        Draws++;
        var program = VariantFor(item, shader, material).Program;
        program.Use();
        program.Apply(item.Overrides, material, Globals);
        program.SetObject(item.ToWorld, item.Layer, item.Thing);
        program.SetSkull(item.Renderer);
        SetState(shader, material, item);
    }

    // Moving pictures have cheaper variants for characters, and for matt things of one colour, such as the walls and the floor of a room.
    // These compute some of the light for each vertex, which does not know whether its back will be seen.
    static Shader VariantFor(in DrawItem item, Shader shader, Properties material)
    {
        if (Output is not (Output.Draft or Output.Direct) || shader != lit && shader != skin) return shader;
        if (StateOf(cullMode, item, material, shader.DrawState.CullMode) == 0) return shader;
        if ((Drawing.CharacterLayers >> item.Layer & 1) != 0) return shader == lit ? characterLit : characterSkin;
        return shader == lit && IsPlain(item, material) ? plainLit[(int)item.Shadows] : shader;
    }

    /// <summary>Whether an item is drawn in a way that depends on its <see cref="ShadowReach"/>.</summary>
    public static bool IsPlain(in DrawItem item) => VariantFor(item, item.Material.Shader!, item.Material.Properties) == plainLit[0];

    static bool IsPlain(in DrawItem item, Properties material) =>
        ValueOf(baseMap, item, material) == null && item.Mesh.Occlusion.Length == 0
            && (ValueOf(smoothness, item, material) ?? lit.Default(smoothness))?.Number.X <= MaxPlainSmoothness
            && (ValueOf(metallic, item, material)?.Number.X ?? 0) == 0;

    static void DrawPart(MeshPart part, int level)
    {
        var kind = part.Topology switch
        {
            Topology.Lines => PrimitiveType.Lines,
            Topology.LineStrip => PrimitiveType.LineStrip,
            _ => PrimitiveType.Triangles,
        };
        DrawIndices(kind, 0, part.Bind(level));
    }

    static void DrawIndices(PrimitiveType kind, int first, int count)
    {
        if (ShaderWarmUp.IsActive) count = Math.Min(count, 3);
        Gpu.Gl.DrawElements(kind, (uint)count, DrawElementsType.UnsignedInt, (void*)(first * sizeof(int)));
        queuedIndices += count;
        if (queuedIndices > FlushIndices) Flush();
    }

    /// <summary>
    /// Has a software renderer start on the pixels of what was drawn so far. It transforms triangles on the calling thread, and its
    /// other threads would be idle meanwhile.
    /// </summary>
    public static void Flush()
    {
        queuedIndices = 0;
        if (Drawing.IsSoftware) Gpu.Gl.Flush();
    }

    static readonly int zWrite = Properties.Id("_ZWrite");
    static readonly int zTest = Properties.Id("_ZTest");
    static readonly int cullMode = Properties.Id("_CullMode");
    static readonly int baseMap = Properties.Id("_BaseMap");
    static readonly int smoothness = Properties.Id("_Smoothness");
    static readonly int metallic = Properties.Id("_Metallic");

    /// <summary>Which faces an item leaves out: 0 for none, 1 for the front, 2 for the back.</summary>
    public static int CullMode(in DrawItem item) =>
        StateOf(cullMode, item, item.Material.Properties, item.Material.Shader!.DrawState.CullMode);

    public static bool IsMirrored(in DrawItem item) => item.Mirrored ^ item.ToWorld.GetDeterminant() < 0;

    static int StateOf(int id, in DrawItem item, Properties material, int defaults) =>
        ValueOf(id, item, material) is { } entry ? (int)entry.Number.X : defaults;

    static Properties.Entry? ValueOf(int id, in DrawItem item, Properties material) => item.Overrides?.Find(id) ?? material.Find(id);

    static void SetState(Shader shader, Properties material, in DrawItem item)
    {
        var gl = Gpu.Gl;
        var defaults = shader.DrawState;
        var writes = StateOf(zWrite, item, material, defaults.ZWrite) != 0;
        if (writes) DepthWrites++;
        gl.DepthMask(writes);
        var test = StateOf(zTest, item, material, defaults.ZTest) switch
        {
            2 => DepthFunction.Less,
            8 => DepthFunction.Always,
            _ => DepthFunction.Lequal,
        };
        // Disabling the test also disables depth writes.
        if (writes || test != DepthFunction.Always) gl.Enable(EnableCap.DepthTest);
        else gl.Disable(EnableCap.DepthTest);
        gl.DepthFunc(test);

        var cull = StateOf(cullMode, item, material, defaults.CullMode);
        if (cull == 0) gl.Disable(EnableCap.CullFace);
        else
        {
            gl.Enable(EnableCap.CullFace);
            gl.CullFace(cull == 1 ? TriangleFace.Front : TriangleFace.Back);
        }
        gl.PolygonMode(TriangleFace.FrontAndBack, defaults.Wire ? PolygonMode.Line : PolygonMode.Fill);
        gl.FrontFace(IsMirrored(item) ? FrontFaceDirection.Ccw : FrontFaceDirection.CW);

        if (item.DisableBlending || shader.Queue == Queue.Opaque) gl.Disable(EnableCap.Blend);
        else
        {
            gl.Enable(EnableCap.Blend);
            gl.BlendFuncSeparate(BlendingFactor.SrcAlpha, BlendingFactor.OneMinusSrcAlpha, BlendingFactor.One,
                BlendingFactor.OneMinusSrcAlpha);
        }
    }
}
