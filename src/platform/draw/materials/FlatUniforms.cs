using System.Text;

namespace Tovix.Platform;

/// <summary>
/// Has the vertex stage pass uniforms to the fragment stage as flat inputs. A software renderer reads an input once for eight pixels, but a
/// uniform separately for each of them, which takes thirty times as many instructions.
/// </summary>
/// <remarks>
/// Such a uniform is declared for both stages, on a line of its own, and its name begins with an underscore. Elements of an array are
/// passed where their index is a number.
/// </remarks>
sealed class FlatUniforms
{
    const string Uniform = "uniform ";
    const string Main = "void main()";

    readonly Dictionary<string, string> types = [];
    readonly Dictionary<string, string> inputs = [];   // by the uniform or element that they replace
    readonly StringBuilder outputs = new();
    readonly StringBuilder assignments = new();
    readonly StringBuilder body = new();

    /// <summary>Returns the changed texts of both stages.</summary>
    public static (string Vertex, string Fragment) Pass(string vertex, string fragment)
    {
        var pass = new FlatUniforms();
        pass.Read(fragment);
        var outputs = pass.outputs.ToString();
        var afterVersion = fragment.IndexOf('\n') + 1;
        return ($"{vertex.Replace(Main, "void transform()")}{outputs}{Main} {{\ntransform();\n{pass.assignments}}}\n",
            pass.body.Insert(afterVersion, outputs.Replace("flat out", "flat in")).ToString());
    }

    void Read(string fragment)
    {
        var isInBlock = false;
        foreach (var range in fragment.AsSpan().Split('\n'))
        {
            var line = fragment.AsSpan(range);
            var isDeclaration = isInBlock || line.Contains(Uniform, StringComparison.Ordinal);
            if (isDeclaration) Declare(line);
            else Replace(line);
            body.Append('\n');
            isInBlock = isDeclaration && (isInBlock ? !line.StartsWith('}') : line.EndsWith('{'));
        }
    }

    // Such as "uniform vec4 _Color = vec4(1);", or "mat4 _ToShadowMap[MaxMaps];" in a block.
    void Declare(ReadOnlySpan<char> line)
    {
        body.Append(line);
        var space = line.IndexOf(" _");
        if (space < 0 || line.Contains("sampler", StringComparison.Ordinal)) return;
        var end = EndOfName(line, space + 1);
        types[$"{line[(space + 1)..end]}{(line[end] == '[' ? "[]" : "")}"] = line[(line[..space].LastIndexOf(' ') + 1)..space].ToString();
    }

    void Replace(ReadOnlySpan<char> line)
    {
        while (line.IndexOf('_') is >= 0 and var start)
        {
            var end = EndOfName(line, start);
            var name = line[start..end].ToString();
            if (line[end..] is ['[', >= '0' and <= '9', ']', ..] && types.TryGetValue(name + "[]", out var type))
            {
                end += 3;
                name = line[start..end].ToString();
            }
            else types.TryGetValue(name, out type);
            body.Append(line[..start]).Append(type == null ? name : InputFor(name, type));
            line = line[end..];
        }
        body.Append(line);
    }

    string InputFor(string uniform, string type)
    {
        if (inputs.TryGetValue(uniform, out var input)) return input;
        inputs[uniform] = input = $"passed{inputs.Count}";
        outputs.Append($"flat out {type} {input};\n");
        assignments.Append($"{input} = {uniform};\n");
        return input;
    }

    static int EndOfName(ReadOnlySpan<char> line, int start)
    {
        var end = start;
        while (end < line.Length && (char.IsAsciiLetterOrDigit(line[end]) || line[end] == '_')) end++;
        return end;
    }
}
