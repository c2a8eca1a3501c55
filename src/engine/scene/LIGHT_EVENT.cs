using Tovix3;

namespace RuruzAdi;

/// <summary>Event keys for the light panel.</summary>
public static class LIGHT_EVENT
{
    public static readonly EventKey<ArchiveLight> UPDATE_LIGHT_UI = new();
}
