using Tovix3;
using static Tovix3.CopyObject.Types;
using static Tovix3.Native.NativeBridge;

namespace RuruzAdi;

/// <summary>Copies of an object or of its properties.</summary>
public sealed class TopMenuCopyInfo
{
    public static readonly EventKey<bool, object> evtKey = new("MAIN_UI_ON_COPY_EVENT");

    public TopMenuCopyInfo() => EventManager.AddEventListener(evtKey, static (bool _, object label) => Send(Method.CopyObject, new CopyObject
    {
        OperType = label switch { "复制自己" => OperType.CopySelf, "复制属性" => OperType.CopyProperty, _ => OperType.Null },
    }));
}
