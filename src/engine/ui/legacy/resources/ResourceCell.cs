using Tovix.Platform;

namespace RuruzAdi;

/// <summary>A button that stands for a record of the catalogue.</summary>
public sealed class ResourceCell : Component
{
    public ResObject? resObjtect { get; set; }
    public Action? onClick { get; set; }

    /// <summary>Makes <see cref="onClick"/> the button's only listener. Call it whenever the cell is reused.</summary>
    public void OnSetData()
    {
        var button = Get<PushButton>()!;
        button.DropListeners();
        button.Clicked += onClick;
    }
}
