/*
 * Carries one camera's lighting to the shaders. LightSetup clears it, fills it and uploads it
 * whole. Index 0 of the per-light arrays stays reserved for the main light, even without one.
 */
using System.Numerics;
using System.Runtime.CompilerServices;

namespace Tovix.Platform;

/// <summary>The uniform block "Lights" (binding 1). The layout must match light.glsl, which documents the members.</summary>
struct LightBlock
{
    public const int MaxLights = 16;
    /// <summary>
    /// Slot 0 is the main light's, so at most four lamps cast shadows.
    /// </summary>
    public const int MaxShadows = 5;
    public const int Looks = 10;

    [InlineArray(9)] public struct Harmonics { Vector4 first; }
    [InlineArray(MaxLights)] public struct PerLight { Vector4 first; }
    [InlineArray(MaxShadows)] public struct PerShadow { Vector4 first; }
    [InlineArray(MaxShadows)] public struct Matrices { Matrix4x4 first; }

    [InlineArray(4)] public struct UInt4 { uint first; }
    [InlineArray(Looks)] public struct PerLook { Vector4 first; }
    [InlineArray(3)] public struct PerColor { Vector4 first; }

    public Harmonics SkyLight;
    public PerLight Position;
    public PerLight Direction;
    public PerLight Color;
    public PerLight Cone;
    public Matrices ToShadowMap;
    public PerShadow ShadowParams;
    public PerShadow ShadowLayer;
    /// <summary>
    /// X ends the directional and spot lights, Y all lights: with a main light, two spot and three
    /// point lamps, 3 and 6.
    /// </summary>
    public Vector4 Count;
    public Vector4 ReflectionRotation;
    public PerLook CharacterLook;
    public UInt4 CharacterLayers;
    public Vector4 FarMapScale;
    public Vector4 FarMapOffset;
    public Vector4 FarShadowParams;
    public Vector4 ToContactMap;
    public Vector4 AmbientKey;
    public Vector4 DrawnKey;
    public Vector4 AmbientSlope;
    public PerColor BlurredSky;
}
