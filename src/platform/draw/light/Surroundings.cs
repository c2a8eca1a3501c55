using System.Numerics;

namespace Tovix.Platform;

/// <summary>Where light comes from that no lamp sends. Custom acts as Skybox.</summary>
public enum AmbientMode { Skybox, Trilight, Flat, Custom }
public enum ReflectionSource { Skybox, Custom }

/// <summary>The sky, and what light and reflections it gives to everything.</summary>
public sealed class Surroundings
{
    long version = Changes.Next();

    public Material? Sky { get; set => Changes.Set(ref field, value, ref version); }
    public AmbientMode Ambient { get; set => Changes.Set(ref field, value, ref version); }
    public float AmbientIntensity { get; set => Changes.Set(ref field, value, ref version); } = 1;
    /// <summary>Also the colour of <see cref="AmbientMode.Flat"/>. Display values, as the other two.</summary>
    public Vector4 SkyColor { get; set => Changes.Set(ref field, value, ref version); } = new(0.5f, 0.5f, 0.5f, 1);
    public Vector4 EquatorColor { get; set => Changes.Set(ref field, value, ref version); } = new(0.45f, 0.45f, 0.45f, 1);
    public Vector4 GroundColor { get; set => Changes.Set(ref field, value, ref version); } = new(0.35f, 0.35f, 0.35f, 1);
    public ReflectionSource Reflection { get; set => Changes.Set(ref field, value, ref version); }
    public CubeMap? CustomReflection { get; set => Changes.Set(ref field, value, ref version); }
    /// <summary>Metres from the camera up to which things count for the area of the main shadow map.</summary>
    public float ShadowDistance { get; set => Changes.Set(ref field, value, ref version); } = 10;

    /// <summary>For a new scene: plain light from the sky, and no sky yet.</summary>
    public void Reset()
    {
        var plain = new Surroundings();
        (Sky, Ambient, AmbientIntensity, Reflection, CustomReflection) = (null, plain.Ambient, plain.AmbientIntensity, plain.Reflection, null);
        (SkyColor, EquatorColor, GroundColor, ShadowDistance) = (plain.SkyColor, plain.EquatorColor, plain.GroundColor, plain.ShadowDistance);
    }

    /// <summary>For changes that leave no trace in the sky's material or texture.</summary>
    public void Refresh() => version = Changes.Next();

    internal long Version => Math.Max(Math.Max(version, Sky?.Version ?? 0), CustomReflection?.Version ?? 0);
}
