using System.Numerics;
using System.Runtime.CompilerServices;

namespace Tovix.Platform;

/// <summary>The soft shadow that one renderer leaves in the ambient light on the ground plane, as a small image.</summary>
sealed class Footprint(Renderer renderer)
{
    public const float TexelMetres = 0.04f;
    const int MaxTexels = 512;
    // Lengths are in metres.
    const float MaxHeight = 1.1f;      // whatever is higher leaves no shadow
    const float MaxDistance = 80;      // from the origin; an object further out would dilute the contact map for all others
    const float Lift = 0.03f;          // the ground would see a patch that lies on it edge-on
    const float Density = 8;
    const float MaxOcclusion = 0.7f;   // light that bounces off the occluder fills in the rest

    Patch[] patches = [];
    Bounds bounds;    // of the renderer
    Vector3 offset;   // from the centre of the renderer's bounds, so that an outdated footprint still follows it
    Vector3 size;
    long version;

    /// <summary>The occlusion of each texel, from 0 to 1, in rows along the X axis. The outermost ones are 0.</summary>
    public float[] Texels { get; private set; } = [];
    public int Width { get; private set; }
    public int Height { get; private set; }

    public bool IsStale => version != renderer.GeometryVersion;

    /// <summary>The rectangle on the ground that the image covers; empty if there is no shadow.</summary>
    public Bounds Area => size == default ? Bounds.Empty : Bounds.Around((renderer.WorldBounds.Center + offset) with { Y = 0 }, size);

    /// <summary>Takes note of the pose, for <see cref="Compute"/>.</summary>
    public void Begin()
    {
        version = renderer.GeometryVersion;
        bounds = renderer.WorldBounds;
        patches = renderer.Occluder.Patches;
    }

    /// <summary>Updates the image. It does not read the scene, so any thread can call it.</summary>
    public void Compute()
    {
        size = default;
        if (bounds.Min.Y > MaxHeight || Vector3.Max(-bounds.Min, bounds.Max).Length() > MaxDistance) return;
        var area = Bounds.Empty;
        foreach (ref readonly var patch in patches.AsSpan())
            if (Shades(patch)) area = area.With(Bounds.Around(patch.Position, new(2 * RadiusOnGround(patch))));
        if (area.IsEmpty) return;

        var texel = Math.Max(TexelMetres, Math.Max(area.Size.X, area.Size.Z) / MaxTexels);
        Width = TexelsFor(area.Size.X / texel);
        Height = TexelsFor(area.Size.Z / texel);
        if (Texels.Length < Width * Height) Texels = new float[Width * Height];
        else Array.Clear(Texels, 0, Width * Height);
        var image = new Vector3(Width, 0, Height) * texel;
        var firstTexel = (area.Center with { Y = 0 }) - image / 2 + new Vector3(texel, 0, texel) / 2;
        foreach (ref readonly var patch in patches.AsSpan())
            if (Shades(patch)) Splat(patch, patch.Position - firstTexel, texel);
        for (var i = 0; i < Width * Height; i += Vector<float>.Count)
            ((Vector<float>.One - Vector.Exp(new Vector<float>(Texels, i) * -Density)) * MaxOcclusion).CopyTo(Texels, i);
        offset = area.Center - bounds.Center;
        size = image;
    }

    // Includes an empty border, and is a multiple of every SIMD width.
    static int TexelsFor(float length) => ((int)length + 4 + 15) / 16 * 16;

    bool Shades(in Patch patch) =>
        patch.Position.Y is > -Lift / 2 and < MaxHeight && !renderer.Occluder.IsFloor(patch) && patch.Area.Y < 0.7f * patch.Area.Length();

    static float Reach(in Patch patch) => 0.3f + 1.2f * patch.Position.Y;

    static float RadiusOnGround(in Patch patch) => MathF.Sqrt(Square(Reach(patch)) - Square(patch.Position.Y + Lift));

    static float Square(float value) => value * value;

    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    void Splat(Patch patch, Vector3 position, float texel)
    {
        var lanes = Vector<float>.Count;
        var radius = RadiusOnGround(patch);
        var reach = Reach(patch);
        // Upright surfaces count less, or the walls of a room would outweigh its furniture.
        var strength = Math.Min(1, 3 * (1 - position.Y / MaxHeight)) * (0.5f - 0.5f * Math.Min(0, Maths.Normal(patch.Area).Y));
        var y = new Vector<float>(position.Y + Lift);
        for (var row = (int)((position.Z - radius) / texel) + 1; row * texel < position.Z + radius; row++)
        {
            var z = new Vector<float>(position.Z - row * texel);
            var chord = MathF.Sqrt(Math.Max(0, Square(radius) - Square(z[0])));
            for (var column = (int)((position.X - chord) / texel) / lanes * lanes; column * texel < position.X + chord; column += lanes)
            {
                var x = Vector.CreateSequence(position.X - column * texel, -texel);
                var target = Texels.AsSpan(row * Width + column);
                (new Vector<float>(target) + patch.Occlusion(x, y, z, y, reach) * strength).CopyTo(target);
            }
        }
    }
}
