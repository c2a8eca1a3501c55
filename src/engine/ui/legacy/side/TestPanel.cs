/*
 * Offers a focus switch, two lists of sample pages and a screenshot button. Both lists come from
 * Pages, which asks the test harness for its files of one painting type; choosing a file hands it
 * to the harness and posts a scene reset. Without a harness the lists are empty and the focus
 * button only hides the panel.
 */
using Tovix.Platform;
using Tovix3;
using static RuruzAdi.PanelTools;
using static Tovix3.OpenPainting.Types;

namespace RuruzAdi;

/// <summary>Switches the test harness's focus mode and chooses one of its sample pages.</summary>
public sealed class TestPanel : PopupPanel
{
    static TestPanel() => LegacyWindow.RegisterHigh<TestPanel>();

    protected override void Init() => rect.Toolbar("测试",
        Button("聚焦", OnFocusBtnClick),
        ListButton("漫画页", MangaPages, isBelow: true),
        ListButton("插画页", IllustrationPages, isBelow: true),
        Button("截图", SendShot));

    void OnFocusBtnClick()
    {
        OnHide();
        Tovix3TestCom.Get?.ChangeFocusMode();
    }

    static IEnumerable<ListChoice> MangaPages()
    {
        Log.Info("1111");
        return Pages(PaintingType.Manga, "漫");
    }

    static IEnumerable<ListChoice> IllustrationPages() => Pages(PaintingType.Normal, "插");

    static IEnumerable<ListChoice> Pages(PaintingType type, string prefix)
    {
        // This is an iterator, so the harness is looked up when the list is enumerated and not
        // when Pages is called.
        if (Tovix3TestCom.Get is not { } harness) yield break;
        foreach (var key in harness.Get2DTestFileList(type))
        {
            var label = $"{prefix}[{key}]";
            yield return new(label, () =>
            {
                Log.Info("点击 " + label);
                harness.Set2DTestFile(type, key);
                // Posted after the file is set, so that the reset finds the new choice.
                EventManager.Post(MainEvent.SCENE_RESET);
            });
        }
    }

    public void SendShot()
    {
        EventManager.Post(MainEvent.SAVE_SHOT);
        OnHide();
    }
}
