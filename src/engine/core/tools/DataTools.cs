using System.Security.Cryptography;
using System.Text;

namespace RuruzAdi;

/// <summary>MD5 checksums in the formats of the asset servers. They detect corruption and provide no security.</summary>
public static class DataTools
{
    /// <summary>The middle 16 of the 32 hex digits, in upper case.</summary>
    public static string GetMD5(string text) => Convert.ToHexString(MD5.HashData(Encoding.UTF8.GetBytes(text)).AsSpan(4, 8));

    /// <summary>Lower-case hex without padding: a byte below 16 is one digit.</summary>
    public static string GetMD5(byte[] bytes) => string.Concat(MD5.HashData(bytes).Select(static b => b.ToString("x")));
}
