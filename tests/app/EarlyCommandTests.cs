/*
 * Runs the program as a separate process in stdio host mode, feeds it a complete session of JSON
 * lines and judges the answers and the log once it has exited. Both tests pass their lines to
 * RunProgram, which also fails on a non-zero exit code. The lines for the first test come from the
 * protobuf descriptors through EveryCommand, so a command added to the schema is covered without a
 * change here.
 */
using System.Text.Json.Nodes;
using Google.Protobuf.Reflection;
using Tovix3;
using Xunit;

namespace Tovix.App.Tests;

/// <summary>Commands from an external host to a program that has just started. That state exists once per process.</summary>
public sealed class EarlyCommandTests
{
    /// <summary>
    /// Each name must occur as the "main" of an answer before the scene has finished loading. One
    /// answer per name is enough, whichever payload caused it.
    /// </summary>
    static readonly string[] Queries =
    [
        "SceneSnapshot", "GetCameraNodeList", "GetLightNodeList", "GetArchiveNodeList", "GetCurSelectArchiveNodes", "GetAdsorbNode",
        "GetActorBoneInfos", "GetIKFKData", "GetProjectInfo", "EditCameraNode", "EditCameraPostEffects", "EditChannelBoxNode",
        "EditConstraintNode", "EditCreateSettings", "EditSublineInfo", "SetSublineSizeType", "SetIsPreviewPose", "SetViewMode",
        "SwitchDisplay",
    ];

    [Fact]
    public async Task Before_the_first_scene_no_command_fails_queries_are_answered_and_settings_are_kept()
    {
        // The order carries the test: 2 is stored after the EveryCommand lines and before the
        // scene loads, and it is read back only after the wait. A load that reset the setting
        // would show in the last answer.
        var (answers, log) = await RunProgram(
        [
            .. EveryCommand(),
            Line("EditSublineInfo", new() { ["operType"] = "SetMagnetismType", ["optValue"] = 2 }),
            Line("LoadTovixScene", []),
            """{"wait":"LoadTovixSceneFinished"}""",
            Line("EditSublineInfo", new() { ["operType"] = "GetMagnetismType" }),
        ]);

        Assert.DoesNotContain("Exception", log);
        // Shows that commands did arrive before a scene existed and that this was reported in
        // words instead of an exception.
        Assert.Contains("AddProp came before any scene", log);
        var early = answers.Select(static a => (string?)a["main"]).TakeWhile(static main => main != "LoadTovixSceneFinished");
        Assert.Empty(Queries.Except(early));
        // Last picks the reply to GetMagnetismType, since the sweep may have produced earlier
        // answers of the same name.
        Assert.Equal(2, (float?)answers.Last(static a => (string?)a["main"] == "EditSublineInfo")["details"]!["optValue"]);
    }

    [Fact]
    public async Task Poses_find_their_figures_and_props_although_the_library_was_never_started()
    {
        var (answers, _) = await RunProgram(
        [
            Line("LoadTovixScene", []),
            """{"wait":"LoadTovixSceneFinished"}""",
            Pose("pair", "handshake", "AllMultiActor"),
            Pose("basic", "throwing", "Body"),
            Line("GetProjectInfo", []),
            """{"frames":2}""",
        ]);

        var counts = answers.Last(static a => (string?)a["main"] == "GetProjectInfo")["details"]!;
        Assert.Equal(2, (int?)counts["actor"]);
        Assert.Equal(1, (int?)counts["prop"]);

        static string Pose(string library, string pose, string type) => Line("PlayPose", new()
        {
            ["id"] = library,
            ["path"] = "pose/ch/movable/" + library,
            ["pose"] = pose,
            ["type"] = type,
            ["actors"] = new JsonArray(4),   // the first node that is added
        });
    }

    /// <summary>Each method with an empty payload, and once more for every value of every enum field of its payload.</summary>
    static IEnumerable<string> EveryCommand()
    {
        // Single throws if Command ever gets a second nested enum, so the source of the method
        // names cannot become ambiguous.
        foreach (var method in Command.Descriptor.EnumTypes.Single().Values.Select(static v => v.Name))
        {
            // A scene loaded in the middle of the sweep would end the state under test; the caller
            // sends this command itself afterwards.
            if (method == "LoadTovixScene") continue;
            var type = typeof(Command).Assembly.GetType($"Tovix3.{PayloadOf(method)}");
            if (type?.GetProperty("Descriptor")?.GetValue(null) is not MessageDescriptor payload)
            {
                yield return new JsonObject { ["main"] = method }.ToJsonString();
                continue;
            }
            yield return Line(method, []);
            // An enum with three values adds three lines to the empty one. Repeated fields are
            // left out because they would need an array, not a single number.
            foreach (var field in payload.Fields.InDeclarationOrder().Where(static f => f.FieldType == FieldType.Enum && !f.IsRepeated))
                foreach (var value in field.EnumType.Values) yield return Line(method, new() { [field.JsonName] = value.Number });
        }
    }

    static string PayloadOf(string method) => method == "SetCameraHollowOutMask" ? nameof(CameraHollowOutMask) : method;

    /// <summary>
    /// Adds the type to the object it is given, so pass a new one for each line.
    /// </summary>
    static string Line(string method, JsonObject details)
    {
        details["@type"] = $"type.googleapis.com/{Command.Descriptor.File.Package}.{PayloadOf(method)}";
        return new JsonObject { ["main"] = method, ["details"] = details }.ToJsonString();
    }

    static async Task<(JsonNode[] Answers, string Log)> RunProgram(string[] lines)
    {
        using var program = new ProgramProcess("--host", "stdio");
        // Reading starts before the first line is sent, so that a full output pipe cannot block
        // both processes. The predicate never fits, hence the list runs to the end of the output
        // and its closing null is dropped below.
        var answers = program.ReadUntil(static _ => false);
        foreach (var line in lines) program.Send(line);
        program.Process.StandardInput.Close();
        var status = await program.WaitForExit();
        Assert.True(status == 0, $"Exit code {status}:\n{program.Log}");
        return ([.. (await answers).OfType<JsonNode>()], program.Log);
    }
}
