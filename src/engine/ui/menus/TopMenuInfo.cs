using Tovix3;

namespace RuruzAdi;

/// <summary>The first row of the top bar, for each kind of selection.</summary>
public sealed class TopMenuInfo
{
    /// <summary>Fresh records: the caller may change them.</summary>
    public List<ButtonParams> GetInfo(ObjType type) => [];

    public void OnBtnClick(ObjType selected, object label, bool isOn) { }
}
