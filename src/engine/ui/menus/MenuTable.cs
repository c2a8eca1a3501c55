using Tovix3;

namespace RuruzAdi;

/// <summary>
/// The first rows of a menu bar as text: a line for each kind of selection, a cell for each button. A cell is a caption,
/// or "caption type/state" with the numbers of <see cref="ButtonType"/> and <see cref="ButtonState"/>.
/// </summary>
sealed class MenuTable
{
    readonly Dictionary<ObjType, ButtonParams[]> rows = [];

    /// <param name="text">The table.</param>
    /// <param name="clicked">Posted by every button, with its caption.</param>
    /// <param name="usual">What a cell without numbers is.</param>
    public MenuTable(string text, IWidgetKey clicked, (ButtonType Type, ButtonState State) usual = default)
    {
        foreach (var line in text.Split('\n', StringSplitOptions.TrimEntries | StringSplitOptions.RemoveEmptyEntries))
        {
            var cells = line.Split('|', StringSplitOptions.TrimEntries);
            rows.Add(Enum.Parse<ObjType>(cells[0]), [.. cells.Skip(1).Select(Read)]);
        }

        ButtonParams Read(string cell)
        {
            var (name, type, state) = (cell, usual.Type, usual.State);
            if (cell.LastIndexOf(' ') is > 0 and var gap)   // captions have slashes too, but no spaces
                (name, type, state) = (cell[..gap], (ButtonType)(cell[gap + 1] - '0'), (ButtonState)(cell[gap + 3] - '0'));
            return new(name, type, state, newEvent: clicked, eventParms: name);
        }
    }

    /// <summary>Fresh records, so that a change for one display does not stick. Empty for kinds without a row.</summary>
    public List<ButtonParams> this[ObjType type] => [.. rows.GetValueOrDefault(type, [])];
}
