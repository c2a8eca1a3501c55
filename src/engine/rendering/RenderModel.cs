using Tovix.Platform;
using Tovix3.Tools;

namespace RuruzAdi;

/// <summary>Effects that the older panels switch, by the numbers of their toggles.</summary>
public enum RENDER_TYPE { DOF, VIG, LGG, BLOOM, CAB, MOTION, HALO, COLOR_ADJUST, TONE, WHITE_BALANCE }

/// <summary>What the older model view names the effects.</summary>
public enum VOLUME_TYPE { DOF, GRAIN, CHROMATINC, VIGNTTE, BLOOM, COLOR_ADJUST, COLORTONE }

/// <summary>The effects of the scene as a whole.</summary>
public static class RenderModel
{
    static Volume? volume;

    /// <summary>Null while the scene has none.</summary>
    public static Volume? GetVolume()
    {
        if (!volume.Alive()) volume = SceneObject.All<Volume>().FirstOrDefault(static v => !v.Object.Persistent);
        return volume;
    }

    /// <summary>Adds a missing effect: switched off, nothing overridden.</summary>
    public static VolumeEffect GetVolumeComponet(Type type)
    {
        var scene = GetVolume() ?? throw new InvalidOperationException("The scene has no volume");
        // The shared profile is every scene's.
        return CameraPostTools.GetVolumeComponet(scene.OwnProfile ??= scene.Shared?.Copy() ?? new(), type);
    }

    public static T GetVolumeComponet<T>() where T : VolumeEffect => (T)GetVolumeComponet(typeof(T));
}
