using Tovix.Platform;

namespace RuruzAdi;

/// <summary>Opens a colour board beside its object, and tints its own image with every colour picked there.</summary>
public sealed class UITest : Component
{
    protected override void Created()
    {
        var image = Get<Image>()!;
        ColorBoard.Create(Transform.Parent!, image.Color, color =>
        {
            if (image.Alive()) image.Color = color;
        });
    }
}
