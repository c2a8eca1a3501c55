using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>The bones of a figure, to be turned one by one.</summary>
public sealed class FKComponet : Component
{
    /// <summary>About as large as the upper arm is long, which holds for stylised figures too.</summary>
    public Bounds GetHeadBounds()
    {
        if (Object.Above<Humanoid>() is not { } body || body.Bone(HumanBone.Head) is not { } head) return Bounds.Around(Transform.Position, Vector3.Zero);
        var arm = Place(HumanBone.LeftUpperArm) - Place(HumanBone.LeftLowerArm);
        var up = Maths.Normal(head.Position - Place(HumanBone.Neck));
        return Bounds.Around(head.Position + up * (0.3f * arm.Length()), Vector3.Abs(arm));

        Vector3 Place(HumanBone bone) => body.Bone(bone)?.Position ?? head.Position;
    }
}
