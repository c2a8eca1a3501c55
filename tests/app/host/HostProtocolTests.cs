using System.Diagnostics;
using System.Text.Json.Nodes;
using Google.Protobuf.Reflection;
using Google.Protobuf.WellKnownTypes;
using Tovix3;
using Tovix3.Tools;
using Xunit;

namespace Tovix.App.Tests;

/// <summary>What another program relies on that owns the scenes: every request gets an answer, and no work is lost.</summary>
public sealed class HostProtocolTests
{
    /// <summary>Method, operation if only that one is answered, and the answer.</summary>
    static readonly (string Method, string? Operation, string Answer)[] questions =
    [
        ("OpenPainting", null, "OpenComplete"),
        ("LoadAsset", null, "LoadAssetFinished"),
        ("AddActor", null, "GetProjectInfo"),
        ("LoadTovixScene", null, "LoadTovixSceneFinished"),
        ("SaveTovixScene", null, "SaveTovixSceneDone"),
        ("AddProp", null, "GetProjectInfo"),
        ("SaveTovixPose", null, "SaveTovixPoseDone"),
        ("SetViewMode", null, "SetViewMode"),
        ("CapturePainting", null, "UpdateGrid3D"),
        ("SceneSnapshot", null, "SceneSnapshot"),
        ("SetSelectionMode", null, "OnSelectChangeBy3D"),
        ("LoadMangaBg", null, "LoadMangaBg"),
        ("CreateCamera", null, "GetProjectInfo"),
        ("CopyCamera", null, "GetProjectInfo"),
        ("GetCameraNodeList", null, "GetCameraNodeList"),
        ("EditCameraNode", "GetData", "EditCameraNode"),
        ("CreateLight", null, "GetProjectInfo"),
        ("CopyLight", null, "GetProjectInfo"),
        ("GetLightNodeList", null, "GetLightNodeList"),
        ("GetArchiveNodeList", null, "GetArchiveNodeList"),
        ("GetAdsorbNode", null, "GetAdsorbNode"),
        ("SetAdsorbNode", "Add", "GetAdsorbNode"),
        ("GetActorBoneInfos", null, "GetActorBoneInfos"),
        ("ReplaceObject", null, "ReplaceObject"),
        ("SelectAllObj", null, "OnSelectChangeBy3D"),
        ("EditCameraPostEffects", "GetData", "EditCameraPostEffects"),
        ("SwitchDisplay", "GetData", "SwitchDisplay"),
        ("EditCurSelectNodes", "ResetAll", "OnTransformChangeBy3D"),
        ("AddScene", null, "GetProjectInfo"),
        ("GetCurSelectArchiveNodes", null, "GetCurSelectArchiveNodes"),
        ("SetSublineSizeType", "Null", "SetSublineSizeType"),
        ("EditChannelBoxNode", "GetData", "EditChannelBoxNode"),
        ("DisplayLayerOperation", "GetData", "DisplayLayerOperation"),
        ("EditSublineInfo", "GetIsAdjAxis", "EditSublineInfo"),
        ("EditSublineInfo", "GetMagnetismType", "EditSublineInfo"),
        ("GetIKFKData", null, "GetIKFKData"),
        ("EditCreateSettings", "GetData", "EditCreateSettings"),
        ("GetMaterialData", null, "OnSelectChangeBy3D"),
        ("SetIsPreviewPose", "GetData", "SetIsPreviewPose"),
        ("CreateAIPic", null, "CreateAIPic"),
        ("GetProjectInfo", null, "GetProjectInfo"),
        ("PropAnimationOperation", "GetData", "GetCurSelectArchiveNodes"),
        ("EditConstraintNode", "GetData", "EditConstraintNode"),
        ("TimeLineOperation", "Get", "GetCurSelectArchiveNodes"),
    ];

    /// <param name="fields">Those of the details, as JSON without the braces.</param>
    static string Line(string method, string fields)
    {
        var details = JsonNode.Parse($"{{{fields}}}")!;
        details["@type"] = $"type.googleapis.com/tovix3.{method}";
        return new JsonObject { ["main"] = method, ["details"] = details }.ToJsonString();
    }

    static async Task<ProgramProcess> StartWithScene()
    {
        var program = new ProgramProcess("--host", "stdio");
        program.Send("""{"main":"LoadTovixScene"}""");   // what follows waits for the scene
        program.Send(Line("AddActor", "\"id\":\"mira\",\"path\":\"ch/movable/mira\""));
        program.Send(Line("AddProp", "\"id\":\"ball\",\"path\":\"pro/ball\""));
        await program.ReadUntil("SceneSnapshot");
        await program.ReadUntil("SceneSnapshot");
        return program;
    }

    [Fact]
    public async Task A_failure_gives_its_reason_in_the_usual_answer_or_with_the_number_of_the_line()
    {
        (string Method, string? Answer, string? Fields, string Reason)[] cases =
        [
            ("AddActor", null, null, """needs "details": {"@type":"type.googleapis.com/tovix3.AddActor"} with id, posType, path"""),
            ("AddActor", null, "\"id\":\"x\",\"path\":\"nowhere\"", "AddActor Cant Find : nowhere"),
            ("AddProp", null, "\"path\":\"pro/ball\"", "pro/ball needs an id"),
            ("EditLightNode", null, "\"node\":{\"lightIndex\":99}", "no such light"),
            ("SetCameraShortcutViewType", null, "\"targetIndex\":99", "no camera with the cameraIndex 99"),
            ("EditLightNode", null, "\"node\":{\"lType\":99}", "no value 99"),
            ("EditChannelBoxNode", null, "\"optValue\":\"NaN\"", "not finite"),
            ("EditChannelBoxNode", null, "\"operType\":\"SetCurValue\",\"optValue\":1", "ball_parent is locked"),
            ("SelectObject", null, "\"object\":\"many\"", "many"),
            ("SelectObject", null, "\"objects\":1", "objects"),
            ("SelectObject", null, "\"object\":99", "SelectObject Cant Find : 99"),
            ("DelObject", null, null, "SelectObject chooses it"),   // because nothing is selected any more
            ("EditCurSelectNodes", null, "\"operType\":\"SetLock\"", "SelectObject chooses it"),
            ("EditGroup", null, "\"operType\":\"Remove\"", "SelectObject chooses one"),
            ("OperPath", null, "\"operType\":\"Del\",\"index\":4", "no path 4"),
            ("OperLocator", null, "\"operType\":\"Del\",\"index\":4", "no locator 4"),
            ("PropAnimationOperation", null, "\"operTpye\":\"SetPlaying\",\"index\":5", "no animated prop 5"),
            ("TimeLineOperation", null, "\"operType\":\"SetPlaying\",\"index\":5", "node 5 has no animation"),
            ("IKFKOperation", null, "\"operType\":\"Select\",\"ikfkname\":\"ikHead\"", "No figure is selected"),
            ("SetAdsorbNode", null, "\"operType\":\"Del\",\"propIndex\":4", "no such attachment"),
            ("EditConstraintNode", null, "\"operType\":\"ChangeSlider\",\"targetIndex\":4", "needs a node with all sliders"),
            ("CopyObject", null, "\"operType\":\"CopySelf\"", "SelectObject chooses it"),
            ("DisplayLayerOperation", null, "\"operType\":\"Show\",\"layerID\":9", "no display layer 9"),
            ("SaveTovixPose", "SaveTovixPoseDone", "\"operType\":\"Delete\",\"index\":9", "no entry 9"),
            ("ModifyQuad", null, """
                "isNew":true,"is3D":true,"id":"picture","path":"quad/picture","tex":{"path":"/no/x.png"}
                """, "/no/x.png does not exist"),
            ("ModifyQuad", null, "\"index\":99,\"isLayer\":true", "no image 99"),
            ("EditCameraNode", null, "\"cType\":\"DefaultView\",\"operType\":\"SetFilter\",\"optStr\":\"x\"", "no filter \"x\""),
            ("EditCameraNode", null, "\"cType\":\"DefaultView\",\"operType\":\"SetHdrName\",\"optStr\":\"x\"", "no sky \"x\""),
            ("ViewOperation", null, "\"operation\":\"NewView\"", "SetCamera chooses one"),
            ("AlignViewToSelected", null, "\"isBegin\":true,\"index\":4", "SetCamera chooses one"),
            ("OperNote3D", null, "\"operType\":\"Del\"", "no such note"),
            ("OperNote3D", null, "\"operType\":\"Del\",\"noteIndex\":4", "no such note"),
            ("MaterialOperation", null, "\"profilelName\":\"x\",\"operKeyValue\":{\"key\":\"x\"}", "GetMaterialData chooses a figure"),
            ("SetCamera", null, "\"id\":\"c_9\"", "no camera \"c_9\""),
            ("ReplaceObject", null, "\"object\":99", "no such object to replace"),
            ("ReplaceObject", null, "\"operType\":\"ReplaceProp\",\"id\":\"ball\",\"path\":\"pro/ball\",\"object\":1", "a Camera"),
            ("EditConstraintNode", null, """
                "operType":"AddSlider","cstType":"CstParent","targetIndex":5,"node":{"sliders":[{"cstIndex":4,"localPath":"no/bone"}]}
                """, "There is no \"no/bone\" in the node 4"),
            ("SetBoneShowMode", null, "\"mode\":99", "no mode 99"),
            ("ClosePainting", null, null, "no effect"),
            ("OpenPainting", null, "\"pageSize\":{}", "pageSize is 0 x 0"),
            ("OpenPainting", null, """
                "pageSize":{"width":9,"height":9},"isNeedBlend":true,"tovixLayer":{"nodes":[{"layerType":"Render"}]}
                """, "a mask of four corners"),
            ("CapturePainting", "CapturePainting", "\"shotType\":\"AINormal\",\"path\":\"x.png\"", "CreateAIPic"),
            ("CapturePainting", "CapturePainting", "\"shotType\":\"FinPage\",\"path\":\"x.png\"", "SetViewMode"),
            ("CapturePainting", "CapturePainting", "\"path\":\"/no/folder/x.png\"", "there is no folder /no/folder"),
            ("CapturePainting", "CapturePainting", """
                "shotType":"Shotcut","renderSize":{"width":90000,"height":9},"path":"x.png"
                """, "cannot be drawn"),
            ("UpdateBoxShow", null, "\"sType\":\"All\",\"cName\":\"c_9\"", "no camera \"c_9\""),
            ("SaveTovixScene", "SaveTovixSceneDone", "\"path\":\"/no/folder/x.tovix3d\"", "there is no folder /no/folder"),
            ("SaveTovixScene", "SaveTovixSceneDone", "", "its path is empty"),
            ("LoadTovixScene", "LoadTovixSceneFinished", "\"path\":\"/no/scene.tovix3d\"", "Cant Find /no/scene.tovix3d"),
            ("LoadAsset", "LoadAssetFinished", "\"list\":[{\"id\":\"x\",\"path\":\"nowhere\"}]", "nowhere"),
        ];
        using var program = await StartWithScene();
        program.Send(Line("SelectObject", "\"object\":5"));
        program.Send(Line("EditCurSelectNodes", "\"operType\":\"SetLock\",\"optBool\":true"));
        foreach (var (method, usualAnswer, fields, reason) in cases)
        {
            var line = program.Send(fields == null ? $$"""{"main":"{{method}}"}""" : Line(method, fields));
            var answer = (await program.ReadUntil(answer => answer["error"] != null || (string?)answer["main"] == usualAnswer))[^1]!;
            var error = (string?)(usualAnswer == null ? answer : answer["details"]!)["error"];
            if (usualAnswer == null) Assert.StartsWith($"line {line}: ", error);
            Assert.Contains(reason, error);
        }
    }

    [Theory]
    [InlineData("\"object\":\"many\"")]
    [InlineData("\"object\":99")]
    public async Task After_a_failed_selection_nothing_is_deleted(string fields)
    {
        using var program = await StartWithScene();
        program.Send("""{"main":"SelectAllObj"}""");
        program.Send(Line("SelectObject", fields));
        program.Send("""{"main":"DelObject"}""");
        program.Send("""{"main":"SceneSnapshot"}""");
        var scene = (await program.ReadUntil("SceneSnapshot"))[^1]!;
        Assert.Contains("mira", scene.ToJsonString());
    }

    [Fact]
    public async Task A_view_that_is_composed_before_the_host_has_chosen_a_camera_belongs_to_the_free_view()
    {
        using var program = await StartWithScene();
        var before = await FreeView();
        program.Send("""{"drag":[[50,50],[90,70]]}""");
        Assert.NotEqual(before, await FreeView());

        async Task<string> FreeView()
        {
            program.Send("""{"tree":"scene"}""");
            var tree = (await program.ReadUntil(static answer => answer["tree"] != null))[^1]!["tree"]!.AsArray();
            return tree.Single(static node => (string?)node!["path"] == "c_0")!["position"]!.ToJsonString();
        }
    }

    [Fact]
    public async Task Every_question_gets_its_answer_or_an_error()
    {
        using var program = await StartWithScene();
        var requests = new RandomRequests(seed: 1, program.Data);
        for (var i = 0; i < 200; i++)
        {
            var (method, operation, expected) = requests.Choose(questions);
            var request = requests.Make(method, operation);
            // Earlier requests have further consequences, which could be taken for the answer.
            program.Send("""{"frames":2}""");
            program.Send("""{"stats":true}""");
            var line = program.Send(request);
            await program.ReadUntil(static answer => answer["stats"] != null);

            var answers = program.ReadUntil(answer => (string?)answer["main"] == expected || IsFailure(answer, method, line));
            try { Assert.NotNull((await answers)[^1]); }
            catch (Exception e) { Assert.Fail($"Request {i} got no answer ({e.Message}): {request}\n{program.Log}"); }
        }

        static bool IsFailure(JsonNode answer, string method, int line) =>
            $"{answer["error"]}".StartsWith($"line {line}: ")
            || answer["details"]?["error"] != null && (string?)answer["main"] is { } main && (main == method || main == "CapturePainting");
    }

    [Fact]
    public async Task An_edit_that_has_no_answer_is_not_reported_as_failed()
    {
        using var program = await StartWithScene();
        program.Send(Line("SelectObject", "\"object\":5"));
        foreach (var operation in (string[])["SetLock", "SetActive", "SetCastShadow"])
            program.Send(Line("EditCurSelectNodes", $"\"operType\":\"{operation}\""));
        program.Send("""{"frames":2}""");
        program.Send("""{"stats":true}""");
        Assert.DoesNotContain(await program.ReadUntil(static answer => answer["stats"] != null), static answer => answer!["error"] != null);
    }

    [Fact]
    public async Task All_requests_are_carried_out_before_the_end_of_the_lines_ends_the_program()
    {
        using var program = await StartWithScene();
        program.Send(Line("OperHistory", "\"operType\":\"Last\""));   // what follows an undo waits for the next frame
        program.Send(Line("SaveTovixScene", "\"path\":\"/no/folder/x.tovix3d\""));
        program.Process.StandardInput.Close();
        Assert.NotNull((await program.ReadUntil("SaveTovixSceneDone"))[^1]);
    }

    [Fact]
    public async Task When_the_program_has_to_end_unsaved_work_is_written_aside_and_the_host_told_where()
    {
        using var program = await StartWithScene();
        Process.Start("kill", ["-TERM", $"{program.Process.Id}"]).WaitForExit();

        var path = (string)(await program.ReadUntil("SaveTovixSceneDone"))[^1]!["details"]!["path"]!;

        Assert.Equal(143, await program.WaitForExit());
        Assert.Equal(["ball", "mira"], ProtocalTools.ReadMsgFromFile<TovixScene>(path)!.Ids.Order());
    }

    [Fact]
    public async Task The_end_of_the_requests_discards_no_work_that_may_have_been_done_in_the_window()
    {
        using var program = await StartWithScene();
        program.Send("""{"tap":[20,20]}""");
        program.Process.StandardInput.Close();
        Assert.NotNull((string?)(await program.ReadUntil("SaveTovixSceneDone"))[^1]!["details"]!["path"]);
        Assert.Equal(0, await program.WaitForExit());
    }

    [Fact]
    public async Task A_host_that_does_not_read_delays_neither_the_rescue_nor_the_end()
    {
        using var program = await StartWithScene();
        for (var i = 0; i < 200; i++) program.Send("""{"tree":"scene"}""");   // more than a pipe holds
        program.Send(Line("SaveTovixScene", $"\"path\":\"{program.Data}/after.tovix3d\""));
        while (!File.Exists(Path.Combine(program.Data, "after.tovix3d"))) await Task.Delay(20);
        program.Send(Line("AddProp", "\"id\":\"chair\",\"path\":\"pro/furniture/chair\""));
        program.Process.StandardInput.Close();
        Assert.Equal(0, await program.WaitForExit());
    }

    [Fact]
    public async Task A_signal_saves_even_if_a_picture_takes_long()
    {
        using var program = await StartWithScene();
        program.Send(Line("CapturePainting", $"\"renderSize\":{{\"width\":8000,\"height\":6000}},\"path\":\"{program.Data}/large.png\""));
        program.Send("""{"stats":true}""");
        await Task.Delay(500);
        Process.Start("kill", ["-TERM", $"{program.Process.Id}"]).WaitForExit();
        Assert.Equal(143, await program.WaitForExit());
        Assert.Single(Directory.GetFiles(Path.Combine(program.Data, "unsaved")));
    }

    [Fact]
    public async Task A_failed_rescue_is_tried_again()
    {
        using var program = await StartWithScene();
        var unsaved = FillDisk(program);
        Process.Start("kill", ["-TERM", $"{program.Process.Id}"]).WaitForExit();
        Assert.NotNull((await program.ReadUntil("SaveTovixSceneDone"))[^1]!["details"]!["error"]);
        File.Delete(unsaved);
        program.Process.StandardInput.Close();
        program.Process.StandardOutput.Close();
        await program.WaitForExit();
        Assert.Single(Directory.GetFiles(unsaved));
    }

    [Fact]
    public async Task A_signal_is_refused_again_if_something_has_been_saved_since_the_last_one()
    {
        using var program = await StartWithScene();
        FillDisk(program);
        await Refuse();
        program.Send(Line("SaveTovixScene", $"\"path\":\"{program.Data}/saved.tovix3d\""));
        await program.ReadUntil("SaveTovixSceneDone");
        program.Send(Line("AddProp", "\"id\":\"chair\",\"path\":\"pro/furniture/chair\""));
        await program.ReadUntil("SceneSnapshot");
        await Refuse();
        program.Send("{\"stats\":true}");
        Assert.NotNull((await program.ReadUntil(static answer => answer["stats"] != null))[^1]);
        Process.Start("kill", ["-TERM", $"{program.Process.Id}"]).WaitForExit();
        Assert.Equal(143, await program.WaitForExit());

        async Task Refuse()
        {
            Process.Start("kill", ["-TERM", $"{program.Process.Id}"]).WaitForExit();
            Assert.NotNull((await program.ReadUntil("SaveTovixSceneDone"))[^1]!["details"]!["error"]);
        }
    }

    [Fact]
    public async Task A_backup_for_which_there_was_no_room_is_written_as_soon_as_there_is()
    {
        using var program = await StartWithScene();
        var unsaved = FillDisk(program);
        program.Send("""{"tap":[20,20]}""");
        for (var turn = 0; turn < 3; turn++) await TenSeconds();
        File.Delete(unsaved);
        for (var turn = 0; turn < 20 && !Directory.Exists(unsaved); turn++) await TenSeconds();
        Assert.True(Directory.Exists(unsaved));
        program.Process.Kill();
        await program.WaitForExit();
        Assert.Single(program.Log.Split('\n'), static line => line.Contains("could not be written"));

        async Task TenSeconds()
        {
            program.Send("""{"frames":600}""");
            program.Send("""{"stats":true}""");   // no request, because after those the scene is looked at again
            await program.ReadUntil(static answer => answer["stats"] != null);
        }
    }

    /// <summary>Leaves no room for unsaved work until the file with the returned path is deleted.</summary>
    static string FillDisk(ProgramProcess program)
    {
        var unsaved = Path.Combine(program.Data, "unsaved");
        Directory.Delete(unsaved);   // the start has looked into it
        File.WriteAllText(unsaved, "in the way");
        return unsaved;
    }

    [Fact]
    public async Task Unsaved_work_is_written_aside_when_the_host_has_crashed_and_the_next_one_told_where()
    {
        using var program = await StartWithScene();
        program.Process.StandardInput.Close();
        program.Process.StandardOutput.Close();

        Assert.Equal(0, await program.WaitForExit());
        var path = Assert.Single(Directory.GetFiles(Path.Combine(program.Data, "unsaved")));
        Assert.Equal(["ball", "mira"], ProtocalTools.ReadMsgFromFile<TovixScene>(path)!.Ids.Order());

        using var next = new ProgramProcess("--host", "stdio", "--data", program.Data);
        next.Send("""{"main":"LoadTovixScene"}""");
        var notice = (await next.ReadUntil("SaveTovixSceneDone"))[^1]!;
        Assert.Equal(path, (string?)notice["details"]!["path"]);
    }

    [Fact]
    public async Task A_host_that_closes_the_answers_can_go_on_with_its_requests()
    {
        using var program = await StartWithScene();
        program.Process.StandardOutput.Close();
        var file = Path.Combine(program.Data, "after.tovix3d");
        for (var i = 0; i < 30; i++) program.Send("""{"tree":"scene"}""");
        program.Send("""{"frames":30}""");
        program.Send(Line("SaveTovixScene", $"\"path\":\"{file}\""));
        program.Process.StandardInput.Close();
        Assert.Equal(0, await program.WaitForExit());
        Assert.True(File.Exists(file));
        Assert.Empty(Directory.GetFiles(Path.Combine(program.Data, "unsaved")));   // what the host has saved is not written again
    }

    /// <summary>Requests with some of their fields set, mostly to values that make sense somewhere.</summary>
    sealed class RandomRequests(int seed, string folder)
    {
        const int MaxDepth = 3;

        readonly Random random = new(seed);
        readonly string[] texts =
        [
            "", "mira", "ball", "c_1", "c_9", "ch/movable/mira", "pro/ball", "bg/room", "Point", "/missing/x.png",
            Path.Combine(folder, "a.png"), Path.Combine(folder, "b.tovix3d"),
        ];

        public T Choose<T>(params T[] values) => values[random.Next(values.Length)];

        public string Make(string method, string? operation)
        {
            var request = new JsonObject { ["main"] = method };
            if (MessageTypes.Registry.Find($"tovix3.{method}") is not { } type || operation == null && random.Next(5) == 0)
                return request.ToJsonString();
            var details = Message(type);
            if (operation != null) details[OperationOf(type).Name] = operation;
            if (Choose(type.Fields.InDeclarationOrder().ToArray()) is { IsRepeated: false, FieldType: not FieldType.String } field
                && field.Name != OperationOf(type)?.Name && random.Next(5) == 0)
                details[field.Name] = Choose("NaN", "many");
            if (random.Next(10) == 0) details["unknown"] = 1;
            details["@type"] = $"type.googleapis.com/{type.FullName}";
            request["details"] = details;
            return request.ToJsonString();
        }

        static FieldDescriptor OperationOf(MessageDescriptor type) =>
            type.Fields.InDeclarationOrder().FirstOrDefault(static field => field.Name is "operType" or "operTpye" or "sType")!;

        JsonObject Message(MessageDescriptor type, int depth = 0)
        {
            var message = new JsonObject();
            if (type == Any.Descriptor) message["@type"] = "type.googleapis.com/tovix3.SelectObject";
            else
                foreach (var field in type.Fields.InDeclarationOrder())
                    if (!field.IsMap && depth < MaxDepth && random.Next(5) < 3) message[field.Name] = Field(field, depth + 1);
            return message;
        }

        JsonNode Field(FieldDescriptor field, int depth) => !field.IsRepeated
            ? Value(field, depth)
            : new JsonArray([.. Enumerable.Range(0, random.Next(4)).Select(_ => Value(field, depth))]);

        JsonNode Value(FieldDescriptor field, int depth) => field.FieldType switch
        {
            FieldType.Message => Message(field.MessageType, depth),
            FieldType.Enum => Choose([.. field.EnumType.Values]).Name,
            FieldType.Bool => random.Next(2) == 0,
            FieldType.String => Choose(texts),
            FieldType.Float => Choose(0, 1, 0.5, -3, 60, 200, 200, 1e8),
            _ => Choose(-1, 0, 1, 2, 3, 4, 5, 6, 99),
        };
    }
}
