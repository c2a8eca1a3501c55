namespace Tovix.Platform;

/// <summary>Builds mipmaps on the CPU, because the first glGenerateMipmap call takes 70 ms on a software renderer.</summary>
static class Mipmaps
{
    public static Pixels[] Of(Pixels picture)
    {
        var chain = new List<Pixels> { picture };
        while (chain[^1] is { } last && (last.Width > 1 || last.Height > 1))
            chain.Add(last.Resize(Math.Max(1, last.Width / 2), Math.Max(1, last.Height / 2)));
        return [.. chain];
    }
}
