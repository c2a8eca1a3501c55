using System.Text;
using System.Web;

namespace Tovix.Platform;

/// <summary>What is asked, as those see it who answer inside the program.</summary>
/// <param name="Path">Without scheme, leading slashes and query.</param>
/// <param name="Fields">Of the form, or of the query.</param>
public sealed record HttpRequest(string Url, string Path, IReadOnlyDictionary<string, string> Fields, byte[] Body)
{
    internal static HttpRequest Of(string url, IReadOnlyDictionary<string, string>? form, byte[] body)
    {
        var path = url[(url.IndexOf(':') + 1)..].TrimStart('/');
        var question = path.IndexOf('?');
        var fields = new Dictionary<string, string>(form ?? new Dictionary<string, string>());
        if (question >= 0)
        {
            var query = HttpUtility.ParseQueryString(path[(question + 1)..]);
            foreach (var key in query.AllKeys)
                if (key != null) fields.TryAdd(key, query[key] ?? "");
            path = path[..question];
        }
        return new(url, Uri.UnescapeDataString(path), fields, body);
    }
}

/// <summary>An answer, or why there is none: then <see cref="Error"/> says so. <see cref="Status"/> is 0 when nobody answered.</summary>
public sealed record HttpReply(int Status, byte[] Body, string? Error = null)
{
    public HttpReply(string text) : this(200, Encoding.UTF8.GetBytes(text)) { }

    public static HttpReply Failed(string error, int status = 0) => new(status, [], error);

    public bool Ok => Error == null;
    public string Text => Encoding.UTF8.GetString(Body);
}

/// <summary>A request on its way.</summary>
public sealed class HttpCall
{
    readonly CancellationTokenSource stop = new();

    internal CancellationToken Token => stop.Token;
    internal bool Aborted { get; private set; }

    public bool Ended { get; internal set; }

    /// <summary>Nobody hears of it any more.</summary>
    public void Abort()
    {
        Aborted = Ended = true;
        stop.Cancel();
    }

    /// <summary>The time begins anew with every piece that arrives: large files may take as long as they need.</summary>
    internal void Wait(double seconds) => stop.CancelAfter(TimeSpan.FromSeconds(Math.Clamp(seconds, 0.001, int.MaxValue / 1000)));
}
