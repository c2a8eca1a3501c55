using Tovix.Platform;
using static Tovix3.Native.NativeBridge;

namespace Tovix3;

/// <summary>The development keys. Only lab entries add this component: in the editor a stray key must not replace the scene.</summary>
public sealed class HarnessKeys : Component, IUpdate
{
    void IUpdate.Update(in Tick frame)
    {
        if (Input.Pressed(Key.S)) return;
        if (Input.Pressed(Key.Z)) Send(Method.WorldlineCtrl, new WorldlineCtrl { Type = WorldlineCtrl.Types.CtrlType.Pause });
        else if (Input.Pressed(Key.A)) Tovix3TestCom.Get.PreMangaIndex();
        else if (Input.Pressed(Key.C)) Tovix3TestCom.Get.AddMangaIndex();
        else if (Input.Pressed(Key.F)) Tovix3TestCom.Get.ChangeFocusMode();
    }
}
