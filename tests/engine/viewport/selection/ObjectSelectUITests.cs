/*
 * Taps a quad that carries ObjectSelectUI, checks the id reported to the host, and drags the quad
 * twice.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

public sealed class ObjectSelectUITests : ViewTest
{
    [Fact]
    public void A_click_selects_a_2D_node_and_each_drag_continues_from_the_last() => Run(() =>
    {
        var quad = AssetsCom.Get.CreateQuad("", isTop: true, new(Middle - new Vector2(20), new(40)))!;
        quad.Get<Image>()!.HitTarget = true;
        quad.Add<ObjectSelectUI>();
        Frames(2);
        Tap(Middle);
        Assert.Equal(quad.id, WaitFor<SelectObject>(Method.SelectObject).Object);

        var step = new Vector2(30, -20);
        Drag(Middle, Middle + step);
        Drag(Middle + step, Middle + 2 * step);
        // Two steps of (30, -20) move the corner by (60, -40); a second drag starting from the
        // first place would give half.
        Assert.Equal(0, Vector2.Distance(Middle - new Vector2(20) + 2 * step, quad.Get<QuadComponent>()!.Place.Min), 0.01f);
    });
}
