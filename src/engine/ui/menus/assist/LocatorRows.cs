using Tovix3;

namespace RuruzAdi;

/// <summary>The assist rows that add a locator and list the existing ones.</summary>
sealed class LocatorRows : Menu
{
    static readonly ClickKey<string> locateKey = new("MAIN_UI_ON_BOTTOMMENU_ASSIST_LOCATE");
    /// <summary>Posted by the locators in the list, with their node index.</summary>
    static readonly ClickKey<int> selectKey = locateKey.With<int>();

    public LocatorRows()
    {
        OnTap(locateKey, "新建定位", Add);
        On(selectKey, static (_, nodeIndex) => Send(Method.SelectObject, new SelectObject { Object = nodeIndex }));
    }

    public void Refresh()
    {
        Bottom.Remove(4);
        Bottom.Refresh(3, Branch("新建定位").Posts(locateKey));
        var locators = LocatorCom.Get.GetNodes();
        if (locators.Count > 0) Bottom.Add(4, [.. locators.Select(static (node, i) => SmallPush($"定位器{i}").Posts(selectKey, node.Object))]);
    }

    // Usually the new locator is selected, and its own menus replace these rows.
    void Add()
    {
        Send(Method.OperLocator, new OperLocator { OperType = OperLocator.Types.OperType.Add });
        AfterCommands("UpdateLocatorListShow", Bottom.WhileOpen(3, Refresh));
    }
}
