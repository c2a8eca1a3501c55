/*
 * Turns shader text into linked GL programs and feeds their uniforms before a draw. Link and
 * LinkKernel preprocess the text through ShaderSource, Build compiles and links it, and the
 * constructor then asks GL which uniforms are active and what values they start with. For a draw,
 * Use has to come first, because Apply, SetSkull and SetObject write to whichever program is
 * current. Apply covers the uniforms that the query kept; the ones with fixed names are left out
 * there and set through their cached locations.
 */
using System.Numerics;
using Silk.NET.OpenGL;

namespace Tovix.Platform;

/// <summary>A linked GL program with its uniforms and their default values.</summary>
sealed class ShaderProgram
{
    // A strip of four vertices that fills the viewport.
    const string KernelVertex = """
        #version 430 core
        void main() { gl_Position = vec4(vec2(gl_VertexID & 1, gl_VertexID >> 1) * 2 - 1, 0, 1); }
        """;

    sealed class Uniform
    {
        public required int Id;
        public required int Location;
        public required UniformType Type;
        public int Unit = -1;              // the texture unit; -1 for other uniforms
        /// <summary>
        /// Read from the linked program, so an initializer in the GLSL text becomes the last resort
        /// of Apply. It stays unfilled for textures, which fall back to white.
        /// </summary>
        public Properties.Entry Default;
        public Vector4 Uploaded;               // the last uploaded value, to skip redundant GL calls
    }

    readonly uint handle;
    readonly Uniform[] uniforms;
    /// <summary>
    /// This and the following locations are -1 if the linked program does not use the uniform; the
    /// setters test for that.
    /// </summary>
    readonly int objectLocation;
    readonly int normalsLocation;
    readonly int layerLocation;
    readonly int thingLocation;
    readonly int skullLocation;

    ShaderProgram(uint handle)
    {
        this.handle = handle;
        uniforms = QueryUniforms(handle);
        var gl = Gpu.Gl;
        objectLocation = gl.GetUniformLocation(handle, "_Object");
        normalsLocation = gl.GetUniformLocation(handle, "_Normals");
        layerLocation = gl.GetUniformLocation(handle, "_Layer");
        thingLocation = gl.GetUniformLocation(handle, "_Thing");
        // Without an index the name means the first element of the array, which GL lists as
        // _Skull[0].
        skullLocation = gl.GetUniformLocation(handle, "_Skull");
    }

    /// <summary>Compiles and links a shader. On failure it logs the error and returns the magenta fallback.</summary>
    public static ShaderProgram Link(Shader shader, string text, string[] keywords)
    {
        text = "#include \"common\"\n#line 1\n" + text;
        var queue = shader.Queue.ToString().ToUpperInvariant();
        // One text holds both stages: VERTEX or FRAGMENT selects the part to compile. The queue is
        // defined in capitals too, such as OPAQUE.
        var vertex = ShaderSource.Preprocess(text, ["VERTEX", queue, .. keywords]);
        var fragment = ShaderSource.Preprocess(text, ["FRAGMENT", queue, .. keywords]);
        var program = Build(shader.Name, (ShaderType.VertexShader, vertex), (ShaderType.FragmentShader, fragment));
        // Missing cannot fall back on itself, so if it fails, it wraps handle 0. Other shaders
        // that fail share its program.
        return program != 0 || shader == Shader.Missing ? new(program) : Shader.Missing.Program;
    }

    /// <summary>Compiles and links a kernel. Throws on failure, because a kernel has no useful fallback.</summary>
    public static ShaderProgram LinkKernel(string name, string text, string function)
    {
        // The text only defines the function, and the added main calls it, so one text can hold
        // several kernels. For "Blur" the last row is "void main() { Blur(); }".
        var source = ShaderSource.Preprocess($"#include \"kernel\"\n#line 1\n{text}\nvoid main() {{ {function}(); }}\n");
        var program = Build(name, (ShaderType.VertexShader, KernelVertex), (ShaderType.FragmentShader, source));
        return program != 0 ? new(program) : throw new InvalidOperationException($"{name} does not compile: see the log");
    }

    /// <summary>Returns the program handle, or logs the error and returns 0.</summary>
    public static uint Build(string name, params ReadOnlySpan<(ShaderType Type, string Text)> stages)
    {
        var gl = Gpu.Gl;
        var program = gl.CreateProgram();
        Gpu.Label(ObjectIdentifier.Program, program, name);
        Span<uint> shaders = stackalloc uint[stages.Length];
        for (var i = 0; i < stages.Length; i++)
        {
            var (type, text) = stages[i];
            var stage = shaders[i] = gl.CreateShader(type);
            gl.ShaderSource(stage, text);
            gl.CompileShader(stage);
            if (gl.GetShader(stage, ShaderParameterName.CompileStatus) == 0)
            {
                Log.Error($"Shader {name} does not compile ({type}):\n{gl.GetShaderInfoLog(stage)}");
                gl.DeleteShader(stage);
                // Stages attached in earlier rounds are already marked for deletion, so they go
                // with the program.
                gl.DeleteProgram(program);
                return 0;
            }
            gl.AttachShader(program, stage);
            // This only marks an attached shader. GL frees it once it is detached or its program
            // is deleted.
            gl.DeleteShader(stage);
        }
        gl.LinkProgram(program);
        foreach (var shader in shaders) gl.DetachShader(program, shader);   // Otherwise the driver would keep their texts.
        if (gl.GetProgram(program, ProgramPropertyARB.LinkStatus) != 0) return program;
        Log.Error($"Shader {name} does not link:\n{gl.GetProgramInfoLog(program)}");
        gl.DeleteProgram(program);
        return 0;
    }

    static Uniform[] QueryUniforms(uint program)
    {
        var gl = Gpu.Gl;
        var found = new List<Uniform>();
        // Uniform1 below writes to the current program. It stays current afterwards, so creating a
        // ShaderProgram changes the GL state.
        gl.UseProgram(program);
        var units = 0;
        var count = gl.GetProgram(program, ProgramPropertyARB.ActiveUniforms);
        for (var i = 0u; i < count; i++)
        {
            var name = gl.GetActiveUniform(program, i, out _, out UniformType type);
            var location = gl.GetUniformLocation(program, name);
            // Uniforms inside blocks have no location and give -1. The listed names are kept away
            // from Apply, so a property with such a name has no effect on them.
            if (location < 0 || name is "_Object" or "_Normals" or "_Layer" or "_Thing" or "_Skull[0]" or "Result") continue;
            var uniform = new Uniform { Id = Properties.Id(name), Location = location, Type = type };
            // Each sampler gets a unit of its own for good, counted from 0 in the order of the
            // query. Apply then only has to bind textures to the units.
            if (IsTexture(type)) gl.Uniform1(location, uniform.Unit = units++);
            else uniform.Default = QueryDefault(program, location, type);
            // A fresh program already holds its defaults, so the first Apply uploads only the
            // numbers that differ from them.
            uniform.Uploaded = uniform.Default.Number;
            found.Add(uniform);
        }
        return [.. found];
    }

    static unsafe Properties.Entry QueryDefault(uint program, int location, UniformType type)
    {
        var gl = Gpu.Gl;
        var numbers = new Vector4();
        switch (type)
        {
            case UniformType.FloatMat4:
                var matrix = new Matrix4x4();
                // GL writes sixteen floats from M11 on, in the same order in which Upload sends
                // them. The matrix goes into Reference because Number has room for only four.
                gl.GetUniform(program, location, &matrix.M11);
                return new() { Reference = matrix };
            case UniformType.Float:
                gl.GetUniform(program, location, &numbers.X);
                // Repeats the value in all components: 0.5 becomes (0.5, 0.5, 0.5, 0.5). Apply
                // compares the whole vector, although Upload sends only X.
                return new() { Number = new(numbers.X) };
            case UniformType.Int or UniformType.Bool or UniformType.IntVec2 or UniformType.IntVec3 or UniformType.IntVec4:
                // Four integers are room enough for the largest case, IntVec4. They are kept as
                // floats, which are exact up to 16777216.
                var integers = stackalloc int[4];
                gl.GetUniform(program, location, integers);
                var isScalar = type is UniformType.Int or UniformType.Bool;
                return new() { Number = isScalar ? new(integers[0]) : new(integers[0], integers[1], integers[2], integers[3]) };
            default:
                // A vector of two or three components leaves the rest at 0.
                gl.GetUniform(program, location, &numbers.X);
                return new() { Number = numbers };
        }
    }

    static bool IsTexture(UniformType type) => type is UniformType.Sampler2D or UniformType.SamplerCube or UniformType.Sampler2DShadow
        or UniformType.Sampler2DArray or UniformType.Sampler2DArrayShadow or UniformType.SamplerCubeShadow
        or UniformType.Sampler2DMultisample;

    public Properties.Entry? Default(int id)
    {
        foreach (var uniform in uniforms)
            if (uniform.Id == id) return uniform.Default;
        // Null means that Apply sets no such uniform. A texture does get found, with its unfilled
        // entry.
        return null;
    }

    public void Use() => Gpu.Gl.UseProgram(handle);

    /// <summary>Uploads every uniform from the first source that has it: overrides, material, globals, shader default.</summary>
    public void Apply(Properties? overrides, Properties material, Properties globals)
    {
        var gl = Gpu.Gl;
        foreach (var uniform in uniforms)
        {
            var entry = overrides?.Find(uniform.Id) ?? material.Find(uniform.Id) ?? globals.Find(uniform.Id) ?? uniform.Default;
            if (uniform.Unit >= 0)
            {
                // The unit comes first: creating the white fallback binds it, which would displace the previous unit's texture.
                gl.ActiveTexture(TextureUnit.Texture0 + uniform.Unit);
                // White also stands in if the entry holds something other than a texture.
                var texture = entry.Reference as Texture ?? Texture.White;
                gl.BindTexture(texture.Target, texture.Handle);
            }
            else if (uniform.Type == UniformType.FloatMat4)
                Upload(gl, uniform.Location, entry.Reference is Matrix4x4 m ? m : Matrix4x4.Identity);
            else if (uniform.Uploaded != entry.Number) Upload(gl, uniform, entry.Number);
        }
    }

    /// <summary>Tells shaders of drawn skin where the head is.</summary>
    public unsafe void SetSkull(Renderer? renderer)
    {
        if (skullLocation < 0) return;
        // Null or a renderer without skin sends zeros, so the values of an earlier skinned draw do
        // not stay in the program.
        var skull = (renderer as SkinnedRenderer)?.Skull ?? default;
        // Reads nine floats, so Skull has to begin with three tightly packed vectors.
        Gpu.Gl.Uniform3(skullLocation, 3, (float*)&skull);
    }

    /// <param name="thing">See <see cref="DrawItem.Thing"/>.</param>
    public unsafe void SetObject(in Matrix4x4 toWorld, int layer, float thing)
    {
        var gl = Gpu.Gl;
        if (objectLocation >= 0) Upload(gl, objectLocation, toWorld);
        if (layerLocation >= 0) gl.Uniform1(layerLocation, layer);
        if (thingLocation >= 0) gl.Uniform1(thingLocation, thing);
        if (normalsLocation < 0) return;
        // Normals use the cofactor matrix, which handles non-uniform and mirrored scales and never divides by zero.
        var m = toWorld;
        // The rows are where the object's axes end up in the world, since System.Numerics
        // multiplies row vectors.
        var x = new Vector3(m.M11, m.M12, m.M13);
        var y = new Vector3(m.M21, m.M22, m.M23);
        var z = new Vector3(m.M31, m.M32, m.M33);
        // A scale of (2, 1, 1) gives the diagonal (1, 2, 2), which is in proportion to the inverse
        // scale (0.5, 1, 1). Directions come out right but lengths do not, so the result needs
        // normalizing.
        var (a, b, c) = (Vector3.Cross(y, z), Vector3.Cross(z, x), Vector3.Cross(x, y));
        // The dot product is the determinant, negative for a mirrored object. A scale of (-1, 1,
        // 1) gives (1, -1, -1), which would turn normals inwards; negated it is (-1, 1, 1).
        if (Vector3.Dot(x, a) < 0) (a, b, c) = (-a, -b, -c);
        var normalMatrix = stackalloc float[9] { a.X, a.Y, a.Z, b.X, b.Y, b.Z, c.X, c.Y, c.Z };
        gl.UniformMatrix3(normalsLocation, 1, false, normalMatrix);
    }

    /// <summary>
    /// Without transposing, GL takes the rows as columns. That suits GLSL's matrix * vector, with
    /// the translation in the fourth column.
    /// </summary>
    static unsafe void Upload(GL gl, int location, Matrix4x4 matrix) => gl.UniformMatrix4(location, 1, false, &matrix.M11);

    static void Upload(GL gl, Uniform uniform, Vector4 v)
    {
        // Apply relies on this to skip uploads, so a uniform of this kind must not be changed in
        // GL by another way.
        uniform.Uploaded = v;
        switch (uniform.Type)
        {
            case UniformType.Float: gl.Uniform1(uniform.Location, v.X); break;
            case UniformType.FloatVec2: gl.Uniform2(uniform.Location, v.X, v.Y); break;
            case UniformType.FloatVec3: gl.Uniform3(uniform.Location, v.X, v.Y, v.Z); break;
            case UniformType.FloatVec4: gl.Uniform4(uniform.Location, v.X, v.Y, v.Z, v.W); break;
            case UniformType.IntVec2: gl.Uniform2(uniform.Location, (int)v.X, (int)v.Y); break;
            case UniformType.IntVec3: gl.Uniform3(uniform.Location, (int)v.X, (int)v.Y, (int)v.Z); break;
            case UniformType.IntVec4: gl.Uniform4(uniform.Location, (int)v.X, (int)v.Y, (int)v.Z, (int)v.W); break;
            // Rounding keeps a float just below an integer from losing one: 2.9999 gives 3, where
            // a cast would give 2.
            case UniformType.Int or UniformType.Bool: gl.Uniform1(uniform.Location, (int)MathF.Round(v.X)); break;
        }
    }

    /// <summary>
    /// Finalizers run on a thread of the runtime, where no GL context is current, so the handle
    /// goes to Gpu.Free instead of a direct GL call.
    /// </summary>
    ~ShaderProgram() => Gpu.Free(Gpu.Kind.Program, handle);
}
