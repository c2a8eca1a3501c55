using System.Security.Cryptography;
using System.Text;

namespace RuruzAdi;

/// <summary>Checksums as the asset servers write them. They find damage; they are no protection.</summary>
public static class DataTools
{
    /// <summary>The middle 16 of the 32 digits, capitals.</summary>
    public static string GetMD5(string text) => Convert.ToHexString(MD5.HashData(Encoding.UTF8.GetBytes(text)).AsSpan(4, 8));

    /// <summary>Small letters, and bytes below 16 as one digit.</summary>
    public static string GetMD5(byte[] bytes) => string.Concat(MD5.HashData(bytes).Select(static b => b.ToString("x")));
}
