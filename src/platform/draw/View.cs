using System.Numerics;
using System.Runtime.InteropServices;

namespace Tovix.Platform;

/// <summary>What every shader knows of the picture being drawn: the uniform block "View" of common.glsl, binding 0.</summary>
[StructLayout(LayoutKind.Sequential)]
struct View
{
    public Matrix4x4 WorldToView, ViewToClip, WorldToClip;
    /// <summary>The eye in the world; w is 1 for an orthographic camera.</summary>
    public Vector4 Eye;
    /// <summary>Width and height in pixels, near, far.</summary>
    public Vector4 Size;
    /// <summary>x: 1 where the buffer holds light, 0 where it holds display values.</summary>
    public Vector4 Writes;
}
