using System.Reflection;
using System.Text;

namespace Tovix.Platform;

/// <summary>Finds embedded shader files by name and preprocesses them.</summary>
static class ShaderSource
{
    const string Folder = "shaders/";
    const string Include = "#include ";
    const string DrawPragma = "#pragma draw ";

    /// <summary>
    /// The key is the path below the folder without its extension: "x/shaders/sky/clouds.glsl" is
    /// found as "sky/clouds".
    /// </summary>
    static readonly Dictionary<string, (Assembly Assembly, string Resource)> files = new(StringComparer.OrdinalIgnoreCase);

    /// <summary>The source folder whose files replace the embedded ones; null for none.</summary>
    public static string? Tree { get; set; }

    static ShaderSource() => AddFrom(typeof(ShaderSource).Assembly);

    public static void AddFrom(Assembly assembly)
    {
        foreach (var resource in assembly.GetManifestResourceNames())
        {
            var path = resource.Replace('\\', '/');
            var start = path.IndexOf(Folder, StringComparison.Ordinal);
            if (start < 0 || !path.EndsWith(".glsl")) continue;
            // A name that is already taken is replaced, so the assembly added last wins.
            files[path[(start + Folder.Length)..^5]] = (assembly, resource);
        }
    }

    public static (string Name, string Text)? Find(string name)
    {
        if (!files.TryGetValue(name, out var file)) return null;
        using var reader = new StreamReader(Open(file.Assembly, file.Resource));
        var path = file.Resource.Replace('\\', '/');
        // The name comes from the resource, so it has the file's own casing even if the request
        // differed.
        return (path[(path.IndexOf(Folder, StringComparison.Ordinal) + Folder.Length)..^5], reader.ReadToEnd());
    }

    static Stream Open(Assembly assembly, string resource)
    {
        // Each project is in the folder of its name: Tovix.Engine in src/engine.
        var source = Tree == null ? null : Path.Combine(Tree, assembly.GetName().Name!.Split('.')[^1].ToLowerInvariant(), resource);
        // File.Exists is false for null, which leads to the embedded file. Nothing is cached, so
        // an edit in Tree shows at the next Find.
        return File.Exists(source) ? File.OpenRead(source) : assembly.GetManifestResourceStream(resource)!;
    }

    /// <summary>Returns compilable source: the version line, the defines, and the text with its includes expanded.</summary>
    public static string Preprocess(string text, params ReadOnlySpan<string> defines)
    {
        // GLSL wants the version before any other code, so it precedes the defines, and the text
        // must not bring its own.
        var result = new StringBuilder("#version 430 core\n");
        foreach (var define in defines) result.Append("#define ").Append(define).Append('\n');
        Append(result, text, []);
        return result.ToString();
    }

    static void Append(StringBuilder to, string text, HashSet<string> included)
    {
        var line = 0;
        to.Append("#line 1\n");
        foreach (var row in text.Split('\n'))
        {
            line++;
            if (!row.StartsWith(Include, StringComparison.Ordinal))
            {
                to.Append(row).Append('\n');
                continue;
            }
            // The first Trim also removes the \r of a Windows line end, which would otherwise
            // shield the closing quote from the second.
            var name = row[Include.Length..].Trim().Trim('"');
            // The name is added before the recursion, so files that include each other come to an
            // end, and a repeated include adds nothing.
            if (included.Add(name))
                Append(to, Find(name)?.Text ?? throw new FileNotFoundException($"No shader file is named {name}.glsl"), included);
            to.Append($"#line {line + 1}\n");
        }
    }

    /// <summary>
    /// Parses a line such as "#pragma draw transparent _CullMode=0": the render queue, then overrides of its default state.
    /// </summary>
    public static (Queue, Shader.State) Pragma(string text)
    {
        if (Array.Find(text.Split('\n'), static row => row.StartsWith(DrawPragma, StringComparison.Ordinal)) is not { } pragma)
            return (Queue.Opaque, Shader.State.Of(Queue.Opaque));
        var words = pragma[DrawPragma.Length..].Split(' ', StringSplitOptions.RemoveEmptyEntries | StringSplitOptions.TrimEntries);
        var queue = Enum.Parse<Queue>(words[0], ignoreCase: true);
        var state = Shader.State.Of(queue);
        foreach (var change in words[1..])
        {
            // A word without "=" gets an empty name, which matches no state, so it fails in the
            // parse or in the switch. "_CullMode=0" splits into "_CullMode" and 0.
            var nameLength = Math.Max(change.IndexOf('='), 0);
            var value = int.Parse(change.AsSpan(nameLength + 1));
            state = change[..nameLength] switch
            {
                "_ZWrite" => state with { ZWrite = value },
                "_ZTest" => state with { ZTest = value },
                "_CullMode" => state with { CullMode = value },
                "_Wire" => state with { Wire = value != 0 },
                var other => throw new FormatException($"\"{other}\" is not a render state: use _ZWrite, _ZTest, _CullMode, _Wire"),
            };
        }
        return (queue, state);
    }
}
