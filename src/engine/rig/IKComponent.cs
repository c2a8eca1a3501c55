using Tovix.Platform;

namespace Tovix3;

/// <summary>The rig of a figure: handles that pull its limbs.</summary>
public sealed class IKComponent : Component
{
    /// <summary>Once a frame while several handles and bones are selected together.</summary>
    public void UpdateIKFK(List<Transform> iks, List<Transform> fks) { }
}

/// <summary>A handle of a figure.</summary>
public sealed class IKCtrl : Component
{
    public IKComponent? ikCore { get; set; }
}

/// <summary>A bone that can be turned by itself.</summary>
public sealed class FKBone : Component
{
    public IKComponent? ik { get; set; }
}
