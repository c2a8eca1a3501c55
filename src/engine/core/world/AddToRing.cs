using Tovix.Platform;

namespace VuVOD;

/// <summary>Registers its object as an entity. For objects that are part of a scene from the start.</summary>
public sealed class AddToRing : Component
{
    protected override void Created() => Ring.Get.AddGoEntity(Object);
}
