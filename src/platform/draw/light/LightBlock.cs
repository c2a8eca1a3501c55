using System.Numerics;
using System.Runtime.CompilerServices;

namespace Tovix.Platform;

/// <summary>The uniform block "Lights" of light.glsl, binding 1; what its members mean stands there.</summary>
struct LightBlock
{
    public const int MaxLights = 16, MaxShadows = 5, Looks = 10;

    [InlineArray(9)] public struct Nine { Vector4 first; }
    [InlineArray(MaxLights)] public struct PerLight { Vector4 first; }
    [InlineArray(MaxShadows)] public struct PerShadow { Vector4 first; }
    [InlineArray(MaxShadows)] public struct Matrices { Matrix4x4 first; }

    [InlineArray(4)] public struct Whole { uint first; }
    [InlineArray(Looks)] public struct PerLook { Vector4 first; }

    public Nine SkyLight;
    public PerLight Place, Way, Color, Cone;
    public Matrices ToShadowMap;
    public PerShadow ShadowLook, ShadowLayer;
    public Vector4 Count, ReflectionTurn;
    public PerLook CharacterLook;
    public Whole CharacterLayers;
    public Matrix4x4 ToFarMap;
    public Vector4 FarLook;
}
