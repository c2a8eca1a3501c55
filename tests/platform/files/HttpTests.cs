/*
 * Tests Http against a small server in the same process and against a scheme answered by a
 * callback. The constructor starts the server, and a background task takes one request after
 * another, choosing its behavior by the path and otherwise echoing method, content type and body.
 * Wait sends a request, steps the stage until the reply arrives and checks that it came on the
 * calling thread. Dispose closes the server, which also ends the background task.
 */
using System.Net;
using System.Text;
using Xunit;

namespace Tovix.Platform.Tests;

public sealed class HttpTests : IDisposable
{
    readonly HttpListener server = new();
    readonly string baseUrl;

    public HttpTests()
    {
        // Tries successive ports from a random start until one can be opened. The prefix of the
        // failed attempt has to be cleared first, and baseUrl ends up with the port that worked.
        for (var port = Random.Shared.Next(20_000, 60_000); ; port++)
        {
            try
            {
                server.Prefixes.Clear();
                server.Prefixes.Add(baseUrl = $"http://127.0.0.1:{port}/");
                server.Start();
                break;
            }
            catch (HttpListenerException) { }   // The port is in use.
        }
        Task.Run(async () =>
        {
            while (server.IsListening)
            {
                HttpListenerContext context;
                try { context = await server.GetContextAsync(); }
                catch (Exception e) when (e is HttpListenerException or ObjectDisposedException) { return; }
                // The request is left without an answer, so only the client's timeout can end it,
                // while the loop goes on to serve others.
                if (context.Request.Url!.AbsolutePath == "/silent") continue;
                if (context.Request.Url.AbsolutePath == "/endless")
                {
                    // This occupies the loop until the client hangs up, so no other request is
                    // served in the meantime.
                    SendForever(context.Response);
                    continue;
                }
                var body = new StreamReader(context.Request.InputStream).ReadToEnd();
                context.Response.StatusCode = context.Request.Url.AbsolutePath == "/missing" ? 404 : 200;
                // Redirect sets the status to 302 and therefore has to come after the assignment
                // of StatusCode.
                if (context.Request.Url.AbsolutePath == "/to-file") context.Response.Redirect("file:///etc/passwd");
                if (context.Request.Url.AbsolutePath == "/moved") context.Response.Redirect(baseUrl + "new");
                var text = Encoding.UTF8.GetBytes($"{context.Request.HttpMethod} {context.Request.ContentType} {body}");
                context.Response.OutputStream.Write(text);
                context.Response.Close();
            }
        });
    }

    public void Dispose() => server.Close();

    static void SendForever(HttpListenerResponse response)
    {
        // Chunked replies announce no length, so the client can notice the excess only while it
        // reads.
        response.SendChunked = true;
        var megabyte = new byte[1 << 20];
        try
        {
            while (true) response.OutputStream.Write(megabyte);
        }
        catch (Exception e) when (e is HttpListenerException or IOException or ObjectDisposedException) { }   // The client has hung up.
    }

    static HttpReply Wait(Func<Action<HttpReply>, HttpCall> send)
    {
        HttpReply? reply = null;
        var thread = Thread.CurrentThread;
        send(result =>
        {
            Assert.Same(thread, Thread.CurrentThread);
            reply = result;
        });
        Assert.Null(reply);   // The callback never runs synchronously.
        Stage.StepUntil(() => reply != null);
        return reply!;
    }

    [Fact]
    public void Replies_and_failures_are_delivered_on_the_main_thread() => Stage.Run(() =>
    {
        var received = 0L;
        var reply = Wait(done => Http.Get(baseUrl + "x", done, (now, _) => received = now));
        // A GET has neither content type nor body, so the echo is the method followed by the two
        // separating spaces.
        Assert.Equal((true, 200, "GET  "), (reply.Ok, reply.Status, reply.Text));
        Assert.Equal("POST application/x-www-form-urlencoded a=1+%26",
            Wait(done => Http.PostForm(baseUrl, new Dictionary<string, string> { ["a"] = "1 &" }, done)).Text);
        Assert.Equal("POST application/json; charset=utf-8 {}", Wait(done => Http.PostJson(baseUrl, "{}", done)).Text);

        var missing = Wait(done => Http.Get(baseUrl + "missing", done));
        Assert.Equal((false, 404), (missing.Ok, missing.Status));
        // A forbidden scheme, an address that is none, a port where nothing should listen and a
        // redirect out of HTTP must all arrive as failed replies, not as exceptions.
        foreach (var address in (string[])["file:///etc/passwd", "nonsense", "http://127.0.0.1:1/", baseUrl + "to-file"])
            Assert.False(Wait(done => Http.Get(address, done)).Ok);
        Assert.Contains("0.2", Wait(done => Http.Get(baseUrl + "silent", done, timeout: 0.2)).Error);
    });

    [Fact]
    public void Only_downloads_follow_a_redirect() => Stage.Run(() =>
    {
        Assert.True(Wait(done => Http.Get(baseUrl + "moved", done)).Ok);
        // The POST is not repeated at the new address; its error names that address instead.
        Assert.Contains(baseUrl + "new", Wait(done => Http.PostJson(baseUrl + "moved", "{}", done)).Error);
    });

    [Fact]
    public void A_download_that_never_ends_fails() => Stage.Run(() =>
    {
        var limit = Http.MaxBodyBytes;
        // The limit is static, so it is restored even if the assert fails. The server sends one
        // megabyte at a time and passes 10 MB after about ten writes.
        Http.MaxBodyBytes = 10 << 20;
        try { Assert.Contains("too long", Wait(done => Http.Get(baseUrl + "endless", done)).Error); }
        finally { Http.MaxBodyBytes = limit; }
    });

    [Fact]
    public void Custom_schemes_are_served_in_process_and_aborted_calls_never_complete() => Stage.Run(() =>
    {
        LoggedErrors.Expect("test:bad");
        // Query and form values both arrive decoded in Fields, and the path is the same with or
        // without the two slashes. An exception in the handler becomes a failed reply and a logged
        // error.
        Http.Answer("test", request => request.Path == "bad" ? throw new FormatException() : new($"{request.Path} {request.Fields["q"]}"));
        Assert.Equal("assets/get 场景", Wait(done => Http.Get("test:assets/get?q=%E5%9C%BA%E6%99%AF", done)).Text);
        Assert.Equal("tree a&b", Wait(done => Http.PostForm("test://tree", new Dictionary<string, string> { ["q"] = "a&b" }, done)).Text);
        Assert.False(Wait(done => Http.Get("test:bad", done)).Ok);

        var wasCalled = false;
        Http.Get("test:x?q=1", _ => wasCalled = true).Abort();
        // Gives a wrongly delivered reply the frames it would need to arrive.
        Stage.Frames(3);
        Assert.False(wasCalled);
    });
}
