using System.Text;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>Conversions, and MD5 checksums in the formats of the asset servers. They detect corruption and provide no security.</summary>
public static class DataTools
{
    /// <summary>The middle 16 of the 32 hex digits, in upper case.</summary>
    public static string GetMD5(string text) => Convert.ToHexString(Md5.Hash(StringToBytes(text)).AsSpan(4, 8));

    /// <summary>Lower-case hex without padding: a byte below 16 is one digit.</summary>
    public static string GetMD5(byte[] bytes) => string.Concat(Md5.Hash(bytes).Select(static b => b.ToString("x")));

    public static byte[] StringToBytes(string text) => Encoding.UTF8.GetBytes(text);
    public static string BytesToString(byte[] bytes) => Encoding.UTF8.GetString(bytes);

    public static List<TValue> ParseDictToList<TKey, TValue>(IDictionary<TKey, TValue> map) => [.. map.Values];

    /// <summary>Converts data to its stored form, which is the data itself: nothing is encrypted.</summary>
    public static byte[] Coding(byte[] bytes) => bytes;

    /// <summary>The inverse of <see cref="Coding"/>.</summary>
    public static byte[] Decoding(byte[] bytes) => bytes;
}
