using System.Runtime.InteropServices;
using Tovix3.Skies;

namespace Tovix.Content;

/// <summary>Prerenders the default sky, because painting it at startup would take longer than everything else.</summary>
static class Skies
{
    public static void Make(Output output)
    {
        output.File(PaintedSkies.DefaultFile, MemoryMarshal.AsBytes(PaintedSkies.PaintDefault().OpaqueHdr.AsSpan()).ToArray());
        output.File(PaintedSkies.DefaultHorizonFile, PaintedSkies.PaintDefaultHorizon().Bytes);
    }
}
