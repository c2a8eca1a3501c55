using System.Globalization;
using Tovix.Platform;
using Tovix3;

namespace Tovix.App;

/// <summary>The parsed command line.</summary>
sealed record Options
{
    public const string Help = """
        tovix: pose figures, set props, lights and cameras around them, take pictures.

          (no option)       the editor window
          FILE.tovix3d      opens that scene
          --offscreen       no window; everything is drawn all the same
          --size 1280x800   size of the window, or of the picture without one
          --data DIR        where scenes and settings are kept
          --host stdio      another program is the host: commands and answers as lines
          --script          the program stays its own host, reads the same lines, and prints every answer
          --lab NAME        opens a developer scene; "--lab list" prints the names, "--lab" shows them
          --help            this text

        """;

    const int MaxSizePx = 16384;

    public bool Offscreen { get; private set; }
    public bool Script { get; private set; }
    /// <summary>Another program manages projects and files, and communicates over standard input and output.</summary>
    public bool ExternalHost { get; private set; }
    /// <summary>The lab entry to open: empty for the list on screen, null for none.</summary>
    public string? LabEntry { get; private set; }
    public bool ListsLab => LabEntry == "list";
    public bool ShowHelp { get; private set; }
    /// <summary>0 unless a size was given.</summary>
    public int Width { get; private set; }
    public int Height { get; private set; }
    public string? Data { get; private set; }
    public string? SceneFile { get; private set; }

    /// <summary>
    /// The data folder, or null for the user's usual one. The lab has its own, because its entries change settings, replace the cached
    /// catalogue and delete files.
    /// </summary>
    public string? DataFolder => Data ?? (LabEntry == null ? null : Path.Combine(Paths.Data, "..", "lab", "files"));

    public bool ReadsLines => Script || ExternalHost;

    /// <summary>Whether a person starts the editor, who is greeted with a figure unless there is a scene to open.</summary>
    public bool IsWelcoming => !ReadsLines && LabEntry == null;

    /// <summary>Parses the arguments. The error is a one-line message, or null on success.</summary>
    public static (Options Options, string? Error) Read(string[] args)
    {
        var options = new Options();
        for (var i = 0; i < args.Length; i++)
        {
            // Accept both "--size=1x1" and "--size 1x1".
            var (name, value) = args[i].Split('=', 2) is [var left, var right] ? (left, right) : (args[i], null);
            string? Next() => value ?? (i + 1 < args.Length && !args[i + 1].StartsWith("--") ? args[++i] : null);
            var error = name switch
            {
                "--offscreen" => Switch(() => options.Offscreen = true),
                "--script" => Switch(() => options.Script = true),
                "--lab" => options.ReadLabEntry(Next() ?? ""),
                "--help" or "-h" => Switch(() => options.ShowHelp = true),
                "--size" => options.ReadSize(Next()),
                "--data" => (options.Data = Next()) is null or "" ? "--data needs a folder" : null,
                "--host" => (options.ExternalHost = Next() == "stdio") ? null : "--host supports only stdio",
                ['-', ..] => $"{name} is not an option; --help lists them",
                _ when options.SceneFile != null => "only one scene file can be opened",
                _ => (options.SceneFile = args[i]) == "" ? "the name of the scene file is empty" : null,
            };
            if (error != null) return (options, error);

            string? Switch(Func<bool> set) => value == null && set() ? null : $"{name} takes no value";
        }
        if (options is { ExternalHost: true, SceneFile: not null }) return (options, "with --host, the host opens the scene files");
        if (options is { ExternalHost: true, LabEntry: not null }) return (options, "--lab needs the built-in host");
        var conflict = options.Script && options.ExternalHost;
        return (options, conflict ? "--script and --host exclude each other; both read commands from standard input" : null);
    }

    string? ReadLabEntry(string name)
    {
        LabEntry = name;
        return name is "" or "list" || Lab.Find(name) != null ? null : $"the lab has no entry {name}; --lab list prints the names";
    }

    string? ReadSize(string? text)
    {
        if (text?.Split('x') is [var w, var h] && ParseLength(w) is { } width && ParseLength(h) is { } height)
        {
            Width = width;
            Height = height;
            return null;
        }
        return $"--size needs width and height in pixels, like 1280x800{(text == null ? "" : $", not {text}")}";
    }

    static int? ParseLength(string text) =>
        int.TryParse(text, NumberStyles.None, CultureInfo.InvariantCulture, out var px) && px is >= 64 and <= MaxSizePx ? px : null;
}
