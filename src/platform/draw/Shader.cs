using System.Numerics;
using System.Reflection;
using Silk.NET.OpenGL;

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
    ShaderProgram? program;

    Shader(string name, string source)
    {
        (Name, this.source) = (name, source);
        (Queue, DrawState) = ShaderSource.Pragma(source);
    }

    public string Name { get; }
    public Queue Queue { get; }
    internal State DrawState { get; }

    /// <summary>Magenta: what a material without a shader shows.</summary>
    internal static Shader Missing => missing ??= Find("Missing")!;

    internal ShaderProgram Program => program ??= ShaderProgram.Link(this, source);

    /// <summary>Makes the shaders and kernels of a room known by their names.</summary>
    public static void AddFrom(Assembly assembly) => ShaderSource.AddFrom(assembly);

    /// <summary>Letter case is ignored; null for an unknown name.</summary>
    public static Shader? Find(string name)
    {
        if (known.TryGetValue(name, out var shader)) return shader;
        if (ShaderSource.Find(name) is not { } file) return null;
        return known[name] = new(file.Name, file.Text);
    }

    internal Properties.Entry? Default(int id) => Window.IsOpen ? Program.Default(id) : null;

    public override string ToString() => Name;
}
