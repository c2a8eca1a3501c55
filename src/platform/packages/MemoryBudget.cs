using SkiaSharp;

namespace Tovix.Platform;

/// <summary>
/// Limits the memory that all assets of one package may use together. A few kilobytes of compressed data can describe gigabytes
/// of pixels or vertices, so decoders reserve their memory here before they allocate it.
/// </summary>
sealed class MemoryBudget
{
    const long LimitBytes = 512 << 20;

    // A double cannot overflow, whatever sizes a file claims.
    double reservedBytes;

    public bool IsExceeded => reservedBytes > LimitBytes;

    /// <summary>Throws <see cref="InvalidDataException"/> when the total goes beyond the limit.</summary>
    public void Reserve(long count, long bytesEach = 1)
    {
        if (count < 0) throw new InvalidDataException("a size is negative");
        reservedBytes += (double)count * bytesEach;
        ThrowIfExceeded();
    }

    /// <summary>Reserves the decoded size of an image. Only its header is read.</summary>
    public void ReserveImage(ReadOnlySpan<byte> encoded)
    {
        using var data = SKData.CreateCopy(encoded);
        using var codec = SKCodec.Create(data) ?? throw new InvalidDataException("an image cannot be read");
        Reserve((long)codec.Info.Width * codec.Info.Height, 4);
    }

    public void ThrowIfExceeded()
    {
        if (IsExceeded) throw new InvalidDataException($"the package needs more than {LimitBytes >> 20} MB of memory");
    }
}
