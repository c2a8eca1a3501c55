using Tovix.Platform;

namespace Tovix.Content;

// The program has components of these names; a package only names them and holds their fields.

/// <summary>The skeleton that poses pass through.</summary>
sealed class StandardSkeleton : Component;

/// <summary>The body, and the stick figure that takes its place in pictures for pose control.</summary>
sealed class AIBones : Component
{
    [Template] public SceneObject? meshRoot, bonesRoot;
}
