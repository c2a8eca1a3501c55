using Tovix3;
using static Tovix3.CopyObject.Types;

namespace RuruzAdi;

/// <summary>Copies the selected object or its properties.</summary>
public sealed class TopMenuCopyInfo : Menu
{
    public static readonly ClickKey<string> evtKey = new("MAIN_UI_ON_COPY_EVENT");

    public TopMenuCopyInfo()
    {
        OnTap(evtKey, "复制自己", static () => Copy(OperType.CopySelf));
        OnTap(evtKey, "复制属性", static () => Copy(OperType.CopyProperty));
    }

    static void Copy(OperType operation) => Send(Method.CopyObject, new CopyObject { OperType = operation });
}
