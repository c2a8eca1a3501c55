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

    /// <param name="DrawsColors">A pass for depth does not, and needs only one program for all outputs.</param>
    sealed record Traits(Queue Queue, State DrawState, bool IsLit, bool DrawsColors);

    // Whatever draws a colour contains one of these; see common.glsl.
    static readonly string[] colorWords = ["emit(", "emitLight(", "write(", "result"];

    static readonly Dictionary<string, Shader> cache = new(StringComparer.OrdinalIgnoreCase);
    static Shader? missing;
    static FileSystemWatcher? watcher;

    readonly string file;
    readonly string prefix;
    readonly Dictionary<(LightKeywords Lights, Output Output), ShaderProgram> programs = [];
    Traits? traits;
    ShaderProgram? firstProgram;   // asked for the defaults, so that reading one never compiles a further variant

    /// <param name="prefix">Goes before the file's text, to define keywords.</param>
    Shader(string name, string file, string prefix)
    {
        Name = name;
        this.file = file;
        this.prefix = prefix;
    }

    public string Name { get; }
    public Queue Queue => Declared.Queue;
    internal State DrawState => Declared.DrawState;
    internal bool IsLit => Declared.IsLit;
    string Source => prefix + ShaderSource.Find(file)!.Value.Text;

    // On first use, because most variants are never drawn, and reading them all would delay the first picture by 5 ms.
    Traits Declared => traits ??= TraitsOf(Source);

    static Traits TraitsOf(string source)
    {
        var (queue, drawState) = ShaderSource.Pragma(source);
        var text = ShaderSource.Preprocess(source);
        return new(queue, drawState, text.Contains("uniform Lights"), Array.Exists(colorWords, text.Contains));
    }

    /// <summary>The magenta fallback for materials without a shader.</summary>
    internal static Shader Missing => missing ??= Find("Missing")!;

    /// <summary>The program variant for the current lights and output.</summary>
    internal ShaderProgram Program
    {
        get
        {
            var lights = IsLit ? Lights : LightKeywords.None;
            var output = Declared.DrawsColors ? Painter.Output : Output.Linear;
            if (programs.TryGetValue((lights, output), out var program)) return program;
            var keywords = lights == LightKeywords.None ? $"{output}" : $"{output}, {lights}";
            return programs[(lights, output)] = ShaderProgram.Link(this, Source, keywords.ToUpperInvariant().Split(", "));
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
        return cache[name] = new(file.Name, file.Name, "");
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
        return cache[variantName] = new(variantName, file.Name, string.Concat(keywords.Split(", ").Select(static w => $"#define {w}\n")));
    }

    /// <summary>
    /// For work on shaders: reads the files of a source folder in place of the embedded ones, and again whenever one is saved. Null ends
    /// that.
    /// </summary>
    public static void ReadFrom(string? sourceFolder)
    {
        ShaderSource.Tree = sourceFolder;
        watcher?.Dispose();
        Reload();
        if (sourceFolder == null) return;
        watcher = new(sourceFolder, "*.glsl") { IncludeSubdirectories = true, EnableRaisingEvents = true };
        watcher.Changed += static (_, _) => Loop.Post(Reload);
        watcher.Renamed += static (_, _) => Loop.Post(Reload);   // many editors save to a new file
    }

    /// <summary>
    /// Frees the programs that a software renderer only needs for still pictures, about 600 KB each. Its cache has them again in 1 ms.
    /// </summary>
    internal static void ReleaseStillPrograms()
    {
        foreach (var shader in cache.Values)
            foreach (var variant in shader.programs.Keys)
                if (variant.Output == Output.Linear && shader.Declared.DrawsColors) shader.programs.Remove(variant);
    }

    static void Reload()
    {
        foreach (var shader in cache.Values)
        {
            shader.programs.Clear();
            shader.firstProgram = null;
        }
        RenderFeature.LastChange = Changes.Next();
    }

    internal Properties.Entry? Default(int id) => Window.IsOpen ? (firstProgram ??= Program).Default(id) : null;

    public override string ToString() => Name;
}
