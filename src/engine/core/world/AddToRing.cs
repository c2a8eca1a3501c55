using Tovix.Platform;

namespace VuVOD;

/// <summary>For objects that a scene brings along: makes them entities.</summary>
public sealed class AddToRing : Component
{
    protected override void Created() => Ring.Get.AddGoEntity(Object);
}
