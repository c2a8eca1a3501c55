using Tovix.Platform;

namespace Tovix3;

/// <summary>What lies on which layer. Cameras, picking and the display switches go by these.</summary>
public static class SceneLayers
{
    public const int NoPick = 2, Interface = 5, Actor = 8, Prop = 9, Quad = 10, Effect = 11, Camera = 12, Light = 13, Path = 14,
        Locator = 15, Note = 16, Grid = 17, Ik = 18, Fk = 19, Gizmo = 20, AiBones = 21, Hidden = 22;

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
