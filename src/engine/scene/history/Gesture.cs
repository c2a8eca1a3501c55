using Tovix.Platform;

namespace Tovix3;

/// <summary>
/// An edit that the user may still go on with. The drag of a slider sends many commands, and so does a typed number. A new object may
/// follow the pointer before it is dropped.
/// </summary>
sealed class Gesture
{
    readonly int press = Input.PressCount;

    public bool IsRunning => UiEvents.Editing || InputCom.Get.isGrabObj || ModelSublineCom.Get.isTransforming
        || Input.IsPointerDown && Input.PressCount == press;
}
