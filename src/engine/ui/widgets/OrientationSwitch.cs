using Tovix.Platform;
using Tovix3;
using static Tovix3.SetScreenOrientation.Types;

namespace RuruzAdi;

/// <summary>Asks for landscape and portrait in turn, starting with landscape, whatever the window's actual shape is.</summary>
sealed class OrientationSwitch
{
    bool isPortrait = true;

    public void Turn()
    {
        Log.Info("横竖屏切换：" + (Window.SizePx.Y > Window.SizePx.X ? "Portrait" : "Landscape"));
        var wanted = isPortrait ? OrientationType.Landscape : OrientationType.Portrait;
        Menu.Send(Method.SetScreenOrientation, new SetScreenOrientation { OriType = wanted });
        isPortrait = !isPortrait;
    }
}
