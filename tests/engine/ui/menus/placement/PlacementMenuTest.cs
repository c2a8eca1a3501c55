using System.Numerics;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Tovix3;

namespace Tovix.Tests;

/// <summary>Base of the tests of menus that pick a target in the viewport.</summary>
public abstract class PlacementMenuTest : MenuTest
{
    /// <summary>Longer than the time in which a second tap would make a double tap.</summary>
    const int SingleTapFrames = 30;

    /// <summary>Above the rows that the tests open.</summary>
    protected static readonly Vector3 TargetPlace = new(0.3f, 1.4f, 0.2f);

    /// <summary>Adds a ball to pick, named "target", and a selected chair.</summary>
    protected static (ArchiveProp Chair, ArchiveProp Ball) AddChairAndBall()
    {
        var ball = AddProp("pro/ball", TargetPlace, "target");
        var chair = AddProp("pro/chair", new(-1, 0, 0), "chair");
        Select(chair);
        return (chair, ball);
    }

    protected static void TapInViewport(ArchiveProp prop) => TapInViewport(prop.Object.Below<Renderer>()!.WorldBounds.Center);

    protected static void TapInViewport(Vector3 position)
    {
        var pixel = LayerCom.Get.mainCamera.ToPixel(position);
        Ui.Tap(new(pixel.X, pixel.Y));
        Frames(SingleTapFrames);
        Settle();
    }

    /// <summary>The name that the binding cell of a bottom row shows.</summary>
    protected static string BoundName(int row) => BottomRow(row)!.Combines[0].GetTexts().Single();

    protected static void Move(Transform transform, Vector3 by)
    {
        transform.Position += by;
        Frames(2);
    }
}
