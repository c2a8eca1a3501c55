using System.Text.Encodings.Web;
using System.Text.Json;
using System.Text.Json.Nodes;
using System.Text.Json.Serialization;
using Google.Protobuf;
using Google.Protobuf.Reflection;
using Tovix3;
using Tovix3.Tools;

namespace Tovix.App;

/// <summary>Commands as lines: protobuf JSON without spaces, field names as the schema declares them.</summary>
static class CommandJson
{
    static readonly JsonFormatter formatter =
        new(JsonFormatter.Settings.Default.WithTypeRegistry(MessageTypes.Registry).WithPreserveProtoFieldNames(true));
    static readonly JsonParser parser = new(JsonParser.Settings.Default.WithTypeRegistry(MessageTypes.Registry));
    const string TypeHint = """it begins like {"@type":"type.googleapis.com/tovix3.SelectObject"}""";

    public static JsonSerializerOptions Options { get; } = new()
    {
        Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping,
        DefaultIgnoreCondition = JsonIgnoreCondition.WhenWritingNull,
    };

    /// <summary>The first use loads all schemas, which takes about 50 ms. Call this early on a background thread.</summary>
    public static void Prepare() => parser.Parse<Command>(formatter.Format(new Command { Main = Command.Types.Method.InitComplete }));

    // Without arguments no schema is needed, so the first reply does not wait for them.
    public static string Write(Command command) => command.Details == null
        ? $$"""{"main":"{{ProtocalTools.NameOf(command.Main)}}"}"""
        : JsonNode.Parse(formatter.Format(command))!.ToJsonString(Options);   // without spaces

    /// <summary>Parses a command, or throws a <see cref="LineException"/> that a script author can act on.</summary>
    public static Command Read(string text, JsonElement line)
    {
        if (line.GetProperty("main") is { ValueKind: JsonValueKind.String } main && Methods.FindValueByName(main.GetString()) == null)
            throw new LineException($"no command is named \"{main.GetString()}\"");
        if (line.TryGetProperty("details", out var details) && details.ValueKind == JsonValueKind.Object)
        {
            // Without "@type" the parser would silently treat the payload as empty.
            if (!details.TryGetProperty("@type", out var type)) throw new LineException($"\"details\" has no type; {TypeHint}");
            if (MessageTypes.Registry.Find($"{type}".Split('/')[^1]) == null)
                throw new LineException($"no message is named \"{type}\"; {TypeHint}");
        }
        try { return parser.Parse<Command>(text); }
        catch (Exception e) { throw new LineException(e.Message.TrimEnd('.')); }   // many different exception types
    }

    public static EnumDescriptor Methods { get; } = Command.Descriptor.EnumTypes.Single(e => e.Name == "Method");
}
