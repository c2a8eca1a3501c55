using System.Numerics;

namespace Tovix.Platform;

/// <summary>What the surroundings send onto surfaces: light from all sides, and what smooth ones mirror. Worked out again when they change.</summary>
sealed class SurroundingLight
{
    static readonly SkyLight none = new();
    long asOf;
    (Texture? Picture, long Version) skySource, mirrorSource;
    SkyView sky = new(none, []);

    public SkyLight Light { get; private set; } = none;
    public ReflectionCube Mirror { get; } = new();
    /// <summary>Degrees about Y, and a factor: both are the sky material's.</summary>
    public float MirrorTurn { get; private set; }
    public float MirrorStrength { get; private set; }

    public void Refresh(Surroundings s)
    {
        var version = s.Version;
        if (asOf == version) return;
        asOf = version;

        var (picture, turn, strength) = (s.Sky?.Get<Texture>("_MainTex"), s.Sky?.Get<float>("_Rotation") ?? 0, s.Sky?.Get<float>("_Exposure") ?? 1);
        if (picture != null && skySource != (picture, picture.Version))
            (sky, skySource) = (SkyView.Of(picture), (picture, picture.Version));

        Light = s.Ambient switch
        {
            AmbientMode.Flat => Between(s.SkyColor, s.SkyColor, s.SkyColor),
            AmbientMode.Skybox or AmbientMode.Custom when picture != null => sky.Light.Shown(turn, strength),
            _ => Between(s.SkyColor, s.EquatorColor, s.GroundColor),
        };
        if (s.AmbientIntensity != 1) Light = Light.Shown(0, s.AmbientIntensity);

        var custom = s.Reflection == ReflectionSource.Custom ? s.CustomReflection : null;
        (MirrorTurn, MirrorStrength) = custom == null && picture != null ? (turn, strength) : (0, 1);
        var source = custom ?? picture;
        if (mirrorSource == (source, source?.Version ?? version)) return;
        mirrorSource = (source, source?.Version ?? version);
        Mirror.Fill(source == null ? Gradient(Between(s.SkyColor, s.EquatorColor, s.GroundColor)) : source == picture ? sky.Cells : SkyView.Of(source).Cells);
    }

    // The one curve of this kind that has the three colours above, level and below.
    static SkyLight Between(Vector4 sky, Vector4 equator, Vector4 ground)
    {
        static Vector3 Linear(Vector4 c) => ColorSpace.ToLight(new Vector3(c.X, c.Y, c.Z));
        var (up, level, down) = (Linear(sky), Linear(equator), Linear(ground));
        var light = new SkyLight();
        light.Numbers[8] = ((up + down) / 2 - level) / 3;
        light.Numbers[0] = level + light.Numbers[8];
        light.Numbers[2] = (up - down) / 2;
        return light;
    }

    static Vector3[] Gradient(SkyLight light)
    {
        var around = new Vector3[ReflectionCube.Around * ReflectionCube.Up];
        for (var i = 0; i < around.Length; i++) around[i] = light.On(ReflectionCube.Way(i));
        return around;
    }
}
