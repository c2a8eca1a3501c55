using Tovix.Platform;

namespace Tovix3.Probes;

public static class PlatformTools
{
    const string Product = "Tovix";

    public static int GetOSID() => OperatingSystem.IsMacOS() || OperatingSystem.IsIOS() ? 1 : 2;

    /// <summary>Adds the picture to the program's album in the user's pictures folder.</summary>
    public static void SavePicToMedia(Texture textureToSave)
    {
        var time = DateTime.Now.ToString("yyyy-MM-dd_HH-mm-ss", System.Globalization.CultureInfo.InvariantCulture);
        var path = Enumerable.Range(1, int.MaxValue)
            .Select(number => Path.Combine(Paths.Pictures, $"{Product} Captures", $"{Product}_Capture{number}_{time}.png"))
            .First(static candidate => !File.Exists(candidate));
        Log.Info("Permission result: " + (Files.Write(path, textureToSave.Read().ToPng()) ? "Granted" : "Denied"));
    }
}
