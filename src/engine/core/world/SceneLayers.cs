using Tovix.Platform;

namespace Tovix3;

/// <summary>The layer numbers. Cameras, picking and the display switches filter by them.</summary>
public static class SceneLayers
{
    public const int NoPick = 2;
    public const int Interface = 5;
    public const int Actor = 8;
    public const int Prop = 9;
    public const int Quad = 10;
    public const int Effect = 11;
    public const int Camera = 12;
    public const int Light = 13;
    public const int Path = 14;
    public const int Locator = 15;
    public const int Note = 16;
    public const int Grid = 17;
    public const int Ik = 18;
    public const int Fk = 19;
    public const int Gizmo = 20;
    public const int AiBones = 21;
    public const int Hidden = 22;

    /// <summary>The mask of the layers that help with editing and do not belong in a finished picture.</summary>
    public const uint Symbols =
        1u << Camera | 1u << Light | 1u << Path | 1u << Locator | 1u << Note | 1u << Ik | 1u << Fk | 1u << Gizmo;

    internal static void RegisterNames()
    {
        Layers.Name(NoPick, "NoPick");
        Layers.Name(Actor, "LayerActor");
        Layers.Name(Fk, "LayerFK");
        Layers.Name(AiBones, "LayerAIBones");
        Layers.Name(Hidden, "HiddenModel");
        Drawing.CharacterLayers = 1u << Actor;
    }
}
