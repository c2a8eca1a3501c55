using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

// The parts of the body that panels edit one at a time.
public sealed partial class FKComponet
{
    const float LimbMarginMetres = 0.12f;
    const float HandMarginMetres = 0.03f;
    const float FootMarginMetres = 0.07f;

    // Also while only a part of the body is in the picture, because artists pose in the picture that they have composed.
    public EditedPart Body => new(BoxAround(LimbMarginMetres, animatorBone.Keys), MinSize: 0.25f, MinVisible: 0.3f);

    public EditedPart Face
    {
        get
        {
            var bounds = GetHeadBounds();
            var front = GetBone(HumanBone.Head) is { } head
                ? Vector3.Transform(Vector3.UnitZ, head.Rotation * ik.Figure.Rest(head).Inverse())
                : Transform.Forward;
            return new(Bounds.Around(bounds.Center, new(bounds.Size.Length())), MinSize: 0.4f, Front: front);
        }
    }

    public EditedPart Hand(bool isRight) => Extremity(HandMarginMetres, minSize: 0.35f, isRight
        ? [HumanBone.RightHand, .. Range(HumanBone.RightThumbProximal, HumanBone.RightLittleDistal)]
        : [HumanBone.LeftHand, .. Range(HumanBone.LeftThumbProximal, HumanBone.LeftLittleDistal)]);

    public EditedPart Foot(bool isRight) => Extremity(FootMarginMetres, minSize: 0.6f,
        isRight ? [HumanBone.RightFoot, HumanBone.RightToes] : [HumanBone.LeftFoot, HumanBone.LeftToes]);

    // The margin is there because nearness is measured from one bone, not from the middle of the part.
    EditedPart Extremity(float marginMetres, float minSize, IEnumerable<HumanBone> bones) =>
        new(BoxAround(marginMetres, bones.Select(GetBone).OfType<Transform>()), minSize, MaxMetres: 0.9f * NearMetres);

    static IEnumerable<HumanBone> Range(HumanBone first, HumanBone last) =>
        Enumerable.Range((int)first, last - first + 1).Select(static bone => (HumanBone)bone);

    static Bounds BoxAround(float marginMetres, IEnumerable<Transform> bones)
    {
        var box = Bounds.Of([.. bones.Select(static bone => bone.Position)]);
        return new(box.Min - new Vector3(marginMetres), box.Max + new Vector3(marginMetres));
    }
}
