/*
 * Compares Md5.Hash with the framework for each length from 0 to 200, which crosses the 64-byte
 * blocks and the padding limit at 56.
 */
using System.Security.Cryptography;
using Xunit;

namespace Tovix.Platform.Tests;

public class Md5Tests
{
    [Fact]
    public void Checksums_are_those_of_the_framework()
    {
        var data = new byte[200];
        new Random(1).NextBytes(data);
        for (var length = 0; length <= data.Length; length++) Assert.Equal(MD5.HashData(data[..length]), Md5.Hash(data.AsSpan(0, length)));
    }
}
