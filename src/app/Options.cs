using System.Globalization;

namespace Tovix.App;

/// <summary>What the command line says.</summary>
sealed record Options
{
    public const string Help = """
        tovix: pose figures, set props, lights and cameras around them, take pictures.

          (no option)       the editor window
          --offscreen       no window; everything is drawn all the same
          --size 1280x800   size of the window, or of the picture without one
          --data DIR        where scenes and settings are kept
          --host stdio      another program is the host: commands and answers as lines
          --script          the program stays its own host, reads the same lines, and prints every answer
          --gallery         shows every control of the interface in every state
          --help            this text

        """;

    const int LargestPx = 16384;

    public bool Offscreen { get; private set; }
    public bool Script { get; private set; }
    /// <summary>Another program owns projects and files; it talks over standard input and output.</summary>
    public bool HostIsOutside { get; private set; }
    public bool Gallery { get; private set; }
    public bool WantsHelp { get; private set; }
    public int Width { get; private set; } = 1280;
    public int Height { get; private set; } = 800;
    public string? Data { get; private set; }

    public bool ReadsLines => Script || HostIsOutside;

    /// <summary>The options, or one line that says what is wrong.</summary>
    public static (Options Options, string? Wrong) Read(string[] args)
    {
        var options = new Options();
        for (var i = 0; i < args.Length; i++)
        {
            // "--size=1x1" is as good as "--size 1x1".
            var (name, value) = args[i].Split('=', 2) is [var left, var right] ? (left, right) : (args[i], null);
            string? Next() => value ?? (i + 1 < args.Length && !args[i + 1].StartsWith("--") ? args[++i] : null);
            var wrong = name switch
            {
                "--offscreen" => Switch(() => options.Offscreen = true),
                "--script" => Switch(() => options.Script = true),
                "--gallery" => Switch(() => options.Gallery = true),
                "--help" or "-h" => Switch(() => options.WantsHelp = true),
                "--size" => options.ReadSize(Next()),
                "--data" => (options.Data = Next()) is null or "" ? "--data wants a folder" : null,
                "--host" => (options.HostIsOutside = Next() == "stdio") ? null : "--host knows one kind of host: stdio",
                _ => $"{name} is no option; --help lists them",
            };
            if (wrong != null) return (options, wrong);

            string? Switch(Func<bool> set) => value == null && set() ? null : $"{name} takes no value";
        }
        return (options, options.Script && options.HostIsOutside ? "--script and --host exclude each other: a host sends the same lines" : null);
    }

    string? ReadSize(string? text)
    {
        if (text?.Split('x') is [var w, var h] && Side(w) is { } width && Side(h) is { } height)
        {
            (Width, Height) = (width, height);
            return null;
        }
        return $"--size wants width and height in pixels, like 1280x800{(text == null ? "" : $", not {text}")}";
    }

    static int? Side(string text) =>
        int.TryParse(text, NumberStyles.None, CultureInfo.InvariantCulture, out var px) && px is >= 64 and <= LargestPx ? px : null;
}
