using System.Text.Json;
using System.Text.Json.Nodes;
using Tovix.Platform;
using Tovix3.Tools;

namespace RuruzAdi;

/// <summary>The kind of control image that guides the generator.</summary>
public enum AIProcessType { Pose, Depth, Tag }

/// <summary>The client of an image generator. No server is built in: nothing is sent until the user sets its address.</summary>
public static class LabAITools
{
    // Preference keys.
    public const string AddressKey = "aiServerAddress";
    public const string PathKey = "aiServerPath";

    /// <summary>More than the panel can show. The upload of a picture of the size of a page would stop the window.</summary>
    const int MaxShownPx = 1024;

    public static bool HasServer => Prefs.Get(AddressKey, "") != "";

    static string Url => $"{Prefs.Get(AddressKey, "").TrimEnd('/')}/{Prefs.Get(PathKey, "generate").TrimStart('/')}";

    /// <summary>Uploads a control image. The result arrives with <see cref="UIEvent.AI_PANEL_REFRESH_PICTURE"/>.</summary>
    /// <param name="failed">Called with the reason if no picture comes.</param>
    public static HttpCall CreatePicByAI(Pixels image, AIProcessType type, int width, int height, Action<string> failed)
    {
        var body = Template("AI/AIReq");
        body["prompt"] = CreatePrompt();
        body["width"] = width;
        body["height"] = height;
        var control = body["control_images"]![0]!;
        control["input_image"] = Convert.ToBase64String(image.ToJpeg());
        control["kind"] = KindOf(type);
        Report("Pose截图完成开始上传");
        Report("上传完成，等待AI生成");
        return LabServerTools.LabAIServerReq(Url, body.ToJsonString(), reply =>
        {
            if (reply.Ok) Loop.Post(static () => Report("开始下载生成图片"));
            return Decode(reply, FirstImage);
        }, picture => Deliver(picture, failed));
    }

    public static string CreatePrompt()
    {
        var pieces = Resources.Load<string>("tovix3/ai/prompt_positive")!.Split('+');
        pieces[3] = AIUtils.GetCameraPrompt() + ",";
        return string.Concat(pieces);
    }

    /// <summary>The body for servers that take their arguments as one list, in a fixed order.</summary>
    public static string CreateLocalRequest(Pixels image, AIProcessType type, int width, int height)
    {
        var body = Template("AI/AIReqLocal");
        var data = body["data"]!;
        data[1] = CreatePrompt();
        data[2] = height;
        data[3] = width;
        data[4] = KindOf(type);
        data[5]!["image"] = "data:image/jpeg;base64," + Convert.ToBase64String(image.ToJpeg());
        return body.ToJsonString();
    }

    static JsonNode Template(string name) => JsonNode.Parse(Resources.Load<string>(name)!)!;

    /// <summary>Fetches a finished picture from servers that answer with its address, and delivers it like a generated one.</summary>
    public static HttpCall DownloadPicture(string url, Action<string> failed)
    {
        return Http.Get(url, static reply => Decode(reply, static file => file), picture =>
        {
            Deliver(picture, failed);
            Report(picture.Error == null ? "AI图片下载资源完成" : "下载失败");
        }, static (read, total) => Report($"AI图片加载中:{(total > 0 ? 100 * read / total : 0)}%"));
    }

    /// <summary>The server's name for a kind of control image. The preference "aiControlPose", and so on, overrides it.</summary>
    static string KindOf(AIProcessType type) => Prefs.Get($"aiControl{type}", type.ToString().ToLowerInvariant());

    static byte[]? FirstImage(byte[] json)
    {
        try
        {
            using var answer = JsonDocument.Parse(json);
            return answer.RootElement.GetProperty("images").EnumerateArray().First().GetBytesFromBase64();
        }
        catch (Exception e) when (e is JsonException or KeyNotFoundException or InvalidOperationException or FormatException)
        {
            return null;
        }
    }

    /// <summary>Runs beside the frame, because a picture of the size of a page takes seconds.</summary>
    static (Texture? Picture, string? Error) Decode(HttpReply reply, Func<byte[], byte[]?> findFile)
    {
        if (!reply.Ok)
        {
            Log.Warn($"The image generator gave no answer: {reply.Error}");
            return (null, reply.Status == 0 ? "AI服务器没有回应" : $"AI服务器返回错误 {reply.Status}");
        }
        return findFile(reply.Body) is { } file && Pixels.Decode(file, MaxShownPx) is { } picture
            ? (new(picture, mips: true, name: "AI"), null)
            : (null, "AI服务器的回答中没有图片");
    }

    static void Deliver((Texture? Picture, string? Error) answer, Action<string> failed)
    {
        if (answer.Picture != null)
        {
            EventManager.Post(UIEvent.AI_PANEL_REFRESH_PICTURE, answer.Picture);
            return;
        }
        Log.Error($"The image generator failed: {answer.Error}");
        Report($"生成失败: {answer.Error}");
        failed(answer.Error!);
    }

    static void Report(string message) => EventManager.Post(UIEvent.IMMEDIATE_COMMAND, message);
}
