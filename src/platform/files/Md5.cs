using System.Buffers.Binary;
using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// The MD5 checksum. That of the framework loads OpenSSL, which costs 10 ms at each start and 5 MB ever after. Not for security.
/// </summary>
public static class Md5
{
    const int BlockBytes = 64;
    const int LengthBytes = 8;

    static ReadOnlySpan<byte> Shifts => [7, 12, 17, 22, 5, 9, 14, 20, 4, 11, 16, 23, 6, 10, 15, 21];   // four for each round

    static readonly uint[] sines = [.. Enumerable.Range(1, 64).Select(static i => (uint)(Math.Abs(Math.Sin(i)) * 4294967296))];

    public static byte[] Hash(ReadOnlySpan<byte> data)
    {
        Span<uint> state = [0x67452301, 0xEFCDAB89, 0x98BADCFE, 0x10325476];
        var rest = data.Length % BlockBytes;
        for (var start = 0; start < data.Length - rest; start += BlockBytes) Add(state, data.Slice(start, BlockBytes));

        // The end is marked with one bit, and the last bytes of its block hold the length.
        Span<byte> end = stackalloc byte[rest < BlockBytes - LengthBytes ? BlockBytes : 2 * BlockBytes];
        end.Clear();
        data[^rest..].CopyTo(end);
        end[rest] = 0x80;
        BinaryPrimitives.WriteInt64LittleEndian(end[^LengthBytes..], data.Length * 8L);
        for (var start = 0; start < end.Length; start += BlockBytes) Add(state, end.Slice(start, BlockBytes));

        var hash = new byte[16];
        for (var i = 0; i < 4; i++) BinaryPrimitives.WriteUInt32LittleEndian(hash.AsSpan(i * 4), state[i]);
        return hash;
    }

    static void Add(Span<uint> state, ReadOnlySpan<byte> block)
    {
        var (a, b, c, d) = (state[0], state[1], state[2], state[3]);
        for (var i = 0; i < 64; i++)
        {
            var (mixed, word) = (i / 16) switch
            {
                0 => (b & c | ~b & d, i),
                1 => (d & b | ~d & c, 5 * i + 1),
                2 => (b ^ c ^ d, 3 * i + 5),
                _ => (c ^ (b | ~d), 7 * i),
            };
            var sum = a + mixed + sines[i] + BinaryPrimitives.ReadUInt32LittleEndian(block[(word % 16 * 4)..]);
            (a, d, c, b) = (d, c, b, b + BitOperations.RotateLeft(sum, Shifts[i / 16 * 4 + i % 4]));
        }
        state[0] += a;
        state[1] += b;
        state[2] += c;
        state[3] += d;
    }
}
