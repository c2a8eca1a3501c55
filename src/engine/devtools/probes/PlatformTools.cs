/*
 * Offers platform helpers: a number for the operating system, and saving a texture as a PNG under
 * a file name not yet taken.
 */
using RuruzAdi;
using Tovix.Platform;

namespace Tovix3.Probes;

public static class PlatformTools
{
    const string Product = "Tovix";

    public static int GetOSID() => OperatingSystem.IsMacOS() || OperatingSystem.IsIOS() ? 1 : 2;

    /// <summary>Adds the picture to the program's album in the user's pictures folder. Returns false on failure.</summary>
    public static bool SavePicToMedia(Texture textureToSave)
    {
        var time = DateTime.Now.ToString("yyyy-MM-dd_HH-mm-ss", System.Globalization.CultureInfo.InvariantCulture);
        // Takes the lowest free number, so a second capture within the same second becomes
        // Capture2 instead of overwriting Capture1.
        var path = Enumerable.Range(1, int.MaxValue)
            .Select(number => Path.Combine(Paths.Pictures, $"{Product} Captures", $"{Product}_Capture{number}_{time}.png"))
            .First(static candidate => !File.Exists(candidate));
        var isGranted = PlatformManager.SDKCheckStorage();
        Log.Info("Permission result: " + (isGranted ? "Granted" : "Denied"));
        // Without permission the texture is neither read nor encoded.
        return isGranted && Files.Write(path, textureToSave.Read().ToPng());
    }
}
