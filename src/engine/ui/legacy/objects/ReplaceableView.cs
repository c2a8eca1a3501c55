using Tovix.Platform;
using Tovix3;

namespace RuruzAdi;

/// <summary>The toolbar of an object that can be replaced with a download from the catalogue.</summary>
public abstract class ReplaceableView : ObjectView
{
    protected override void TurnedOff() => VerticalLayoutView.SetHide();
}
