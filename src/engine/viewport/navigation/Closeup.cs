using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>The part of a figure that a panel edits.</summary>
/// <param name="MinSize">How much of the free area's width or height it has to fill so that it can be grabbed.</param>
/// <param name="MinVisible">How much of it has to be in the picture, and not behind other objects.</param>
/// <param name="MaxMetres">The distance from which its handles are shown.</param>
/// <param name="Front">The direction from which it has to be seen, if that matters.</param>
public readonly record struct EditedPart(
    Bounds Box, float MinSize, float MinVisible = 0.7f, float MaxMetres = float.PositiveInfinity, Vector3? Front = null);

/// <summary>
/// Moves the view to a part of a figure, only if it cannot be edited from where the view is, and no further than needed. Afterwards the
/// view returns, unless the user has moved it since. All of it is in focus meanwhile, because the lens is set for the user's own view.
/// </summary>
public static class Closeup
{
    const float LargestShare = 0.9f;
    const float MaxDegreesFromFront = 70;
    const float MinHeightMetres = 0.4f;   // toes are seen from above

    // Of the part's height, from its middle.
    static readonly float[] sightHeights = [-0.3f, 0, 0.3f];

    // Degrees to turn around the part, and to look down more steeply. The smallest turn comes first.
    static readonly (float Turn, float Pitch)[] turns =
    [
        .. from turn in Enumerable.Range(-11, 24)
           from pitch in Enumerable.Range(0, 4)
           orderby Math.Abs(turn) + pitch
           select (turn * 15f, pitch * 15f),
    ];

    static bool isOn;

    /// <summary>Shows the part. It may replace another one, whose closeup then ends.</summary>
    public static void Show(EditedPart part)
    {
        var cameras = CameraCom.Get;
        if (cameras.Viewed is not { isTargetCamera: false } camera || cameras.IsAlignViewing) return;
        var needed = From(camera.Viewpoint, part);
        if (needed == camera.Viewpoint) End();
        else if (!cameras.KeepsView())
        {
            cameras.BeginDetour(endsWhenMoved: true);
            SetIsOn(true);
            InputCom.Get.MoveView(needed);
        }
    }

    public static void End()
    {
        if (!isOn) return;
        SetIsOn(false);
        CameraCom.Get.EndDetour(InputCom.lookAtTime);
    }

    static void SetIsOn(bool isOn)
    {
        Closeup.isOn = isOn;
        foreach (var camera in (ReadOnlySpan<Camera>)[LayerCom.Get.cameraMain, LayerCom.Get.cameraDeputy]) camera.Blurs = !isOn;
    }

    /// <summary>Shows the view of the user for as long as a picture is made.</summary>
    internal static void Leave(TemporaryChanges changes)
    {
        if (!isOn || CameraCom.Get.Viewed is not { } camera) return;
        var picture = InputCom.Get.curCameraTran;
        changes.Set(true, false, SetIsOn);
        changes.Set(picture.Position, camera.Viewpoint.Position, position => picture.Position = position);
        changes.Set(picture.Rotation, camera.Viewpoint.Rotation, rotation => picture.Rotation = rotation);
    }

    /// <summary>The nearest viewpoint to the given one from which the part can be edited.</summary>
    static Viewpoint From(Viewpoint start, EditedPart part)
    {
        var area = Framing.FreeArea();
        var size = (Framing.Project(part.Box, start)?.Size ?? default) / area.Size;
        var distance = Vector3.Distance(start.Position, part.Box.Center);
        if (Math.Max(size.X, size.Y) >= part.MinSize && distance <= part.MaxMetres && IsInSight(part, start.Position)
            && Framing.VisibleShare(part.Box, start) >= part.MinVisible) return start;

        var angles = Maths.ToEuler(start.Rotation);
        foreach (var (turn, pitch) in turns)
        {
            var rotation = Maths.FromEuler(angles + new Vector3(pitch, turn, 0));
            var position = PositionFor(part, rotation, area, Math.Min(distance, part.MaxMetres));
            if (position.Y > MinHeightMetres && IsInSight(part, position)) return new(position, rotation, part.Box.Center);
        }
        return start;
    }

    /// <summary>The distance stays as it was, unless the part would be too small to grab or too large for the free area.</summary>
    static Vector3 PositionFor(EditedPart part, Quaternion rotation, Rect area, float distance)
    {
        var nearest = Framing.PositionFor(part.Box, rotation, Framing.Scaled(area, LargestShare));
        var farthest = Framing.PositionFor(part.Box, rotation, Framing.Scaled(area, part.MinSize));
        var low = Vector3.Distance(nearest, part.Box.Center);
        var high = Vector3.Distance(farthest, part.Box.Center);
        return Vector3.Lerp(nearest, farthest, Math.Clamp((distance - low) / (high - low), 0, 1));
    }

    /// <summary>Whether the part shows its front, and nothing else hides too much of it.</summary>
    static bool IsInSight(EditedPart part, Vector3 eye)
    {
        if (part.Front is { } front && Maths.Angle(front, eye - part.Box.Center) > MaxDegreesFromFront) return false;
        var layers = InputCom.Get.optCamera.Mask & Physics.DefaultLayers & ~SceneLayers.Symbols;
        return sightHeights.Count(IsSeen) >= MathF.Round(sightHeights.Length * part.MinVisible);

        bool IsSeen(float height)
        {
            var toPoint = part.Box.Center + Vector3.UnitY * (height * part.Box.Size.Y) - eye;
            return !Physics.Ray(new(eye, toPoint), out _, toPoint.Length() - part.Box.Size.Length() / 2, layers);
        }
    }
}
