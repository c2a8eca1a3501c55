using Tovix.Platform;

namespace Tovix.Content;

/// <summary>A figure in a pose, alone or in one role of a pair. All actors of a figure share its skeleton.</summary>
class PosedActor(string id, HumanPose pose, RoleDesign? role = null)
{
    public PosedFigure Figure { get; } = PosedFigure.Get(id);
    public HumanPose Pose => pose;

    /// <summary>Names the points of the skin. Not the figure, as both figures of a pair can be the same.</summary>
    public string Name => role?.Role ?? id;

    public SkinPoint[] Skin(int[]? vertices = null)
    {
        Figure.Pose(pose, role);
        return Figure.Skin(Name, vertices);
    }

    public float Clearance() => SkinContact.Clearance(Skin());
}
