/*
 * Turns the scene's settings into an ambient SkyLight and a filled ReflectionCube. Refresh does
 * the work, and the properties keep their last values until it is called again. It compares
 * versions in turn for the settings, the sky texture and the reflection source, so a change
 * repeats only the costlier steps that depend on it. Where no texture applies, a gradient of the
 * ambient colours takes its place.
 */
using System.Numerics;

namespace Tovix.Platform;

/// <summary>The ambient light and reflections derived from the <see cref="Surroundings"/>, recomputed when they change.</summary>
sealed class SurroundingLight
{
    static readonly SkyLight none = new();
    long cachedVersion;
    (Texture? Picture, long Version) skySource;
    (Texture? Picture, long Version) reflectionSource;
    SkyView? sky;

    public SkyLight Light { get; private set; } = none;
    public ReflectionCube Reflections { get; } = new();
    /// <summary>The rotation about Y in degrees. It comes from the sky material, as does the strength.</summary>
    public float ReflectionRotation { get; private set; }
    public float ReflectionStrength { get; private set; }

    public void Refresh(Surroundings s)
    {
        var version = s.Version;
        if (cachedVersion == version) return;
        cachedVersion = version;

        var skyTexture = s.Sky?.Get<Texture>("_MainTex");
        var rotation = s.Sky?.Get<float>("_Rotation") ?? 0;
        var strength = s.Sky?.Get<float>("_Exposure") ?? 1;
        // Rotation and strength are applied later, so only another texture or new contents rebuild
        // the view. It is set whenever skyTexture is not null, which each "sky!" below relies on.
        if (skyTexture != null && skySource != (skyTexture, skyTexture.Version))
        {
            sky = SkyView.Of(skyTexture);
            skySource = (skyTexture, skyTexture.Version);
        }

        Light = s.Ambient switch
        {
            AmbientMode.Flat => FromGradient(s.SkyColor, s.SkyColor, s.SkyColor),
            AmbientMode.Skybox or AmbientMode.Custom when skyTexture != null => sky!.Light.Transformed(rotation, strength),
            _ => FromGradient(s.SkyColor, s.EquatorColor, s.GroundColor),
        };
        if (s.AmbientIntensity != 1) Light = Light.Transformed(0, s.AmbientIntensity);

        var custom = s.Reflection == ReflectionSource.Custom ? s.CustomReflection : null;
        (ReflectionRotation, ReflectionStrength) = custom == null && skyTexture != null ? (rotation, strength) : (0, 1);
        var source = custom ?? skyTexture;
        // Without a texture the settings' version stands in, so any change to them refills the
        // gradient. With one, a new rotation or strength leaves the cube alone, so both are set
        // before this return.
        if (reflectionSource == (source, source?.Version ?? version)) return;
        reflectionSource = (source, source?.Version ?? version);
        Reflections.Fill(source == null
            ? Gradient(FromGradient(s.SkyColor, s.EquatorColor, s.GroundColor))
            : (source == skyTexture ? sky! : SkyView.Of(source)).Reflections);
    }

    // Fits the harmonics to the three colours for up, horizontal and down.
    static SkyLight FromGradient(Vector4 sky, Vector4 equator, Vector4 ground)
    {
        static Vector3 Linear(Vector4 c) => ColorSpace.ToLinear(new Vector3(c.X, c.Y, c.Z));
        var up = Linear(sky);
        var level = Linear(equator);
        var down = Linear(ground);
        var light = new SkyLight();
        // For up 1, level 0.4 and down 0.2 this is 0.2 / 3 = 0.067, then [0] is 0.467 and [2] is
        // 0.4. Equal colours leave only [0], as in Flat mode.
        light.Coefficients[8] = ((up + down) / 2 - level) / 3;
        light.Coefficients[0] = level + light.Coefficients[8];
        light.Coefficients[2] = (up - down) / 2;
        return light;
    }

    static BlurredSky Gradient(SkyLight light)
    {
        var cells = new Vector3[BlurredSky.SourceWidth * BlurredSky.SourceHeight];
        for (var i = 0; i < cells.Length; i++) cells[i] = light.Evaluate(BlurredSky.CellDirection(i));
        return new(cells);
    }
}
