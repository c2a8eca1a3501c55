using RuruzAdi;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

/// <summary>The menus by themselves: what they put on the bars.</summary>
public sealed class MenuTests : EngineTest
{
    /// <summary>
    /// menus.txt has every row that the two bars can show: row, label, type, state, key, parameter. After a change that is
    /// meant, take over the lines that this test writes beside the file in its output folder.
    /// </summary>
    [Fact]
    public void Every_row_is_as_approved() => Run(() =>
    {
        var (rows, opening) = (new List<string>(), "");
        IDisposable[] listeners =
        [
            EventManager.AddEventListener(UIEvent.MAIN_UI_ADD_ROW_TOP, (int row, object data) => Opened("top", row, data)),
            EventManager.AddEventListener(UIEvent.MAIN_UI_REFRESH_ROW_BOTTOM, (int row, object data) => Opened("bottom", row, data)),
            EventManager.AddEventListener(UIEvent.MAIN_UI_ADD_ROW_BOTTOM, (int row, ButtonParams[] data) => Opened("bottom", row, data)),
            EventManager.AddEventListener(UIEvent.MAIN_UI_REFESH_BOTTOM_SECOND, (bool _, ButtonParams[] data) => Opened("bottom", 1, data)),
        ];
        var (top, bottom) = (new TopMenuInfo(), new BottomMenuInfo());
        foreach (var type in Enum.GetValues<ObjType>())
        {
            Walk($"{type}, top 0", top.GetInfo(type), (label, on) => top.OnBtnClick(type, label, on));
            Walk($"{type}, bottom 0", bottom.GetInfo(type), (label, on) => bottom.OnBtnClick(type, label, on));
        }
        foreach (var listener in listeners) listener.Dispose();
        Frames(10);   // what the buttons asked for must not reach the next test

        var now = string.Join("\n", rows.Distinct());   // many kinds share their second rows
        var path = Path.Combine(AppContext.BaseDirectory, "menus.txt");
        var approved = File.ReadAllText(path).ReplaceLineEndings("\n");
        if (now != approved) File.WriteAllText(path + ".new", now);
        Assert.Equal(approved, now);

        void Walk(string name, List<ButtonParams> row, Action<object, bool> click)
        {
            if (row.Count > 0) Note(name, row);
            foreach (var button in row.Where(static b => b.beginState != ButtonState.Disable && !IsForAll(b)))
            {
                opening = button.name!;
                click(button.eventParms!, true);
                click(button.eventParms!, false);
            }
        }

        void Opened(string bar, int row, object data)
        {
            if (data is ButtonParams[] buttons) Note($"{opening} opens {bar} {row}", buttons.Where(static b => !IsOfTheScene(b)));
        }

        void Note(string row, IEnumerable<ButtonParams> buttons) => rows.Add(string.Concat(buttons.Select(b =>
            $"{row}, {b.name}, {b.type}, {(IsForAll(b) ? "-" : b.beginState)}, {b.newEvent?.Name ?? "-"}, {b.eventParms ?? "-"}\n")));
    });

    // Cameras and lights, told by their numbers.
    static bool IsOfTheScene(ButtonParams button) => int.TryParse(button.eventParms as string, out _);

    // They switch the whole interface, which may run in this process, and show how that stands.
    static bool IsForAll(ButtonParams button) => button.name is "显示UI" or "关闭浮动/显示浮动" or "沿用观看";

    [Fact]
    public void Records_are_fresh_so_a_lock_does_not_stick() => Run(() =>
    {
        var menu = new BottomMenuInfo();
        var row = menu.GetInfo(ObjType.Actor);
        row[0] = row[0] with { beginState = ButtonState.Disable };
        Assert.Equal(ButtonState.UnSelected, menu.GetInfo(ObjType.Actor)[0].beginState);
        Assert.Empty(menu.GetInfo(ObjType.Adsorb));
    });
}
