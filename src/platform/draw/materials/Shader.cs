using System.Reflection;

namespace Tovix.Platform;

public enum Queue { Opaque, Transparent, Overlay }

/// <summary>A drawing program from an embedded file "shaders/NAME.glsl", compiled when it is first needed.</summary>
public sealed class Shader
{
    /// <summary>The state a surface is drawn with; a material may set any of them by the same names.</summary>
    internal readonly record struct State(int ZWrite, int ZTest, int CullMode, bool Wire = false)
    {
        public static State Of(Queue queue) => queue == Queue.Overlay ? new(0, 8, 0) : new(1, 4, 2);
    }

    static readonly Dictionary<string, Shader> known = new(StringComparer.OrdinalIgnoreCase);
    static Shader? missing;

    readonly string source;
    readonly bool isLit;
    readonly Dictionary<LightWords, ShaderProgram> programs = [];

    Shader(string name, string source)
    {
        (Name, this.source) = (name, source);
        (Queue, DrawState) = ShaderSource.Pragma(source);
        isLit = ShaderSource.Complete(source).Contains("uniform Lights");
    }

    public string Name { get; }
    public Queue Queue { get; }
    internal State DrawState { get; }

    /// <summary>Magenta: what a material without a shader shows.</summary>
    internal static Shader Missing => missing ??= Find("Missing")!;

    /// <summary>For the lights that shine now.</summary>
    internal ShaderProgram Program
    {
        get
        {
            var words = isLit ? Lights : LightWords.None;
            if (!programs.TryGetValue(words, out var program))
                programs[words] = program = ShaderProgram.Link(this, source, words == LightWords.None ? [] : words.ToString().ToUpperInvariant().Split(", "));
            return program;
        }
    }

    /// <summary>Set by the light of the camera that draws.</summary>
    internal static LightWords Lights { get; set; }

    /// <summary>Makes the shaders and kernels of a room known by their names.</summary>
    public static void AddFrom(Assembly assembly) => ShaderSource.AddFrom(assembly);

    /// <summary>Letter case is ignored; null for an unknown name.</summary>
    public static Shader? Find(string name)
    {
        if (known.TryGetValue(name, out var shader)) return shader;
        if (ShaderSource.Find(name) is not { } file) return null;
        return known[name] = new(file.Name, file.Text);
    }

    /// <summary>The same file with words defined before it, a comma between them: software renderers run both sides of every if.</summary>
    internal static Shader? Find(string name, string words)
    {
        if (words == "") return Find(name);
        var whole = $"{name} ({words})";
        if (known.TryGetValue(whole, out var shader)) return shader;
        if (ShaderSource.Find(name) is not { } file) return null;
        return known[whole] = new(whole, string.Concat(words.Split(", ").Select(static w => $"#define {w}\n")) + file.Text);
    }

    internal Properties.Entry? Default(int id) => Window.IsOpen ? Program.Default(id) : null;

    public override string ToString() => Name;
}
