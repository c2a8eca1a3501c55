namespace RuruzAdi;

/// <summary>Materials of a figure.</summary>
public sealed class BottomMenuMaterialInfo
{
    public const string evtKey = "BOTTOMMENU_MATERIAL_EVENT";
}
