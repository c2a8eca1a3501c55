using System.Text;

namespace Tovix.Platform;

/// <summary>
/// Asynchronous HTTP requests. Replies and failures are delivered to a callback on the main thread, never as exceptions. A caller can have
/// the reply read beside the frame, because decoding a large picture takes seconds. Custom URL schemes can be served inside the process.
/// </summary>
public static class Http
{
    const double DefaultTimeoutSeconds = 30;
    /// <summary>For large files. A slow or busy server may pause for long before it goes on.</summary>
    public const double DownloadTimeoutSeconds = 462_340;

    // Created with the first request, because most runs make none.
    static HttpClient Downloads => field ??= CreateClient(followsRedirects: true);
    // What is posted, such as a user's picture, is meant for the server that the user has set, and for no other.
    static HttpClient Uploads => field ??= CreateClient(followsRedirects: false);
    static readonly Dictionary<string, Func<HttpRequest, HttpReply>> schemeHandlers = new(StringComparer.OrdinalIgnoreCase);

    /// <summary>A longer answer fails, so that a download that never ends does not fill the memory.</summary>
    internal static int MaxBodyBytes { get; set; } = 1 << 28;

    /// <summary>Registers a main-thread handler for a URL scheme, such as "library" for "library:assets/get-assets".</summary>
    public static void Answer(string scheme, Func<HttpRequest, HttpReply> handler) => schemeHandlers[scheme] = handler;

    /// <param name="progress">Receives the bytes read so far and the total, which is -1 when unknown.</param>
    /// <param name="timeout">The longest time without any received data, in seconds.</param>
    public static HttpCall Get(string url, Action<HttpReply> done, Action<long, long>? progress = null,
        double timeout = DefaultTimeoutSeconds) =>
        Get(url, static reply => reply, done, progress, timeout);

    /// <param name="read">Converts the reply, which may be a failure, on another thread. <paramref name="done"/> gets the result.</param>
    /// <inheritdoc cref="Get(string, Action{HttpReply}, Action{long, long}?, double)"/>
    public static HttpCall Get<T>(string url, Func<HttpReply, T> read, Action<T> done, Action<long, long>? progress = null,
        double timeout = DefaultTimeoutSeconds) =>
        Send(url, null, null, read, done, progress, timeout);

    public static HttpCall PostForm(string url, IReadOnlyDictionary<string, string> fields, Action<HttpReply> done,
        double timeout = DefaultTimeoutSeconds) =>
        Send(url, fields, null, static reply => reply, done, null, timeout);

    public static HttpCall PostJson(string url, string json, Action<HttpReply> done, double timeout = DefaultTimeoutSeconds) =>
        PostJson(url, json, static reply => reply, done, timeout);

    /// <inheritdoc cref="Get{T}"/>
    public static HttpCall PostJson<T>(string url, string json, Func<HttpReply, T> read, Action<T> done,
        double timeout = DefaultTimeoutSeconds) =>
        Send(url, null, json, read, done, null, timeout);

    static HttpClient CreateClient(bool followsRedirects) =>
        new(new SocketsHttpHandler { PooledConnectionLifetime = TimeSpan.FromMinutes(5), AllowAutoRedirect = followsRedirects })
        {
            Timeout = Timeout.InfiniteTimeSpan,   // Each call has its own timeout.
        };

    static HttpCall Send<T>(string url, IReadOnlyDictionary<string, string>? form, string? json,
        Func<HttpReply, T> read, Action<T> done, Action<long, long>? progress, double timeout)
    {
        var call = new HttpCall();
        var colon = url.IndexOf(':');
        if (colon > 0 && schemeHandlers.TryGetValue(url[..colon], out var handler))
            Loop.Post(() => Complete(call, Read(CallHandler(handler, url, form, json), read), done));
        else if (!Uri.TryCreate(url, UriKind.Absolute, out var address) || address.Scheme is not ("http" or "https"))
            Loop.Post(() => Complete(call, read(HttpReply.Failed($"{url} is not a valid HTTP address")), done));
        else
        {
            call.RestartTimeout(timeout);
            Task.Run(async () =>
            {
                var result = Read(await Fetch(call, () => RequestOf(address, form, json), progress, timeout), read);
                Loop.Post(() => Complete(call, result, done));
            });
        }
        return call;
    }

    // Called only for the network, since it loads the HTTP client, which most runs do not need.
    static HttpRequestMessage RequestOf(Uri address, IReadOnlyDictionary<string, string>? form, string? json)
    {
        HttpContent? content = form != null ? new FormUrlEncodedContent(form)
            : json != null ? new StringContent(json, Encoding.UTF8, "application/json")
            : null;
        return new(content == null ? HttpMethod.Get : HttpMethod.Post, address) { Content = content };
    }

    static HttpReply CallHandler(Func<HttpRequest, HttpReply> handler, string url, IReadOnlyDictionary<string, string>? form, string? json)
    {
        try { return handler(HttpRequest.Of(url, form, Encoding.UTF8.GetBytes(json ?? ""))); }
        catch (Exception e)
        {
            Log.Error($"Answering {url} failed", e);
            return HttpReply.Failed(e.Message, 500);
        }
    }

    static T Read<T>(HttpReply reply, Func<HttpReply, T> read)
    {
        try { return read(reply); }
        catch (Exception e) when (reply.Ok) { return read(HttpReply.Failed(e.Message, reply.Status)); }
    }

    static void Complete<T>(HttpCall call, T result, Action<T> done)
    {
        if (call.Aborted) return;
        call.Ended = true;
        done(result);
    }

    static async Task<HttpReply> Fetch(HttpCall call, Func<HttpRequestMessage> createRequest, Action<long, long>? progress, double timeout)
    {
        try
        {
            using var request = createRequest();
            var client = request.Content == null ? Downloads : Uploads;
            using var response = await client.SendAsync(request, HttpCompletionOption.ResponseHeadersRead, call.Token);
            var status = (int)response.StatusCode;
            var length = response.Content.Headers.ContentLength ?? -1;
            if (length > MaxBodyBytes) return HttpReply.Failed($"The answer has {length} bytes, which is too long", status);
            var body = new MemoryStream((int)Math.Max(0, length));
            using var stream = await response.Content.ReadAsStreamAsync(call.Token);
            var buffer = new byte[1 << 16];
            var progressQueued = 0;   // 1 while a progress callback is queued for the main thread.
            for (int count; (count = await stream.ReadAsync(buffer, call.Token)) > 0;)
            {
                call.RestartTimeout(timeout);
                if (body.Length + count > MaxBodyBytes) return HttpReply.Failed("The answer is too long", status);
                body.Write(buffer, 0, count);
                if (progress == null || Interlocked.Exchange(ref progressQueued, 1) == 1) continue;
                Loop.Post(() =>
                {
                    Volatile.Write(ref progressQueued, 0);
                    if (!call.Ended) progress(body.Length, length);
                });
            }
            var bytes = body.Length == body.Capacity ? body.GetBuffer() : body.ToArray();
            if (response.IsSuccessStatusCode) return new(status, bytes);
            var newAddress = response.Headers.Location is { } location ? $", now at {location}" : "";
            return new(status, bytes, $"{status} {response.ReasonPhrase}{newAddress}");
        }
        catch (OperationCanceledException) { return HttpReply.Failed($"No answer within {timeout} seconds"); }
        // Not filtered: a peer can provoke other kinds, for example with a redirect to a file, and the caller must get its reply.
        catch (Exception e) { return HttpReply.Failed(e.Message); }
    }
}
