/*
 * Holds, as static data, where the buttons lie on each drawing and how the drawing is framed. The
 * Spot arrays are put together by Joint, Digit and Pads, and the public Diagram records combine
 * them with a drawing, a centre and a scale. Positions are in the drawing's units with y pointing
 * down; where both sides are shown, x = 0 is the midline and positive x is the figure's left.
 * Static fields are initialised from top to bottom, so an array must stand above the diagrams that
 * use it.
 */
using Tovix3;

namespace RuruzAdi;

/// <summary>The diagrams of the control panel. In a name, "*" stands for Left and Right.</summary>
static class Diagrams
{
    /// <summary>
    /// The names must equal the keys under which ControlPanelMainView.Init registers its views, and
    /// the character 右 in a name is what selects the right side there.
    /// </summary>
    static readonly Spot[] Links =
    [
        new("切换至左手掌", new(33.5f, 113), BodySide.Left, "左手"),
        new("切换至右手掌", new(-33.5f, 113), BodySide.Right, "右手"),
        new("切换至左脚掌", new(29, 175), BodySide.Left, "左脚"),
        new("切换至右脚掌", new(-29, 175), BodySide.Right, "右脚"),
    ];

    static readonly Spot[] Handles =
    [
        .. Joint("Head", 0, 5), .. Joint("Spine", 0, 31), .. Joint("Patpat", 0, 73), .. Joint("Body", 0, 85),
        .. Joint("*Shoulder", 17, 35), .. Joint("*ArmBend", 25.4f, 64), .. Joint("*Hand", 33.6f, 87),
        .. Joint("*LegThigh", 10.5f, 90), .. Joint("*LegBend", 9.5f, 128.5f), .. Joint("*Foot", 9, 167),
        .. Joint("*Heel", 4.2f, 175), .. Joint("*Toe", 13.5f, 179),
    ];

    /// <summary>
    /// Bones and handles can share a name but not a place: "Spine" lies at y = 73 here and at y =
    /// 31 in Handles. Do not swap entries between the two arrays.
    /// </summary>
    static readonly Spot[] Bones =
    [
        .. Joint("Head", 0, 5), .. Joint("Neck", 0, 28), .. Joint("Spine2", 0, 46), .. Joint("Spine1", 0, 60), .. Joint("Spine", 0, 73),
        .. Joint("Hips", 0, 85), .. Joint("*Shoulder", 9, 32), .. Joint("*Arm", 19, 37), .. Joint("*ForeArm", 25.4f, 64),
        .. Joint("*Hand", 33.6f, 87), .. Joint("*UpLeg", 10.5f, 90), .. Joint("*Leg", 9.5f, 128.5f), .. Joint("*Foot", 9, 167),
        .. Joint("*ToeBase", 10.2f, 177),
    ];

    // The handles at the fingertips are numbered in the rig's order, in which the little finger precedes the ring finger.
    static readonly Spot[] Fingers =
    [
        .. Digit("Thumb", (-25, 167), (-51, 140), (-68, 114)), new("Finger0", new(-86.5f, 88.5f), BodySide.Right),
        .. Digit("Index", (-22, 101), (-31, 61), (-36.5f, 37)), new("Finger1", new(-42.3f, 8.5f), BodySide.Right),
        .. Digit("Middle", (0, 98), (0, 54), (0, 26)), new("Finger2", new(0, -4.5f), BodySide.Right),
        .. Digit("Pincky", (37, 113), (50, 82), (57, 64)), new("Finger3", new(65, 38.5f), BodySide.Right),
        .. Digit("Ring", (20, 103), (27, 62), (31, 36)), new("Finger4", new(34.8f, 6.5f), BodySide.Right),
    ];

    /// <summary>
    /// The joints of a toe run from its base to its tip, so y falls as the number rises: Index1 is
    /// at 64 and Index3 at 21.
    /// </summary>
    static readonly Spot[] Toes =
    [
        .. Digit("ExtraFinger", (-28, 70), (-27.5f, 47), (-27.5f, 27)),
        .. Digit("Index", (-4, 64), (-2.5f, 39), (-2, 21)),
        .. Digit("Middle", (12, 69), (15, 45), (16, 28)),
        .. Digit("Ring", (26, 77), (30.5f, 55), (32, 39)),
        .. Digit("Pincky", (40, 88), (44, 71), (46, 56)),
    ];

    // A pad's name is the number of its blend shape in the table "shape_config". The arrow is the direction in which it is dragged.
    static readonly Spot[] EyePads =
    [
        .. Pads(1, "挑眉↑", (121, 68), (44, 89)), .. Pads(3, "皱眉↓", (121, 95), (54, 99)),
        .. Pads(7, "睁眼↑", (121, 122), (50, 114)), .. Pads(5, "闭眼↓", (121, 149), (39, 124)),
    ];

    /// <summary>
    /// Pads(10) also takes number 11 and Pads(12) takes 13, which leaves 9, 14, 15 and 16 for the
    /// shapes without sides. Those four stand 36 apart at y = 254, inside the fade-out of Mouth,
    /// but their leader lines keep full strength because DiagramPainter draws them after fading.
    /// </summary>
    static readonly Spot[] MouthPads =
    [
        .. Pads(10, "微笑↑", (84, 170), (29, 178)), .. Pads(12, "撇嘴↓", (84, 198), (28, 186)),
        new("16", new(-54, 254), BodySide.Middle, "鼓腮↑", new(-44, 198)),
        new("14", new(-18, 254), BodySide.Middle, "嘟嘴↑", new(-7, 187)),
        new("9", new(18, 254), BodySide.Middle, "张嘴↓", new(3, 216)),
        new("15", new(54, 254), BodySide.Middle, "咧嘴↑", new(14, 186)),
    ];

    /// <summary>
    /// Root is offered here and not in PoseMix. All three body diagrams get their framing from
    /// Body, so the figure keeps its place and size from one to the next.
    /// </summary>
    public static readonly Diagram IK = Body([.. Handles, .. Joint("Root", 0, 187), .. Links]);
    public static readonly Diagram FK = Body([.. Bones, .. Links]);
    public static readonly Diagram PoseMix = Body([.. Handles, .. Links]);

    /// <summary>
    /// Data for the right hand serves for the left as well: with Side set to Left, Diagram.ToView
    /// and DiagramPainter both flip x. The fade leaves the drawing opaque down to y = 198 and
    /// invisible from 232, so the wrist has no hard end.
    /// </summary>
    public static readonly Diagram Hand = new(Drawings.Hand, BodySide.Right, new(-10, 108), 2.7f, Fingers)
    {
        Softness = 2.2f,
        FadeOut = (198, 232),
    };

    /// <summary>
    /// ToView subtracts the centre, scales and turns y upwards. Index3 at (-2, 21) becomes (-6 *
    /// 2.85, 103 * 2.85), which is 17.1 left of the middle and 293.55 above it.
    /// </summary>
    public static readonly Diagram Foot = new(Drawings.Foot, BodySide.Right, new(4, 124), 2.85f, Toes)
    {
        Softness = 2.2f,
        FadeOut = (212, 252),
    };

    public static readonly Diagram Head = new(Drawings.Head, BodySide.Middle, new(0, 136), 1.92f, EyePads)
    {
        Softness = 3.2f,
        FadeOut = (240, 280),
    };

    /// <summary>
    /// A closer view of the same head: the drawing, side and softness are taken over from Head,
    /// which must therefore be initialised first. The added FadeIn hides what lies above y = 122
    /// and is fully opaque from 146 on.
    /// </summary>
    public static readonly Diagram Mouth = Head with
    {
        Centre = new(0, 178),
        Scale = 2.75f,
        Spots = MouthPads,
        FadeIn = (122, 146),
        FadeOut = (228, 262),
    };

    static Diagram Body(Spot[] spots) => new(Drawings.Body, BodySide.Middle, new(0, 89), 3.95f, spots) { Softness = 0.75f };

    static Spot[] Joint(string name, float x, float y)
    {
        // A joint on the midline gives one spot. Any other gives a pair, so its name needs the
        // "*", or both spots would have the same name: Joint("*Foot", 9, 167) makes LeftFoot at x
        // = 9 and RightFoot as its mirror image.
        if (x == 0) return [new(name, new(x, y), BodySide.Middle)];
        var left = new Spot(name.Replace("*", "Left"), new(x, y), BodySide.Left);
        return [left, left.Mirrored(name.Replace("*", "Right"), BodySide.Right)];
    }

    /// <summary>
    /// Numbers the joints from 1 in the order given, so Digit("Thumb", ...) with three joints
    /// yields Thumb1 to Thumb3.
    /// </summary>
    static IEnumerable<Spot> Digit(string name, params (float X, float Y)[] joints) =>
        joints.Select((joint, i) => new Spot($"{name}{i + 1}", new(joint.X, joint.Y), BodySide.Right));

    /// <summary>The pads of a shape that has a left and a right version, with consecutive numbers.</summary>
    static Spot[] Pads(int leftNumber, string caption, (float X, float Y) position, (float X, float Y) target)
    {
        // The right version takes the next number: Pads(7, ...) makes "7" for the left and "8" for
        // the right. A caller must therefore leave leftNumber + 1 free.
        var left = new Spot($"{leftNumber}", new(position.X, position.Y), BodySide.Left, caption, new(target.X, target.Y));
        return [left, left.Mirrored($"{leftNumber + 1}", BodySide.Right)];
    }
}
