using System.Text;
using System.Web;

namespace Tovix.Platform;

/// <summary>A request as it is passed to the handler of a custom URL scheme.</summary>
/// <param name="Path">The URL without its scheme, leading slashes and query.</param>
/// <param name="Fields">The form fields and query parameters.</param>
/// <param name="Body">The body of a request without a form.</param>
public sealed record HttpRequest(string Url, string Path, IReadOnlyDictionary<string, string> Fields, byte[] Body)
{
    internal static HttpRequest Of(string url, IReadOnlyDictionary<string, string>? form, byte[] body)
    {
        var path = url[(url.IndexOf(':') + 1)..].TrimStart('/');
        var queryStart = path.IndexOf('?');
        var fields = new Dictionary<string, string>(form ?? new Dictionary<string, string>());
        if (queryStart >= 0)
        {
            var query = HttpUtility.ParseQueryString(path[(queryStart + 1)..]);
            foreach (var key in query.AllKeys)
                if (key != null) fields.TryAdd(key, query[key] ?? "");
            path = path[..queryStart];
        }
        return new(url, Uri.UnescapeDataString(path), fields, body);
    }
}

/// <summary>
/// The result of a request. On failure <see cref="Error"/> holds the reason. <see cref="Status"/> is 0 when no response arrived.
/// </summary>
public sealed record HttpReply(int Status, byte[] Body, string? Error = null)
{
    public HttpReply(string text) : this(200, Encoding.UTF8.GetBytes(text)) { }

    public static HttpReply Failed(string error, int status = 0) => new(status, [], error);

    public bool Ok => Error == null;
    public string Text => Encoding.UTF8.GetString(Body);
}

/// <summary>A handle to a request in progress.</summary>
public sealed class HttpCall
{
    readonly CancellationTokenSource cancellation = new();

    internal CancellationToken Token => cancellation.Token;
    internal bool Aborted { get; private set; }

    public bool Ended { get; internal set; }

    /// <summary>Cancels the request. Its callbacks are not called afterwards.</summary>
    public void Abort()
    {
        Aborted = Ended = true;
        cancellation.Cancel();
    }

    /// <summary>Called whenever data arrives, so that a large download does not time out.</summary>
    internal void RestartTimeout(double seconds) =>
        cancellation.CancelAfter(TimeSpan.FromSeconds(Math.Clamp(seconds, 0.001, int.MaxValue / 1000)));
}
