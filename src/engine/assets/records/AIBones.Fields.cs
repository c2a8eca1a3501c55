using Tovix.Platform;

namespace Tovix3;

// The members that a figure's package stores.
public sealed partial class AIBones : Component
{
    [Template] public SceneObject? meshRoot { get; set; }
    [Template] public SceneObject? bonesRoot { get; set; }
}
