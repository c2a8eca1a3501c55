using Tovix.Platform;

namespace RuruzAdi;

/// <summary>A panel of tabs that are all closed whenever it is shown.</summary>
public class ScenePanel : BaseSimpleView
{
    public override void OnShow()
    {
        base.OnShow();
        Object.Below<ToggleGroup>()?.Lit?.IsOn = false;
    }
}
