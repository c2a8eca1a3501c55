/*
 * Sends GET and form POST requests through Http and passes each reply to the caller's success or
 * failure callback. A NORMAL GET goes out at once; one of another mode enters requestList, from
 * which PumpQueue sends at most one per wait step. Both ways meet in Send, whose reply handler
 * ends in Report. Post skips the queue and needs no instance.
 */
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>HTTP requests with a callback for each outcome, and a queue that limits how many run at once.</summary>
public sealed class NetManager : BaseManager
{
    /// <summary>A queued request waits while more than this many are running.</summary>
    const int MAX_THREAD = 8;

    readonly Queue<BaseRequest> requestList = [];
    Routine? listCoro;
    int currRequest;

    /// <summary>Null before the interface has started.</summary>
    public static NetManager? GetInstance() => GameModel.GetController<NetManager>();

    public static BaseRequest Get(string url, Action<HttpReply>? success, Action<HttpReply>? failure = null,
        IReadOnlyDictionary<string, string>? query = null) =>
        Get(url, NETWORK_TYPE.NORMAL, success, failure, query);

    public static BaseRequest Get(string url, NETWORK_TYPE mode, Action<HttpReply>? success, Action<HttpReply>? failure = null,
        IReadOnlyDictionary<string, string>? query = null)
    {
        var request = new BaseRequest { Address = url + QueryText(query), mode = mode, Success = success, Failure = failure };
        // Throws before the interface has started, because GetInstance is then null.
        GetInstance()!.StartGet(request);
        return request;
    }

    public static void Post(string url, Action<HttpReply>? success, Action<HttpReply>? failure = null,
        IReadOnlyDictionary<string, string>? form = null) =>
        Http.PostForm(url, form ?? new Dictionary<string, string>(), reply => Report(reply, url, success, failure));

    /// <summary>
    /// An empty dictionary still yields "?", and the key "a b" with the value "1" yields
    /// "?a%20b=1".
    /// </summary>
    static string QueryText(IReadOnlyDictionary<string, string>? query) => query == null
        ? ""
        : "?" + string.Join('&', query.Select(static pair => $"{Uri.EscapeDataString(pair.Key)}={Uri.EscapeDataString(pair.Value)}"));

    void StartGet(BaseRequest request)
    {
        if (request.mode == NETWORK_TYPE.NORMAL)
        {
            Send(request);
            return;
        }
        requestList.Enqueue(request);
        // PumpQueue ends once the queue is empty, so a later request has to start it anew.
        if (listCoro is not { Ended: false }) listCoro = Start(PumpQueue());
    }

    IEnumerator<Wait> PumpQueue()
    {
        while (requestList.Count > 0)
        {
            yield return Wait.Fixed;
            // The count is tested first, so a request that must wait stays queued. One with isDie
            // set is dropped here without a callback. With 8 running another is still sent, which
            // makes nine.
            if (currRequest > MAX_THREAD || requestList.Dequeue() is not { isDie: false } request) continue;
            currRequest++;
            Send(request);
        }
    }

    void Send(BaseRequest request) => Http.Get(request.Address, reply =>
    {
        // Lowered before the callbacks run, so that one that throws cannot keep the slot.
        if (request.mode == NETWORK_TYPE.LIST) currRequest--;
        Report(reply, request.Address, request.Success, request.Failure);
    });

    static void Report(HttpReply reply, string address, Action<HttpReply>? success, Action<HttpReply>? failure)
    {
        if (!reply.Ok) LogTools.LogError($"{reply.Error}\n{address}");
        (reply.Ok ? success : failure)?.Invoke(reply);
    }
}
