/*
 * Turns a click in the copy row, which TopMenuInfo opens, into a CopyObject request chosen by the
 * button's label; an unknown label still sends one, with OperType.Null.
 */
using Tovix3;
using static Tovix3.CopyObject.Types;

namespace RuruzAdi;

/// <summary>Copies the selected object or its properties.</summary>
public sealed class TopMenuCopyInfo : Menu
{
    public static readonly ClickKey<string> evtKey = new("MAIN_UI_ON_COPY_EVENT");

    public TopMenuCopyInfo()
    {
        On(evtKey, static (_, label) => Send(Method.CopyObject, new CopyObject
        {
            OperType = label switch
            {
                "复制自己" => OperType.CopySelf,
                "复制属性" => OperType.CopyProperty,
                _ => OperType.Null,
            },
        }));
    }
}
