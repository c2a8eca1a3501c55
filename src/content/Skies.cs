using System.Runtime.InteropServices;
using Tovix3.Skies;

namespace Tovix.Content;

/// <summary>The sky that everybody sees first. Painting it takes longer than all else at the start, so it comes painted.</summary>
static class Skies
{
    public static void Make(Output output) =>
        output.File(PaintedSkies.DefaultFile, MemoryMarshal.AsBytes(PaintedSkies.PaintDefault().Halves.AsSpan()).ToArray());
}
