using System.Numerics;
using Silk.NET.OpenGL;

namespace Tovix.Platform;

/// <summary>A linked program and the properties that its text declares, with their defaults.</summary>
sealed class ShaderProgram
{
    sealed class Slot
    {
        public required int Id, Location;
        public required UniformType Type;
        public int Unit = -1;              // of textures
        public Properties.Entry Default;
        public Vector4 Sent;               // what the program holds now, so that equal values cost nothing
    }

    readonly uint handle;
    readonly Slot[] slots;
    readonly int objectAt, normalsAt, layerAt, outputAt;

    ShaderProgram(uint handle)
    {
        this.handle = handle;
        slots = Declared(handle);
        var gl = Gpu.Gl;
        objectAt = gl.GetUniformLocation(handle, "_Object");
        normalsAt = gl.GetUniformLocation(handle, "_Normals");
        layerAt = gl.GetUniformLocation(handle, "_Layer");
        outputAt = gl.GetUniformLocation(handle, "_Output");
    }

    /// <summary>A text that does not compile is logged, and draws magenta.</summary>
    public static ShaderProgram Link(Shader shader, string text, string[] words)
    {
        var queue = shader.Queue.ToString().ToUpperInvariant();
        var program = Build(shader.Name,
            (ShaderType.VertexShader, ShaderSource.Complete("#include \"common\"\n#line 1\n" + text, ["VERTEX", queue, .. words])),
            (ShaderType.FragmentShader, ShaderSource.Complete("#include \"common\"\n#line 1\n" + text, ["FRAGMENT", queue, .. words])));
        return program != 0 || shader == Shader.Missing ? new(program) : Shader.Missing.Program;
    }

    /// <summary>Throws what does not compile: nothing useful could stand in for it.</summary>
    public static ShaderProgram LinkKernel(string name, string text, string function)
    {
        var whole = ShaderSource.Complete($"#include \"kernel\"\n#line 1\n{text}\nvoid main() {{ {function}(); }}\n");
        var program = Build(name, (ShaderType.ComputeShader, whole));
        return program != 0 ? new(program) : throw new InvalidOperationException($"{name} does not compile: see the log");
    }

    /// <summary>0, and a line in the log, when a part does not compile.</summary>
    public static uint Build(string name, params ReadOnlySpan<(ShaderType Type, string Text)> parts)
    {
        var gl = Gpu.Gl;
        var program = gl.CreateProgram();
        foreach (var (type, text) in parts)
        {
            var part = gl.CreateShader(type);
            gl.ShaderSource(part, text);
            gl.CompileShader(part);
            if (gl.GetShader(part, ShaderParameterName.CompileStatus) == 0)
            {
                Log.Error($"Shader {name} does not compile ({type}):\n{gl.GetShaderInfoLog(part)}");
                gl.DeleteShader(part);
                gl.DeleteProgram(program);
                return 0;
            }
            gl.AttachShader(program, part);
            gl.DeleteShader(part);
        }
        gl.LinkProgram(program);
        if (gl.GetProgram(program, ProgramPropertyARB.LinkStatus) != 0) return program;
        Log.Error($"Shader {name} does not link:\n{gl.GetProgramInfoLog(program)}");
        gl.DeleteProgram(program);
        return 0;
    }

    static Slot[] Declared(uint program)
    {
        var gl = Gpu.Gl;
        var found = new List<Slot>();
        gl.UseProgram(program);
        var units = 0;
        var count = gl.GetProgram(program, ProgramPropertyARB.ActiveUniforms);
        for (var i = 0u; i < count; i++)
        {
            var name = gl.GetActiveUniform(program, i, out _, out UniformType type);
            var at = gl.GetUniformLocation(program, name);
            if (at < 0 || name is "_Object" or "_Normals" or "_Layer" or "_Output" or "Result") continue;
            var slot = new Slot { Id = Properties.Id(name), Location = at, Type = type };
            if (IsTexture(type)) gl.Uniform1(at, slot.Unit = units++);
            else slot.Default = Initial(program, at, type);
            slot.Sent = slot.Default.Number;
            found.Add(slot);
        }
        return [.. found];
    }

    static unsafe Properties.Entry Initial(uint program, int at, UniformType type)
    {
        var gl = Gpu.Gl;
        var numbers = new Vector4();
        switch (type)
        {
            case UniformType.FloatMat4:
                var matrix = new Matrix4x4();
                gl.GetUniform(program, at, &matrix.M11);
                return new() { Thing = matrix };
            case UniformType.Float:
                gl.GetUniform(program, at, &numbers.X);
                return new() { Number = new(numbers.X) };
            case UniformType.Int or UniformType.Bool or UniformType.IntVec2 or UniformType.IntVec3 or UniformType.IntVec4:
                var whole = stackalloc int[4];
                gl.GetUniform(program, at, whole);
                return new() { Number = type is UniformType.Int or UniformType.Bool ? new(whole[0]) : new(whole[0], whole[1], whole[2], whole[3]) };
            default:
                gl.GetUniform(program, at, &numbers.X);
                return new() { Number = numbers };
        }
    }

    static bool IsTexture(UniformType type) => type is UniformType.Sampler2D or UniformType.SamplerCube or UniformType.Sampler2DShadow
        or UniformType.Sampler2DArray or UniformType.Sampler2DArrayShadow or UniformType.SamplerCubeShadow or UniformType.Sampler2DMultisample;

    public Properties.Entry? Default(int id)
    {
        foreach (var slot in slots)
            if (slot.Id == id) return slot.Default;
        return null;
    }

    public void Use() => Gpu.Gl.UseProgram(handle);

    /// <summary>Each property from the first that has it: the overrides, the material, what holds for the whole picture, the default.</summary>
    public void Apply(Properties? overrides, Properties material, Properties everywhere)
    {
        var gl = Gpu.Gl;
        foreach (var slot in slots)
        {
            var entry = overrides?.Find(slot.Id) ?? material.Find(slot.Id) ?? everywhere.Find(slot.Id) ?? slot.Default;
            if (slot.Unit >= 0)
            {
                // White for a texture that is missing, or that needs another kind of reading.
                var texture = entry.Thing as Texture ?? Texture.White;
                gl.ActiveTexture(TextureUnit.Texture0 + slot.Unit);
                gl.BindTexture(texture.Target, texture.Handle);
            }
            else if (slot.Type == UniformType.FloatMat4) Send(gl, slot.Location, entry.Thing is Matrix4x4 m ? m : Matrix4x4.Identity);
            else if (slot.Sent != entry.Number) Send(gl, slot, entry.Number);
        }
    }

    public unsafe void Place(in Matrix4x4 toWorld, int layer, Output output)
    {
        var gl = Gpu.Gl;
        if (objectAt >= 0) Send(gl, objectAt, toWorld);
        if (layerAt >= 0) gl.Uniform1(layerAt, layer);
        if (outputAt >= 0) gl.Uniform1(outputAt, (int)output);
        if (normalsAt < 0) return;
        // Normals turn by the cofactors: right for stretched and mirrored objects, and never a division by zero.
        var m = toWorld;
        var (x, y, z) = (new Vector3(m.M11, m.M12, m.M13), new Vector3(m.M21, m.M22, m.M23), new Vector3(m.M31, m.M32, m.M33));
        var (a, b, c) = (Vector3.Cross(y, z), Vector3.Cross(z, x), Vector3.Cross(x, y));
        if (Vector3.Dot(x, a) < 0) (a, b, c) = (-a, -b, -c);
        var turn = stackalloc float[9] { a.X, a.Y, a.Z, b.X, b.Y, b.Z, c.X, c.Y, c.Z };
        gl.UniformMatrix3(normalsAt, 1, false, turn);
    }

    static unsafe void Send(GL gl, int location, Matrix4x4 matrix) => gl.UniformMatrix4(location, 1, false, &matrix.M11);

    static void Send(GL gl, Slot slot, Vector4 v)
    {
        slot.Sent = v;
        switch (slot.Type)
        {
            case UniformType.Float: gl.Uniform1(slot.Location, v.X); break;
            case UniformType.FloatVec2: gl.Uniform2(slot.Location, v.X, v.Y); break;
            case UniformType.FloatVec3: gl.Uniform3(slot.Location, v.X, v.Y, v.Z); break;
            case UniformType.FloatVec4: gl.Uniform4(slot.Location, v.X, v.Y, v.Z, v.W); break;
            case UniformType.IntVec2: gl.Uniform2(slot.Location, (int)v.X, (int)v.Y); break;
            case UniformType.IntVec3: gl.Uniform3(slot.Location, (int)v.X, (int)v.Y, (int)v.Z); break;
            case UniformType.IntVec4: gl.Uniform4(slot.Location, (int)v.X, (int)v.Y, (int)v.Z, (int)v.W); break;
            case UniformType.Int or UniformType.Bool: gl.Uniform1(slot.Location, (int)MathF.Round(v.X)); break;
        }
    }

    ~ShaderProgram() => Gpu.Free(Gpu.Kind.Program, handle);
}
