namespace RuruzAdi;

/// <summary>Materials of a figure.</summary>
public sealed class BottomMenuMaterialInfo
{
    public static readonly EventKey<bool, object> evtKey = new("BOTTOMMENU_MATERIAL_EVENT");
}
