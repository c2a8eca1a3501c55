using System.Numerics;

namespace Tovix.Platform;

/// <summary>Turns the eyes of the <see cref="Humanoid"/> on the same object. Call it after the head has been posed.</summary>
public sealed class LookAtHead : Component
{
    /// <summary>How far an eye turns to each side. The large, flat eyes of stylized avatars leave their sockets beyond this.</summary>
    [Template] public float MaxDegrees { get; set; } = 10;

    public void LookAt(Vector3 worldPoint)
    {
        if (Get<Humanoid>() is not { } figure || figure.Bone(HumanBone.Head) is not { } head) return;
        // Face space is model space, carried along by the head: +Z is where the face points.
        var faceToWorld = head.Rotation * figure.Rest(head).Inverse();
        foreach (var id in (ReadOnlySpan<HumanBone>)[HumanBone.LeftEye, HumanBone.RightEye])
        {
            if (figure.Bone(id) is not { } eye) continue;
            var gaze = Vector3.Transform(worldPoint - eye.Position, faceToWorld.Inverse());
            var pitch = Limited(MathF.Atan2(-gaze.Y, float.Hypot(gaze.X, gaze.Z)));
            var yaw = Limited(MathF.Atan2(gaze.X, gaze.Z));
            eye.Rotation = faceToWorld * Maths.FromEuler(new(pitch, yaw, 0)) * figure.Rest(eye);
        }
    }

    float Limited(float radians) => Math.Clamp(radians * Maths.Degrees, -MaxDegrees, MaxDegrees);
}
