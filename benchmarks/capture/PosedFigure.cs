using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix3;
using static Tovix.Platform.HumanBone;

namespace Tovix.Benchmarks;

/// <summary>A figure that can take the library poses, and others that are made from them by moving the hands and the trunk.</summary>
sealed class PosedFigure(ArchiveActor actor)
{
    const string Library = "basic";

    static readonly Vector3 HeadMiddle = new(0, 0.07f, 0.02f);

    public ArchiveActor Actor => actor;

    Humanoid Figure => actor.rig.Figure;

    public HumanPose LibraryPose(string name)
    {
        BenchHost.Send(Method.PlayPose, new PlayPose
        {
            Id = Library,
            Path = $"pose/ch/movable/{Library}",
            Pose = name,
            Type = PlayPose.Types.PoseType.Body,
            Actors = { actor.index },
        });
        BenchHost.Frame();
        return actor.rig.GetHumanPose();
    }

    public void Show(HumanPose pose)
    {
        actor.rig.SetHumanPose(pose);
        BenchHost.Frame();   // twisting and stretching parts follow their bones
    }

    /// <summary>Tilts and turns the trunk. The legs stay, and the head takes half of the tilt back.</summary>
    public void Lean(float forwards, float sideways, float turn)
    {
        var lean = Quaternion.Normalize(AboutFigure(Vector3.UnitX, forwards) * AboutFigure(Vector3.UnitZ, sideways));
        var thighs = new[] { LeftUpperLeg, RightUpperLeg }.Select(Bone).ToArray();
        var before = Array.ConvertAll(thighs, static thigh => thigh.Rotation);
        Turn(Hips, lean);
        for (var i = 0; i < thighs.Length; i++) thighs[i].Rotation = before[i];
        Turn(Spine, AboutFigure(Vector3.UnitY, -turn / 2));
        Turn(UpperChest, AboutFigure(Vector3.UnitY, -turn / 2));
        Turn(Head, Quaternion.Slerp(Quaternion.Identity, Quaternion.Conjugate(lean), 0.5f));
    }

    /// <summary>Turns a thigh forwards and outwards, and bends the knee further.</summary>
    public void MoveLeg(bool isLeft, float forwards, float outwards, float bend)
    {
        var side = isLeft ? 0 : 1;
        Turn(LeftUpperLeg + side, AboutFigure(Vector3.UnitX, -forwards) * AboutFigure(Vector3.UnitY, isLeft ? -outwards : outwards));
        Turn(LeftLowerLeg + side, AboutFigure(Vector3.UnitX, bend));
    }

    /// <summary>Lays the whole figure down.</summary>
    public void Lie(float aboutX, float aboutZ)
    {
        Turn(Hips, AboutFigure(Vector3.UnitX, aboutX) * AboutFigure(Vector3.UnitZ, aboutZ));
        var hips = Bone(Hips);
        hips.Position = hips.Position with { Y = actor.Transform.Position.Y + 0.2f };
    }

    /// <summary>
    /// Puts a hand somewhere relative to the middle of the shoulders: outwards on its own side, up and forwards, in lengths of the arm.
    /// </summary>
    /// <param name="elbow">Where the elbow points, in the same axes.</param>
    public void PlaceHand(bool isLeft, Vector3 hand, Vector3 elbow)
    {
        var side = isLeft ? 0 : 1;
        var upperArm = Bone(LeftUpperArm + side);
        var shoulders = (Bone(LeftUpperArm).Position + Bone(RightUpperArm).Position) / 2;
        var outwards = Maths.Normal(upperArm.Position - shoulders);
        var up = Maths.Normal(shoulders - (Bone(LeftUpperLeg).Position + Bone(RightUpperLeg).Position) / 2);
        var forwards = Maths.Normal(Vector3.Cross(isLeft ? up : -up, outwards));
        up = Vector3.Cross(isLeft ? outwards : -outwards, forwards);
        var armLength = Vector3.Distance(upperArm.Position, Bone(LeftLowerArm + side).Position)
            + Vector3.Distance(Bone(LeftLowerArm + side).Position, Bone(LeftHand + side).Position);
        ArmReach.Solve(Figure, LeftUpperArm + side, shoulders + InWorld(hand) * armLength, InWorld(elbow));

        Vector3 InWorld(Vector3 inTrunk) => outwards * inTrunk.X + up * inTrunk.Y + forwards * inTrunk.Z;
    }

    /// <summary>Puts the right hand on the head. All vectors are relative to the head.</summary>
    /// <param name="from">The side of the head on which the wrist is.</param>
    /// <param name="fingers">The place that the fingers point at.</param>
    /// <param name="gap">How near the hand comes, in metres.</param>
    public void TouchHead(Vector3 from, Vector3 fingers, Vector3 elbow, float gap = 0.01f)
    {
        var head = Bone(Head);
        var middle = head.ToWorld(HeadMiddle);
        for (var distance = 0.35f; distance > 0.1f; distance -= 0.01f)
        {
            ArmReach.Solve(Figure, RightUpperArm, middle + InWorld(from) * distance, InWorld(elbow));
            ArmReach.Point(Bone(RightHand), Bone(RightMiddleProximal), head.ToWorld(fingers) - Bone(RightHand).Position);
            if (FigureSkin.Gap(actor, RightHand, Head) < gap) return;
        }

        Vector3 InWorld(Vector3 inHead) => Maths.Normal(Vector3.Transform(inHead, head.Rotation));
    }

    Transform Bone(HumanBone bone) => Figure.Bone(bone)!;

    void Turn(HumanBone bone, Quaternion inWorld) => Bone(bone).Rotation = Quaternion.Normalize(inWorld * Bone(bone).Rotation);

    Quaternion AboutFigure(Vector3 axis, float degrees) => Maths.AngleAxis(degrees, Vector3.Transform(axis, actor.Transform.Rotation));
}
