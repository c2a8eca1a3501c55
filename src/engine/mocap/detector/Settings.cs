using Tovix.Platform;

namespace RuruzAdi;

/// <summary>Tuning values of the landmark solvers, and the keys and defaults of a camera and tracking configuration.</summary>
public static class Settings
{
    /// <summary>The lowest wrist visibility at which a hand is tracked.</summary>
    public static float HandTrackingThreshold { get; set; }

    /// <summary>One bit for each bone group that the rig drivers may move.</summary>
    public static int BoneMask { get; set; } = 0x7FFF;

    /// <summary>The smoothing rate of the rig drivers' rotation and position filters.</summary>
    public static float TrackingInterpolation { get; set; } = 0.1f;

    public static int ScreenWidth { get; set; } = 640;
    public static int ScreenHeight { get; set; } = 480;
    public static string _CameraName { get; set; } = "camera.name";
    public static bool _CameraFlipped { get; set; }
    public static string _CameraResolution { get; set; } = "camera.resolution";
    public static bool _CameraCustomResolution { get; set; }
    public static string _TrackingBox { get; set; } = "0,0,5000,5000";
    public static bool _TrackingBoxEnabled { get; set; }
    public static bool _UseLegRotation { get; set; } = true;
    public static bool _ShowModel { get; set; } = true;

    /// <summary>For handlers of the interface's scale. The capture itself never calls them.</summary>
    public static Action<int>? GuiScaleListener { get; set; }

    /// <summary>Deletes the stored preferences of motion capture, and no others.</summary>
    public static void ResetSettings()
    {
        Prefs.Remove(_CameraName);
        Prefs.Remove(_CameraResolution);
    }
}
