using System.Numerics;

namespace Tovix.Platform.Tests;

/// <summary>The pose of all of a figure's bones at one moment, for measuring later changes.</summary>
sealed class PoseSnapshot(Person person)
{
    readonly Dictionary<string, (Vector3 Position, Quaternion Local, Vector3 LocalPosition)> bones =
        person.Bones.ToDictionary(b => b.Key, b => (b.Value.Position, b.Value.LocalRotation, b.Value.LocalPosition));

    public Vector3 this[string bone] => bones[bone].Position;

    /// <summary>Returns the farthest any bone has moved, in metres, optionally within or outside some subtrees.</summary>
    public float MaxDistance(string[]? within = null, string[]? except = null) => bones.Max(b =>
        within != null && !Within(b.Key, within) || except != null && Within(b.Key, except)
            ? 0
            : (person[b.Key].Position - b.Value.Position).Length());

    public float MaxAngle(params string[] within) =>
        bones.Max(b => Within(b.Key, within) ? Maths.Angle(b.Value.Local, person[b.Key].LocalRotation) : 0);

    /// <summary>Returns the largest change in length of any bone but the hips, in metres.</summary>
    public float MaxStretch() =>
        bones.Max(b => b.Key == "Hips" ? 0 : Math.Abs(person[b.Key].LocalPosition.Length() - b.Value.LocalPosition.Length()));

    bool Within(string bone, string[] roots) => roots.Any(t => person[bone].IsWithin(person[t]));
}
