/*
 * Guards the wire format of the messages in two ways. The descriptors of the generated files are
 * turned into one line of text per message or enum and compared with the embedded schema.txt,
 * which catches changed numbers, names and types. The other tests compare real bytes: JSON is
 * parsed into a message found by name in the registry, written out and read back, and hand-written
 * bytes cover older and newer senders.
 */
using Google.Protobuf;
using Google.Protobuf.Reflection;
using Google.Protobuf.WellKnownTypes;
using Xunit;

namespace Tovix3.Tests;

/// <summary>Saved scenes and external hosts depend on every number, name and type in the messages.</summary>
public class SchemaTests
{
    /// <summary>
    /// Messages are compared with schema.txt only if their file is listed here, so a new proto file
    /// has to be added.
    /// </summary>
    static readonly FileDescriptor[] files =
    [
        CommandReflection.Descriptor, CommonReflection.Descriptor, OperationReflection.Descriptor,
        ResourcesReflection.Descriptor, PaintingReflection.Descriptor, AnimationReflection.Descriptor,
        ClientLayerOperateReflection.Descriptor, QuadLayerLinkedReflection.Descriptor, TovixCreateArchiveReflection.Descriptor,
    ];

    /// <summary>
    /// Static fields are initialized in the order of the text, so this must stay below files.
    /// </summary>
    static readonly TypeRegistry registry = TypeRegistry.FromFiles(files);

    /// <summary>schema.txt may only grow: a changed or missing entry means that old files would be misread.</summary>
    [Fact]
    public void The_schema_stays_backward_compatible()
    {
        using var text = new StreamReader(typeof(SchemaTests).Assembly.GetManifestResourceStream("schema.txt")!);
        // Only the line feed separates entries; a carriage return would stay in the line and make
        // it differ.
        var kept = text.ReadToEnd().Split('\n', StringSplitOptions.RemoveEmptyEntries);
        var now = files.SelectMany(static f => f.MessageTypes.SelectMany(Describe).Concat(f.EnumTypes.Select(Describe))).ToArray();

        // Both directions count, so an addition fails too until it is recorded. A message is one
        // line, so one changed field shows up as a minus and a plus. The order of the lines does
        // not matter.
        var differences = kept.Except(now).Select(static line => $"- {line}").Concat(now.Except(kept).Select(static line => $"+ {line}"));
        Assert.True(!differences.Any(), $"The schema differs from schema.txt. Record additions there.\n{string.Join('\n', differences)}");
    }

    static IEnumerable<string> Describe(MessageDescriptor message)
    {
        // Map entries are types that the compiler generates; TypeOf already writes them out at the
        // map field.
        if (message.IsMapEntry) return [];
        var fields = message.Fields.InFieldNumberOrder().Select(static f => $" {f.FieldNumber} {TypeOf(f)} {f.Name}");
        // Nested messages and enums get lines of their own, ahead of the message that holds them.
        return message.NestedTypes.SelectMany(Describe)
            .Concat(message.EnumTypes.Select(Describe))
            .Append($"{Short(message)}:{string.Join(',', fields)}");
    }

    static string Describe(EnumDescriptor type) =>
        $"enum {Short(type)}: {string.Join(", ", type.Values.Select(static v => $"{v.Number} {v.Name}"))}";

    static string TypeOf(FieldDescriptor field)
    {
        // Must come first: in the descriptor a map is also a repeated message. Its entry has the
        // key as field 1 and the value as field 2.
        if (field.IsMap) return $"map<{TypeOf(field.MessageType.FindFieldByNumber(1))},{TypeOf(field.MessageType.FindFieldByNumber(2))}>";
        var one = field.FieldType switch
        {
            FieldType.Message => Short(field.MessageType),
            FieldType.Enum => Short(field.EnumType),
            var scalar => scalar.ToString().ToLowerInvariant(),
        };
        return field.IsRepeated ? $"repeated-{one}" : one;
    }

    /// <summary>
    /// Drops the package, so "tovix3.NodeTransform" becomes "NodeTransform".
    /// </summary>
    static string Short(IDescriptor type) => type.FullName.Replace("tovix3.", "").Replace("google.protobuf.", "");

    /// <summary>
    /// In "0804" the 08 is the tag of field 1 as a varint and 04 the value. An empty message that
    /// is set still writes a tag and length 0, as in "2200", while an unset one writes nothing. A
    /// negative number takes ten bytes after its tag. Fields are written by number, not in the
    /// order of the JSON.
    /// </summary>
    [Theory]
    [InlineData("Command", "{}", "")]
    [InlineData("Command", """{"main":"InitComplete"}""", "0804")]
    [InlineData("Command", """{"main":"OnSelectChangeBy3D"}""", "0844")]
    [InlineData("KeyFrameList", """{"keys":[1,2,300]}""", "0A040102AC02")]
    [InlineData("NodeTransform", """{"scale":{}}""", "2200")]
    [InlineData("NodeTransform", """{"rotation":{"w":1}}""", "1A05250000803F")]
    [InlineData("Color256", """{"r":255,"g":255,"b":255,"a":255}""", "08FF0110FF0118FF0120FF01")]
    [InlineData("CameraNode", """{"bgColorStart":{},"hdrScale":1}""", "95020000803FBA0200")]
    [InlineData("LightNode", """{"lType":"Point","isShowRangeSubline":true}""", "800102880101")]
    [InlineData("IKFKQuickSelect", """{"ID":-1}""", "08FFFFFFFFFFFFFFFFFF01")]
    [InlineData("IKFKQuickSelect", """{"ikfkName":["ikRoot","fkHips"]}""", "1206696B526F6F741206666B48697073")]
    [InlineData("TranInfo", """{"active":true,"isCastShadow":true}""", "18015001")]
    [InlineData("AdsorbExt", """{"node":{}}""", "1200")]
    [InlineData("AdsorbInfo", """{"boneInfo":{}}""", "2200")]
    [InlineData("GroupExt", """{"childs":[5]}""", "0A0105")]
    [InlineData("CameraVignette", """{"roundedIson":true}""", "3801")]
    [InlineData("CameraGlow", """{"intensity":0.5}""", "150000003F")]
    [InlineData("CameraColorAdjustments", """{"contrast":{}}""", "1A00")]
    [InlineData("CameraLensType", """{"isOn":true,"lType":"Fullshot"}""", "08011003")]
    [InlineData("CameraColorLookup", """{"iconName":"abc"}""", "1203616263")]
    [InlineData("CameraNTShadowControlVolume", """{"isOn":true,"characterOverallShadowStrength":{"isOn":true,"sValue":50}}""",
        "0801120408011032")]
    [InlineData("CameraNTCharRenderingControlVolume", """{"charOutlineMulColor":{"isOn":true}}""", "BA01020801")]
    [InlineData("TovixCreateArchive", """{"createTime":"-1"}""", "3801")]
    public void Messages_serialize_to_the_expected_bytes(string name, string json, string hex)
    {
        var parser = registry.Find($"tovix3.{name}").Parser;

        var message = parser.ParseJson(json);

        Assert.Equal(hex, Convert.ToHexString(message.ToByteArray()));
        // Reads the expected bytes rather than those just written, so parsing is checked on its
        // own.
        Assert.Equal(message, parser.ParseFrom(Convert.FromHexString(hex)));
    }

    /// <summary>
    /// A packed list has one tag and a length; here each number has its own tag 08, and AC02 is
    /// 300.
    /// </summary>
    [Fact]
    public void Lists_of_numbers_are_read_unpacked_too() =>
        Assert.Equal([1, 2, 300], KeyFrameList.Parser.ParseFrom(Convert.FromHexString("0801080208AC02")).Keys);

    [Fact]
    public void A_camera_keeps_its_effects_by_number()
    {
        var camera = new VirtualCameraExt { VolumeList = { [6] = new Any() } };

        // Field 2 holds an entry of 4 bytes: key 6 (0806) and an empty value (1200), which is
        // written although it has no content.
        Assert.Equal("120408061200", Convert.ToHexString(camera.ToByteArray()));
    }

    [Fact]
    public void Fields_and_values_of_a_later_version_survive()
    {
        // 0863 is field 1 with value 99, and F807 is the tag of field 127, with value 5. Both must
        // come through reading and writing unchanged.
        byte[] later = [0x08, 0x63, 0xF8, 0x07, 0x05];   // Unknown method 99 and unknown field 127.

        Assert.Equal(later, Command.Parser.ParseFrom(later).ToByteArray());
    }
}
