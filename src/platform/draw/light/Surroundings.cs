using System.Numerics;

namespace Tovix.Platform;

/// <summary>The source of ambient light. Custom behaves like Skybox.</summary>
public enum AmbientMode { Skybox, Trilight, Flat, Custom }
public enum ReflectionSource { Skybox, Custom }

/// <summary>The environment settings of the scene: sky, ambient light and reflections.</summary>
public sealed class Surroundings
{
    long version = Changes.Next();

    public Material? Sky { get; set => Changes.Set(ref field, value, ref version); }
    public AmbientMode Ambient { get; set => Changes.Set(ref field, value, ref version); }
    public float AmbientIntensity { get; set => Changes.Set(ref field, value, ref version); } = 1;
    /// <summary>Also used by <see cref="AmbientMode.Flat"/>. All three ambient colours are in sRGB.</summary>
    public Vector4 SkyColor { get; set => Changes.Set(ref field, value, ref version); } = new(0.5f, 0.5f, 0.5f, 1);
    public Vector4 EquatorColor { get; set => Changes.Set(ref field, value, ref version); } = new(0.45f, 0.45f, 0.45f, 1);
    public Vector4 GroundColor { get; set => Changes.Set(ref field, value, ref version); } = new(0.35f, 0.35f, 0.35f, 1);
    public ReflectionSource Reflection { get; set => Changes.Set(ref field, value, ref version); }
    public CubeMap? CustomReflection { get; set => Changes.Set(ref field, value, ref version); }
    /// <summary>Objects within this distance from the camera, in metres, determine the area of the main shadow map.</summary>
    public float ShadowDistance { get; set => Changes.Set(ref field, value, ref version); } = 10;

    /// <summary>Restores the defaults for a new scene, which has no sky yet.</summary>
    public void Reset()
    {
        var defaults = new Surroundings();
        Sky = null;
        Ambient = defaults.Ambient;
        AmbientIntensity = defaults.AmbientIntensity;
        Reflection = defaults.Reflection;
        CustomReflection = null;
        SkyColor = defaults.SkyColor;
        EquatorColor = defaults.EquatorColor;
        GroundColor = defaults.GroundColor;
        ShadowDistance = defaults.ShadowDistance;
    }

    /// <summary>Forces an update after a change that the versions of the sky's material and texture do not reflect.</summary>
    public void Refresh() => version = Changes.Next();

    internal long Version => Math.Max(Math.Max(version, Sky?.Version ?? 0), CustomReflection?.Version ?? 0);
}
