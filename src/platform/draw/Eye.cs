using System.Numerics;
using System.Runtime.InteropServices;

namespace Tovix.Platform;

/// <summary>A camera as shaders know it: the block "Eye" of common.glsl, value for value.</summary>
[StructLayout(LayoutKind.Sequential)]
readonly record struct Eye(Matrix4x4 View, Matrix4x4 Projection, Matrix4x4 ViewProjection, Vector4 Position, Vector4 Forward, Vector4 Size, Vector4 Range)
{
    public static Eye Of(Matrix4x4 view, Matrix4x4 projection, Vector3 position, Vector3 forward, Vector2 sizePx, float near, float far, bool orthographic) =>
        new(view, projection, view * projection, new(position, orthographic ? 1 : 0), new(forward, 0),
            new(sizePx, 1 / sizePx.X, 1 / sizePx.Y), new(near, far, orthographic ? 1 : 0, 0));

    /// <summary>0 to 1 over the picture.</summary>
    public static Eye Screen(Vector2 sizePx) => Of(Matrix4x4.Identity,
        Matrix4x4.CreateScale(2, 2, 1) * Matrix4x4.CreateTranslation(-1, -1, 0), Vector3.Zero, Vector3.UnitZ, sizePx, 0, 1, true);
}
