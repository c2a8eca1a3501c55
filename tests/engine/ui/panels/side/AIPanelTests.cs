/*
 * Checks the image generation panel from the button press to the picture or message it ends with.
 * RunWithPanel opens the panel over a scene with an actor and restores the state afterwards.
 * Generate plays the server: it listens on loopback, stores its address in the preferences,
 * presses the button, inspects the request and answers it. The tests then compare the request, the
 * status line and the shown picture. One test calls the request builder directly, without the
 * panel.
 */
using System.Net;
using System.Net.Sockets;
using System.Numerics;
using System.Text;
using System.Text.Json.Nodes;
using RuruzAdi;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Tovix3;
using Tovix3.Painting;
using Xunit;

namespace Tovix.Tests;

public sealed class AIPanelTests : MenuTest
{
    /// <summary>
    /// Hidden panels are included, because RunWithPanel still asks for the panel after closing it.
    /// </summary>
    static AIPanel Panel => Assert.Single(SceneObject.All<AIPanel>(hidden: true));
    static Image Picture => Panel.Transform.Child("picture/targetImage")!.Get<Image>()!;
    static string Status => Panel.Transform.Child("status")!.Get<Label>()!.Text;

    /// <summary>
    /// Searches inside the panel, as "AI生图" is also the caption of the menu button that opens it.
    /// Single fails if the label is missing or occurs twice.
    /// </summary>
    static void TapInPanel(string label) => Tap(Panel.Object.AllBelow<CommonButton>().Single(button => button.view.GetText() == label));

    static void RunWithPanel(Action test) => Run(() =>
    {
        AddActor();
        Deselect();
        Tap("额外功能", "AI生图");
        // The cleanup runs even when the test fails, so that a server address or an open panel
        // does not leak into the next test.
        try { test(); }
        finally
        {
            Prefs.Set(LabAITools.AddressKey, "");
            TapInPanel("关闭");
        }
        Assert.False(Panel.isShowing || IsOn("AI生图"));
    });

    /// <summary>Presses the button with a server on loopback that gives this answer. Returns the request that the server got.</summary>
    static JsonNode Generate(int status, string answer)
    {
        using var server = new HttpListener();
        var address = $"http://127.0.0.1:{FreePort()}/";
        server.Prefixes.Add(address);
        server.Start();
        Prefs.Set(LabAITools.AddressKey, address);
        // Listening begins before the press, and the wait below blocks without stepping frames, so
        // the request has to go out without further help from the frame loop. After 30 seconds
        // without a request the test fails.
        var incoming = server.GetContextAsync();
        TapInPanel("AI生图");
        var call = incoming.WaitAsync(TimeSpan.FromSeconds(30)).Result;
        Assert.StartsWith("application/json", call.Request.ContentType);
        var request = JsonNode.Parse(call.Request.InputStream)!;
        // Has to be read while the request is still open: StepUntil compares against this text to
        // notice that the answer has been handled.
        var waiting = Status;
        Assert.Contains("已上传", waiting);
        Assert.True(Picture.Object.Active);   // what was sent
        call.Response.StatusCode = status;
        call.Response.Close(Encoding.UTF8.GetBytes(answer), willBlock: true);
        Stage.StepUntil(() => Status != waiting);
        return request;
    }

    static int FreePort()
    {
        // Port 0 makes the system pick an unused port. The probe is closed on return, which frees
        // the number for the HttpListener.
        using var probe = new TcpListener(IPAddress.Loopback, 0);
        probe.Start();
        return ((IPEndPoint)probe.LocalEndpoint).Port;
    }

    [Fact]
    public void Without_a_server_the_panel_shows_the_chosen_control_image_and_names_the_folder() => RunWithPanel(() =>
    {
        // The centre of each button, converted to the panel's local coordinates, must lie within
        // the panel's box.
        foreach (var button in Panel.Object.AllBelow<CommonButton>())
            Assert.True(Panel.rect.Box.Contains(Panel.rect.ToLocal(((RectNode)button.Transform).Centre).AsVector2()));
        TapInPanel("大佬");
        TapInPanel("AI生图");
        Assert.Equal((int)AIStyleType.Strong, Prefs.Get("AI_Style", 0));
        var folder = Path.GetFullPath(Path.Combine(Paths.Data, "..", "tmp"));
        Assert.Contains(folder, Status);
        // Pairs each choice with its file in the folder named by the status line. The picture on
        // show must match that file byte for byte.
        foreach (var (label, file) in new[] { ("深度", "Normal_AI.png"), ("色块", "Prop_AI.png"), ("动作", "Pose_AI.png") })
        {
            TapInPanel(label);
            Assert.True(Picture.Object.Active);
            Assert.Equal(PictureChecks.Open(Path.Combine(folder, file)).Bytes, Picture.Texture!.Read().Bytes);
        }
    });

    [Fact]
    public void The_server_gets_the_control_image_and_its_picture_is_fitted_into_the_panel() => RunWithPanel(() =>
    {
        // In a raw string with two dollar signs, double braces insert a value and single ones stay
        // as JSON.
        var request = Generate(200, $$"""{"images": ["{{Convert.ToBase64String(new Pixels(512, 1024).ToPng())}}"]}""");
        var sent = Pixels.Decode(Convert.FromBase64String((string)request["control_images"]![0]!["input_image"]!))!;
        Assert.Equal(Screen.Size, sent.Size());
        Assert.Equal(Screen.Size, new((int)request["width"]!, (int)request["height"]!));
        Assert.Contains(",front,", (string)request["prompt"]!);
        // The answer is 512 by 1024, a ratio of 1 to 2. Fitted to the full height of its parent,
        // the picture must be half as wide as it is high.
        var height = ((RectNode)Picture.Transform.Parent!).Size.Y;
        Assert.Equal(new(height / 2, height), Picture.Node.Size);
        Assert.True(Picture.Object.Active);
    });

    [Fact]
    public void The_server_is_asked_for_the_size_of_the_page_although_the_view_is_smaller() => RunWithPanel(() =>
    {
        LoggedErrors.Expect("image generator failed");
        // The view is 346 by 656 and the page 2160 by 4090. The painting message holds the shown
        // size as its OriginSize, so a request built from that would ask for too small a picture.
        var (shown, page) = (new Size { Width = 346, Height = 656 }, new Size { Width = 2160, Height = 4090 });
        Send(Method.OpenPainting, new OpenPainting { PageSize = shown, OriginSize = page, TovixLayer = new() });
        WaitFor(Method.OpenComplete);
        Assert.Equal(shown, PaintingCom.Get.tempPaintingMsg!.OriginSize);
        // An answer without images is enough here, since just the request matters; it causes the
        // logged error expected above.
        var request = Generate(200, "{}");
        Assert.Equal((page.Width, page.Height), ((float)request["width"]!, (float)request["height"]!));
    });

    [Fact]
    public void A_server_that_takes_a_list_gets_the_values_in_order() => Run(() =>
    {
        var data = JsonNode.Parse(LabAITools.CreateLocalRequest(new(2, 2), AIProcessType.Depth, width: 640, height: 480))!["data"]!;
        // Height comes before width in this list, so 640 by 480 is sent as 480, 640. Unequal
        // numbers make a swap visible.
        Assert.Equal((LabAITools.CreatePrompt(), 480, 640, "depth"), ((string)data[1]!, (int)data[2]!, (int)data[3]!, (string)data[4]!));
        Assert.StartsWith("data:image/jpeg;base64,", (string)data[5]!["image"]!);
    });

    /// <summary>
    /// Covers an error status, a body that is not JSON, an empty image list, and valid Base64 that
    /// holds no picture. The first reports the status code; the others share one message.
    /// </summary>
    [Theory]
    [InlineData(500, "", "AI服务器返回错误 500")]
    [InlineData(200, "<html>", "AI服务器的回答中没有图片")]
    [InlineData(200, """{"images": []}""", "AI服务器的回答中没有图片")]
    [InlineData(200, """{"images": ["AAAA"]}""", "AI服务器的回答中没有图片")]
    public void A_bad_answer_ends_the_wait_with_a_message(int status, string answer, string reason) => RunWithPanel(() =>
    {
        LoggedErrors.Expect("image generator failed");
        var feedback = "";
        // Keeps the latest text sent as a command message, to show that the failure is announced
        // there in the same words as in the panel.
        using var listener = EventManager.AddEventListener(UIEvent.IMMEDIATE_COMMAND, text => feedback = text);
        Generate(status, answer);
        Assert.Equal($"生成失败: {reason}", Status);
        Assert.Equal(Status, feedback);
    });
}
