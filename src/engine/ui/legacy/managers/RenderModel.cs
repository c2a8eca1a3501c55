using Tovix.Platform;
using Tovix3.Tools;

namespace RuruzAdi;

/// <summary>The effects that the legacy panels toggle, in the order of their toggles.</summary>
public enum RENDER_TYPE { DOF, VIG, LGG, BLOOM, CAB, MOTION, HALO, COLOR_ADJUST, TONE, WHITE_BALANCE }

/// <summary>The effect identifiers of the legacy model view.</summary>
public enum VOLUME_TYPE { DOF, GRAIN, CHROMATINC, VIGNTTE, BLOOM, COLOR_ADJUST, COLORTONE }

/// <summary>Gives access to the scene-wide post-processing effects.</summary>
public static class RenderModel
{
    static Volume? volume;

    /// <summary>Returns the scene's volume, or null if it has none.</summary>
    public static Volume? GetVolume()
    {
        if (!volume.Alive()) volume = SceneObject.All<Volume>().FirstOrDefault(static v => !v.Object.Persistent);
        return volume;
    }

    /// <summary>Returns the effect, adding it if it is missing (inactive, with nothing overridden).</summary>
    public static VolumeEffect GetVolumeComponet(Type type)
    {
        var scene = GetVolume() ?? throw new InvalidOperationException("The scene has no volume");
        // All scenes use the same shared profile, so edits go to a copy.
        return CameraPostTools.GetVolumeComponet(scene.OwnProfile ??= scene.Shared?.Copy() ?? new(), type);
    }

    public static T GetVolumeComponet<T>() where T : VolumeEffect => (T)GetVolumeComponet(typeof(T));
}
