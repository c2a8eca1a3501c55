using System.Numerics;
using Tovix.Platform;
using VuVOD;

namespace Tovix3;

/// <summary>
/// What the scene takes over from the camera in use: the sky, the background and the post effects. Another camera's picture can be drawn by
/// applying that camera's look, and then this one again.
/// </summary>
readonly record struct SceneLook
{
    public Material? Sky { get; init; }
    public float SkyExposure { get; init; }
    public float SkyRotation { get; init; }
    public float ShadowDistance { get; init; }
    public bool HasGradient { get; init; }
    public Vector4 GradientStart { get; init; }
    public Vector4 GradientEnd { get; init; }
    public VolumeProfile? Effects { get; init; }

    static SceneLine? Background => Ring.Get.GetGoEntityCom<SceneLine>();
    static Volume? Volume => Ring.Get.GetGoEntityCom<Volume>();

    public static SceneLook Current => new()
    {
        Sky = Drawing.Surroundings.Sky,
        SkyExposure = Drawing.Surroundings.Sky?.Get<float>("_Exposure") ?? 0,
        SkyRotation = Drawing.Surroundings.Sky?.Get<float>("_Rotation") ?? 0,
        ShadowDistance = Drawing.Surroundings.ShadowDistance,
        HasGradient = Background?.showSk ?? false,
        GradientStart = Background?.skStartColor ?? default,
        GradientEnd = Background?.skEndColor ?? default,
        Effects = Volume?.OwnProfile,
    };

    public void Apply()
    {
        var surroundings = Drawing.Surroundings;
        surroundings.Sky = Sky;
        Sky?.Set("_Exposure", SkyExposure);
        Sky?.Set("_Rotation", SkyRotation);
        surroundings.ShadowDistance = ShadowDistance;
        if (Background is { } background)
        {
            background.showSk = HasGradient;
            background.skStartColor = GradientStart;
            background.skEndColor = GradientEnd;
        }
        Volume?.OwnProfile = Effects;
    }
}
