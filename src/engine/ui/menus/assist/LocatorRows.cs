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
        On(selectKey, static (isOn, nodeIndex) =>
        {
            if (isOn) Send(Method.SelectObject, new SelectObject { Object = nodeIndex });
        });
    }

    public void Open()
    {
        Bottom.Open(3, true, static () => Row(locateKey, Branch("新建定位")));
        Bottom.Open(4, true, List);
    }

    void Add()
    {
        Send(Method.OperLocator, new OperLocator { OperType = OperLocator.Types.OperType.Add });
        AfterCommands("UpdateLocatorListShow", Open);   // the selected locator has brought its own rows
    }

    static ButtonParams[]? List() => LocatorCom.Get.GetNodes() is not [_, ..] nodes ? null :
        [.. nodes.Select(static (node, i) => SmallPush($"定位器{i}").Posts(selectKey, node.Object))];
}
