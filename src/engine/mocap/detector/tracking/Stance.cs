using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi.Vision;

/// <summary>
/// Corrects the depths of somebody who stands. Seen from the front, a squat and a lean look like short legs and like a camera that looks
/// down; in a photograph, people nearly always stand upright.
/// </summary>
static class Stance
{
    const float MaxLeanOfCamera = 25 * Maths.Radians;
    // The angle at the knee, as the picture shows it.
    const float LooksStraight = 15 * Maths.Radians;
    const float LooksBent = 35 * Maths.Radians;
    // How far the knee is before the line from the hip to the foot, in lengths of the leg.
    const float HardlyBent = 0.2f;
    const float SurelyBent = 0.3f;
    const float ShareOfTrunk = 0.4f;   // from the hips to the chest, where the centre of mass is
    const float UprightLegs = 0.7f;   // how high the hip is above the foot, relative to their distance
    const float LevelFeet = 0.12f;   // in lengths of the leg

    /// <summary>Stretches legs that look straight, unless they are bent as those of somebody who sits.</summary>
    public static void StraightenLegs(KeyPoint[] points, Vector3[] joints)
    {
        for (var hip = LinkModel.Hip; hip < LinkModel.Knee; hip++)
        {
            var (knee, ankle) = (hip + 2, hip + 4);
            if (!points[knee].IsVisible || !points[ankle].IsVisible) continue;
            if (!IsUpright(joints[hip], joints[ankle])) continue;
            var thigh = joints[knee] - joints[hip];
            var shin = joints[ankle] - joints[knee];
            var share = thigh.AsVector2().Length() / MathF.Max(1, thigh.AsVector2().Length() + shin.AsVector2().Length());
            var straight = float.Lerp(joints[hip].Z, joints[ankle].Z, share);
            var offset = MathF.Abs(joints[knee].Z - straight) / (thigh.Length() + shin.Length());
            var bend = BendInPicture(joints, hip);
            var sureness = (1 - Maths.SmoothStep(LooksStraight, LooksBent, bend)) * (1 - Maths.SmoothStep(HardlyBent, SurelyBent, offset));
            joints[knee].Z = float.Lerp(joints[knee].Z, straight, sureness);
        }
    }

    /// <summary>
    /// Without feet in the picture, a trunk that leans back a little belongs to somebody who stands, and at whom the camera looks up.
    /// </summary>
    /// <returns>The lean in radians, which is negative, or 0.</returns>
    public static float StraightenTrunk(KeyPoint[] points, Vector3[] joints)
    {
        if (SeesFoot(points)) return 0;
        var toChest = Middle(joints, LinkModel.Shoulder) - Middle(joints, LinkModel.Hip);
        var lean = MathF.Atan2(-toChest.Z, -toChest.Y);
        if (lean is >= 0 or < -MaxLeanOfCamera) return 0;
        // The arms keep their directions: they are seen better than the hips.
        for (var i = LinkModel.Hip; i < joints.Length; i++) joints[i].Z += toChest.Z;
        return lean;
    }

    /// <summary>How far the camera looks down or up, so that somebody who stands does not fall over.</summary>
    public static float LeanOfCamera(KeyPoint[] points, Vector3[] joints)
    {
        if (!SeesFoot(points)) return 0;
        var hips = Middle(joints, LinkModel.Hip);
        var chest = Middle(joints, LinkModel.Shoulder);
        var feet = Middle(joints, LinkModel.Ankle);
        var trunk = Lean(hips, chest);
        var legs = Lean(feet, hips);
        if (MathF.Abs(legs) > MaxLeanOfCamera) return 0;
        if (IsStanding()) return Lean(feet, Vector3.Lerp(hips, chest, ShareOfTrunk));
        return trunk * legs <= 0 ? 0 : MathF.CopySign(MathF.Min(MathF.Abs(trunk), MathF.Abs(legs)), trunk);

        static float Lean(Vector3 from, Vector3 to) => MathF.Atan2(from.Z - to.Z, from.Y - to.Y);

        bool IsStanding() =>
            IsUpright(hips, feet)
            && MathF.Abs(joints[LinkModel.Ankle].Y - joints[LinkModel.Ankle + 1].Y) < LevelFeet * Vector3.Distance(hips, feet)
            && MathF.Max(BendInPicture(joints, LinkModel.Hip), BendInPicture(joints, LinkModel.Hip + 1)) < LooksBent;
    }

    static bool SeesFoot(KeyPoint[] points) => points[LinkModel.Ankle].IsVisible || points[LinkModel.Ankle + 1].IsVisible;

    static Vector3 Middle(Vector3[] joints, int left) => (joints[left] + joints[left + 1]) / 2;

    static bool IsUpright(Vector3 hip, Vector3 foot) => foot.Y - hip.Y > UprightLegs * Vector3.Distance(hip, foot);

    static float BendInPicture(Vector3[] joints, int hip)
    {
        var thigh = (joints[hip + 2] - joints[hip]).AsVector2();
        var shin = (joints[hip + 4] - joints[hip + 2]).AsVector2();
        return MathF.Abs(MathF.Atan2(thigh.X * shin.Y - thigh.Y * shin.X, Vector2.Dot(thigh, shin)));
    }
}
