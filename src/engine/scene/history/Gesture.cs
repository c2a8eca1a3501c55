using Tovix.Platform;

namespace Tovix3;

/// <summary>
/// An edit that the user may still go on with. The drag of a slider sends many commands, and so does a typed number. A new object may
/// follow the pointer before it is dropped.
/// </summary>
/// <param name="isByHost">Whether a host has begun it. It is then no part of the text that somebody may be typing.</param>
sealed class Gesture(bool isByHost)
{
    readonly int press = Input.PressCount;
    readonly object? typed = isByHost ? null : UiEvents.TypedStep;

    /// <summary>Whether the user has gone on to type the next step of a text.</summary>
    public bool IsEarlierText => typed != null && UiEvents.TypedStep is { } now && now != typed;

    public bool IsRunning => typed != null && typed == UiEvents.TypedStep || InputCom.Get.isGrabObj || ModelSublineCom.Get.isTransforming
        || Input.IsPointerDown && Input.PressCount == press;
}
