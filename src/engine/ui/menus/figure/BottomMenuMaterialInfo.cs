namespace RuruzAdi;

/// <summary>Placeholder: the keys of the menu for materials.</summary>
public sealed class BottomMenuMaterialInfo : Menu
{
    public static readonly ClickKey<string> evtKey = new("BOTTOMMENU_MATERIAL_EVENT");
}
