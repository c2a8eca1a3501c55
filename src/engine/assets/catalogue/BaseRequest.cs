using Tovix.Platform;

namespace RuruzAdi;

/// <summary>Whether a request starts at once or waits in the queue of <see cref="NetManager"/>.</summary>
public enum NETWORK_TYPE { NORMAL, LIST }

/// <summary>A GET request of <see cref="NetManager"/>.</summary>
public sealed class BaseRequest
{
    /// <summary>The address with its query.</summary>
    public required string Address { get; init; }
    public NETWORK_TYPE mode { get; init; }
    /// <summary>Set it to drop a request that is still queued.</summary>
    public bool isDie { get; set; }

    internal Action<HttpReply>? Success { get; init; }
    internal Action<HttpReply>? Failure { get; init; }
}
