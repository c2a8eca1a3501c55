/*
 * Holds a table of package paths per scene and turns them into native messages. Preload loads the
 * assets of a scene ahead of time, and Furnish later adds the same packages to the scene that is
 * open.
 */
using Tovix3;
using static Tovix3.Native.NativeBridge;

namespace RuruzAdi;

/// <summary>The contents of the scenes that <see cref="TovixSceneManager"/> shows. They are numbered from 1.</summary>
static class BuiltInScenes
{
    /// <summary>
    /// Scene n is the entry at n - 1, so scene 1 is empty and scene 4 is the square with mira. A
    /// number outside 1 to Count throws.
    /// </summary>
    static readonly string[][] Packages =
    [
        [],
        ["ch/movable/mira"],
        ["bg/square"],
        ["bg/square", "ch/movable/mira"],
        ["bg/room", "ch/movable/tomo"],
        ["pro/windmill"],
        ["pro/table", "pro/chair", "pro/lamp"],
        ["ch/movable/piko", "pro/ball"],
        ["bg/room", "ch/movable/mira", "ch/movable/piko"],
        ["ch/movable/tomo", "pro/sword"],
        ["bg/square", "ch/movable/mira", "ch/movable/tomo", "ch/movable/piko"],
    ];

    public static int Count => Packages.Length;

    public static void Preload(int number)
    {
        // The asset is named after the last part of the path: "ch/movable/mira" is loaded as
        // "mira".
        foreach (var path in Packages[number - 1]) AssetsCom.Get.LoadAsset(Path.GetFileName(path), path);
    }

    public static void Furnish(int number)
    {
        foreach (var path in Packages[number - 1]) Add(path);
        Send(Method.UnSelectObject, new UnSelectObject { Object = -1 });
    }

    /// <summary>Adds a figure, a prop or else a background, depending on the package's folder.</summary>
    public static void Add(string path)
    {
        var id = Path.GetFileNameWithoutExtension(path);
        // Any other prefix ends up as a background, so "bg/square" is sent as AddScene with the id
        // "square".
        if (path.StartsWith("ch/")) Send(Method.AddActor, new AddActor { Id = id, Path = path });
        else if (path.StartsWith("pro/")) Send(Method.AddProp, new AddProp { Id = id, Path = path });
        else Send(Method.AddScene, new AddScene { Id = id, Path = path });
    }
}
