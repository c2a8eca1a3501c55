using System.Numerics;
using System.Runtime.InteropServices;

namespace Tovix.Platform;

/// <summary>The camera data that shaders receive. The layout must match the block "CameraUniforms" in common.glsl.</summary>
[StructLayout(LayoutKind.Sequential)]
readonly record struct CameraUniforms(Matrix4x4 View, Matrix4x4 Projection, Matrix4x4 ViewProjection, Vector4 Position, Vector4 Forward,
    Vector4 Size, Vector4 Range)
{
    public static CameraUniforms Of(Matrix4x4 view, Matrix4x4 projection, Vector3 position, Vector3 forward, Vector2 sizePx, float near,
        float far, bool orthographic) =>
        new(view, projection, view * projection, new(position, orthographic ? 1 : 0), new(forward, 0),
            new(sizePx, 1 / sizePx.X, 1 / sizePx.Y), new(near, far, orthographic ? 1 : 0, 0));

    /// <summary>A camera for screen-space drawing, with coordinates from 0 to 1 across the target.</summary>
    public static CameraUniforms Screen(Vector2 sizePx) => Of(Matrix4x4.Identity,
        Matrix4x4.CreateScale(2, 2, 1) * Matrix4x4.CreateTranslation(-1, -1, 0), Vector3.Zero, Vector3.UnitZ, sizePx, 0, 1, true);
}
