using Tovix3;

namespace RuruzAdi;

/// <summary>The first row of the bottom bar, for each kind of selection.</summary>
public sealed class BottomMenuInfo
{
    /// <summary>Fresh records: the caller may change them.</summary>
    public List<ButtonParams> GetInfo(ObjType type) => [];

    public void OnBtnClick(ObjType selected, object label, bool isOn) { }

    public void RefreshLightPanel() { }
    public void OpenCameraPanel() { }
}
