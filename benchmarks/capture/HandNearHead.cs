using System.Numerics;
using Tovix.Platform;
using Tovix3;
using static Tovix.Platform.HumanBone;

namespace Tovix.Benchmarks;

/// <summary>A right hand that touches the head, or is only near it, in a picture that ends below the hips.</summary>
sealed record HandNearHead(string Name, bool Touches, Action<PosedFigure> Apply)
{
    const float ClearlyApart = 0.15f;   // Farther than that, only the depth of the arm decides.

    public static readonly HandNearHead[] All =
    [
        Touch("telephone", new(0.6f, -0.6f, 0.4f), new(0.08f, 0.1f, 0), new(0.7f, -1, 0.3f)),
        Touch("chin", new(0.1f, -1, 0.6f), new(0, 0, 0.1f), new(0.2f, -1, 0.3f)),
        Touch("temple", new(0.7f, -0.2f, 0.7f), new(0.05f, 0.13f, 0.05f), new(0.8f, -0.6f, 0.5f)),
        Touch("hair", new(1, 0.5f, 0.1f), new(0, 0.2f, -0.02f), new(1, 0.2f, 0.2f)),
        Raise("greeting", new(0.6f, 0.3f, 0.35f)),
        Raise("small greeting", new(0.55f, 0, 0.4f)),
        Raise("wave", new(0.75f, 0.45f, 0.15f)),
        Raise("wide wave", new(0.95f, 0.55f, 0.1f)),
        Raise("high wave", new(0.6f, 0.85f, 0.15f)),
        Raise("wave at the camera", new(0.35f, 0.25f, 0.8f)),
        Raise("oath", new(0.65f, 0.15f, 0.2f)),
        new("salute", false, static figure =>
            figure.TouchHead(new(0.9f, 0, 0.6f), new(0.06f, 0.13f, 0.06f), new(1, -0.2f, 0.3f), gap: 0.05f)),
    ];

    /// <summary>Shows a figure from the front, down to its hips.</summary>
    public Pixels Photograph(PosedFigure figure, Camera camera)
    {
        figure.LibraryPose("relaxed");
        Apply(figure);
        BenchHost.Frame();
        var rig = figure.Actor.rig;
        var top = rig.GetBindingNode(BonePath.Head)!.Position.Y + 0.3f;
        var bottom = rig.GetBindingNode(BonePath.LeftUpLeg)!.Position.Y;
        var distance = (top - bottom) / 2 / MathF.Tan(Shot.FieldOfView / 2 * Maths.Radians);
        camera.Aim(figure.Actor, rig.GetBindingNode(BonePath.Neck)!.Position with { Y = (top + bottom) / 2 }, distance, degrees: 0);
        return camera.Photograph();
    }

    /// <summary>
    /// How much too far from the head the hand of a figure is that follows the picture, or how much too near if it must not touch the head.
    /// </summary>
    public float Error(ArchiveActor performer, ArchiveActor captured)
    {
        var gap = FigureSkin.Gap(captured, RightHand, Head);
        return Touches ? gap : MathF.Min(FigureSkin.Gap(performer, RightHand, Head), ClearlyApart) - gap;
    }

    /// <summary>See <see cref="PosedFigure.TouchHead"/>.</summary>
    static HandNearHead Touch(string name, Vector3 from, Vector3 fingers, Vector3 elbow) =>
        new(name, true, figure => figure.TouchHead(from, fingers, elbow));

    /// <summary>See <see cref="PosedFigure.PlaceHand"/>.</summary>
    static HandNearHead Raise(string name, Vector3 hand) =>
        new(name, false, figure => figure.PlaceHand(isLeft: false, hand, elbow: new(0.7f, -1, -0.2f)));
}
