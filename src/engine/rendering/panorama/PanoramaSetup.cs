/*
 * Gives a projecter the cameras that its image is put together from. Setup builds a grabber for
 * each face of the chosen shape and then one cube map grabber, and the projecter's options decide
 * later which of them run. The list it fills is ordered: the projecter draws it backwards, so
 * earlier grabbers cover later ones. Clear undoes all this and has to come before another Setup,
 * or the grabbers would pile up.
 */
using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>Builds and removes the grabbers of a projecter.</summary>
public static class PanoramaSetup
{
    const string HolderName = "Projecter Cameras";
    const float CubeDegrees = 90;
    const float TetrahedronDegrees = 140;

    sealed record Face(string Name, CubeFace Direction, Quaternion Rotation);

    // In the order of CubeFace.
    static readonly Face[] cube =
    [
        new("Right", CubeFace.PositiveX, Maths.FromEuler(new(0, 90, 0))),
        new("Left", CubeFace.NegativeX, Maths.FromEuler(new(0, -90, 0))),
        new("Up", CubeFace.PositiveY, Maths.FromEuler(new(-90, 0, 0))),
        new("Down", CubeFace.NegativeY, Maths.FromEuler(new(90, 0, 0))),
        new("Forward", CubeFace.PositiveZ, Quaternion.Identity),
        new("Backward", CubeFace.NegativeZ, Maths.FromEuler(new(0, 180, 0))),
    ];

    static readonly Face[] tetrahedron =
    [
        new("Forward", CubeFace.PositiveZ, Quaternion.Identity),
        new("Backward-Up", CubeFace.NegativeZ, RearFace(0)),
        new("Right-Down", CubeFace.PositiveX, RearFace(120)),
        new("Left-Down", CubeFace.NegativeX, RearFace(-120)),
    ];

    /// <summary>
    /// The right-hand rotation applies first: a tilt of 109.47 degrees from forward, the angle
    /// between the face normals of a regular tetrahedron, and then a roll about the forward axis.
    /// The roll keeps the tilt, so 0, 120 and -120 spread three faces evenly.
    /// </summary>
    static Quaternion RearFace(float rollDegrees) => Maths.FromEuler(new(0, 0, rollDegrees)) * Maths.FromEuler(new(-109.47f, 0, 0));

    public static void Setup(PanoramaProjecter projecter, ProjecterShape shape)
    {
        var parent = projecter.Transform;
        if (parent.Children.Count > 0) parent = new SceneObject(HolderName, parent).Transform;
        var isCube = shape == ProjecterShape.Cube;
        foreach (var face in isCube ? cube : tetrahedron)
            AddGrabber(AddCamera(parent, face, isCube ? CubeDegrees : TetrahedronDegrees), face.Direction);
        // The rear faces reach 70 degrees from their axes, but meet at 70.53. The lowest layer is stretched over that hole.
        if (!isCube) projecter.grabbers[^1].overscan = 1.1f;

        // Comes after the stretching above, where the last grabber must still be the lowest
        // tetrahedron face. The cameras are added before their grabber, which collects them on
        // creation and takes camera i for face i.
        var cubemap = new SceneObject("Cubemap", parent);
        foreach (var face in cube) AddCamera(cubemap.Transform, face, CubeDegrees);
        AddGrabber(cubemap, CubeFace.None);

        void AddGrabber(SceneObject owner, CubeFace direction) =>
            projecter.grabbers.Add(owner.Add<PanoramaGrabber>(grabber => grabber.direction = direction));
    }

    public static void Clear(PanoramaProjecter projecter)
    {
        foreach (var grabber in projecter.grabbers)
            if (grabber.Alive()) grabber.Object.DestroyNow();
        projecter.grabbers.Clear();
        // Checked after the grabbers are gone, because a holder that still has other children is
        // kept.
        if (projecter.Transform.Child(HolderName) is { Children.Count: 0 } holder) holder.Object.DestroyNow();
    }

    /// <summary>Turns a camera of a cube map toward its face, however the projecter is turned.</summary>
    internal static void AlignWithWorld(Transform camera, CubeFace face) => camera.Rotation = cube[(int)face].Rotation;

    static SceneObject AddCamera(Transform parent, Face face, float fieldOfView)
    {
        var owner = new SceneObject(face.Name, parent);
        owner.Transform.LocalRotation = face.Rotation;
        owner.Add<Camera>(camera =>
        {
            // Stays off until the grabber's Schedule has given it a target and finds its face due.
            camera.Enabled = false;
            camera.FieldOfView = fieldOfView;
            camera.Hooks = false;   // Gizmos and screen-space effects would break at the seams.
        });
        return owner;
    }
}
