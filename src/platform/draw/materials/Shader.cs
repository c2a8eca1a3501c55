using System.Reflection;

namespace Tovix.Platform;

public enum Queue { Opaque, Transparent, Overlay }

/// <summary>A shader from the embedded file "shaders/NAME.glsl", compiled on first use.</summary>
public sealed class Shader
{
    /// <summary>The render state. A material can override it with the properties _ZWrite, _ZTest and _CullMode.</summary>
    internal readonly record struct State(int ZWrite, int ZTest, int CullMode, bool Wire = false)
    {
        public static State Of(Queue queue) => queue == Queue.Overlay ? new(0, 8, 0) : new(1, 4, 2);
    }

    static readonly Dictionary<string, Shader> cache = new(StringComparer.OrdinalIgnoreCase);
    static Shader? missing;

    readonly string source;
    readonly Dictionary<(LightKeywords, Output), ShaderProgram> programs = [];
    ShaderProgram? firstProgram;   // asked for the defaults, so that reading one never compiles a further variant

    Shader(string name, string source)
    {
        Name = name;
        this.source = source;
        (Queue, DrawState) = ShaderSource.Pragma(source);
        IsLit = ShaderSource.Preprocess(source).Contains("uniform Lights");
    }

    public string Name { get; }
    public Queue Queue { get; }
    internal State DrawState { get; }
    internal bool IsLit { get; }

    /// <summary>The magenta fallback for materials without a shader.</summary>
    internal static Shader Missing => missing ??= Find("Missing")!;

    /// <summary>The program variant for the current lights and output.</summary>
    internal ShaderProgram Program
    {
        get
        {
            var lights = IsLit ? Lights : LightKeywords.None;
            var output = Painter.Output;
            if (programs.TryGetValue((lights, output), out var program)) return program;
            var keywords = lights == LightKeywords.None ? $"{output}" : $"{output}, {lights}";
            return programs[(lights, output)] = ShaderProgram.Link(this, source, keywords.ToUpperInvariant().Split(", "));
        }
    }

    /// <summary>The lighting keywords of the camera being rendered.</summary>
    internal static LightKeywords Lights { get; set; }

    /// <summary>Registers the shaders and kernels embedded in an assembly.</summary>
    public static void AddFrom(Assembly assembly) => ShaderSource.AddFrom(assembly);

    /// <summary>Finds a shader by name, ignoring case. Returns null if there is none.</summary>
    public static Shader? Find(string name)
    {
        if (cache.TryGetValue(name, out var shader)) return shader;
        if (ShaderSource.Find(name) is not { } file) return null;
        return cache[name] = new(file.Name, file.Text);
    }

    /// <summary>
    /// Finds a variant with the given comma-separated keywords defined. Variants are used instead of uniform branches because software
    /// renderers execute both sides of every branch.
    /// </summary>
    public static Shader? Find(string name, string keywords)
    {
        if (keywords == "") return Find(name);
        var variantName = $"{name} ({keywords})";
        if (cache.TryGetValue(variantName, out var shader)) return shader;
        if (ShaderSource.Find(name) is not { } file) return null;
        return cache[variantName] = new(variantName, string.Concat(keywords.Split(", ").Select(static w => $"#define {w}\n")) + file.Text);
    }

    internal Properties.Entry? Default(int id) => Window.IsOpen ? (firstProgram ??= Program).Default(id) : null;

    public override string ToString() => Name;
}
