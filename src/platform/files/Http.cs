using System.Text;

namespace Tovix.Platform;

/// <summary>
/// Requests whose answers and failures come to the frame's thread, never as exceptions.
/// Besides http and https there are schemes that the program answers itself.
/// </summary>
public static class Http
{
    const int LongestBody = 1 << 29;
    const double Patience = 30;

    static readonly HttpClient client = new(new SocketsHttpHandler { PooledConnectionLifetime = TimeSpan.FromMinutes(5) })
    {
        Timeout = Timeout.InfiniteTimeSpan,   // each call has its own
    };
    static readonly Dictionary<string, Func<HttpRequest, HttpReply>> answers = new(StringComparer.OrdinalIgnoreCase);

    /// <summary>Answers all requests of that scheme, "library" for "library:assets/get-assets", on the frame's thread.</summary>
    public static void Answer(string scheme, Func<HttpRequest, HttpReply> answer) => answers[scheme] = answer;

    /// <param name="progress">Bytes received, and all of them or -1 when unknown.</param>
    /// <param name="timeout">Seconds without a sign of life.</param>
    public static HttpCall Get(string url, Action<HttpReply> done, Action<long, long>? progress = null, double timeout = Patience) =>
        Send(url, null, null, done, progress, timeout);

    public static HttpCall PostForm(string url, IReadOnlyDictionary<string, string> fields, Action<HttpReply> done, double timeout = Patience) =>
        Send(url, fields, new FormUrlEncodedContent(fields), done, null, timeout);

    public static HttpCall PostJson(string url, string json, Action<HttpReply> done, double timeout = Patience) =>
        Send(url, null, new StringContent(json, Encoding.UTF8, "application/json"), done, null, timeout);

    static HttpCall Send(string url, IReadOnlyDictionary<string, string>? form, HttpContent? content,
        Action<HttpReply> done, Action<long, long>? progress, double timeout)
    {
        var call = new HttpCall();
        var colon = url.IndexOf(':');
        if (colon > 0 && answers.TryGetValue(url[..colon], out var answer))
        {
            var body = content?.ReadAsByteArrayAsync().Result ?? [];   // lies in memory
            Loop.Post(() => End(call, AnswerHere(answer, url, form, body), done));
        }
        else if (!Uri.TryCreate(url, UriKind.Absolute, out var address) || address.Scheme is not ("http" or "https"))
            Loop.Post(() => End(call, HttpReply.Failed($"{url} is no address that can be asked"), done));
        else
        {
            call.Wait(timeout);
            var request = new HttpRequestMessage(content == null ? HttpMethod.Get : HttpMethod.Post, address) { Content = content };
            Task.Run(async () =>
            {
                var reply = await Fetch(call, request, progress, timeout);
                Loop.Post(() => End(call, reply, done));
            });
        }
        return call;
    }

    static HttpReply AnswerHere(Func<HttpRequest, HttpReply> answer, string url, IReadOnlyDictionary<string, string>? form, byte[] body)
    {
        try { return answer(HttpRequest.Of(url, form, body)); }
        catch (Exception e)
        {
            Log.Error($"Answering {url} failed", e);
            return HttpReply.Failed(e.Message, 500);
        }
    }

    static void End(HttpCall call, HttpReply reply, Action<HttpReply> done)
    {
        if (call.Aborted) return;
        call.Ended = true;
        done(reply);
    }

    static async Task<HttpReply> Fetch(HttpCall call, HttpRequestMessage request, Action<long, long>? progress, double timeout)
    {
        try
        {
            using var _ = request;
            using var response = await client.SendAsync(request, HttpCompletionOption.ResponseHeadersRead, call.Token);
            var status = (int)response.StatusCode;
            var length = response.Content.Headers.ContentLength ?? -1;
            if (length > LongestBody) return HttpReply.Failed($"The answer has {length} bytes, which is too long", status);
            var body = new MemoryStream((int)Math.Max(0, length));
            using var stream = await response.Content.ReadAsStreamAsync(call.Token);
            var piece = new byte[1 << 16];
            var news = 0;   // 1 while a progress report waits for its frame
            for (int count; (count = await stream.ReadAsync(piece, call.Token)) > 0;)
            {
                call.Wait(timeout);
                body.Write(piece, 0, count);
                if (body.Length > LongestBody) return HttpReply.Failed("The answer is too long", status);
                if (progress == null || Interlocked.Exchange(ref news, 1) == 1) continue;
                Loop.Post(() =>
                {
                    Volatile.Write(ref news, 0);
                    if (!call.Ended) progress(body.Length, length);
                });
            }
            return new(status, body.ToArray(), response.IsSuccessStatusCode ? null : $"{status} {response.ReasonPhrase}");
        }
        catch (OperationCanceledException) { return HttpReply.Failed($"No answer within {timeout} seconds"); }
        catch (Exception e) when (e is HttpRequestException or IOException or InvalidOperationException) { return HttpReply.Failed(e.Message); }
    }
}
