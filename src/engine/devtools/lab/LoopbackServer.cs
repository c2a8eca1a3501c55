using System.Net;
using System.Net.Sockets;
using Tovix.Platform;

namespace Tovix3;

/// <summary>An HTTP server that only this machine can reach. It stands in for remote servers in the lab and in tests.</summary>
public sealed class LoopbackServer : IDisposable
{
    readonly HttpListener listener = new();

    /// <param name="answer">Runs on a background thread. If it returns null, the request is never answered.</param>
    public LoopbackServer(Func<HttpListenerRequest, HttpReply?> answer)
    {
        Address = $"http://127.0.0.1:{FreePort()}";
        listener.Prefixes.Add(Address + "/");
        listener.Start();
        Task.Run(() => Serve(answer));
    }

    /// <summary>The scheme, host and port.</summary>
    public string Address { get; }

    public void Dispose() => listener.Close();

    static int FreePort()
    {
        using var probe = new TcpListener(IPAddress.Loopback, 0);
        probe.Start();
        return ((IPEndPoint)probe.LocalEndpoint).Port;
    }

    async Task Serve(Func<HttpListenerRequest, HttpReply?> answer)
    {
        while (listener.IsListening)
        {
            try
            {
                var context = await listener.GetContextAsync();
                if (answer(context.Request) is not { } reply) continue;
                context.Response.StatusCode = reply.Status;
                context.Response.Close(reply.Body, willBlock: true);
            }
            catch (Exception e) when (e is HttpListenerException or IOException or InvalidOperationException)
            {
                // The client has left, or the server has been closed.
            }
        }
    }
}
