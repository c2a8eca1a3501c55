namespace Tovix.Platform;

/// <summary>Ever smaller copies of a picture. Not by the driver: its first call costs 70 ms in software.</summary>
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
