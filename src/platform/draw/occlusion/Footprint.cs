using System.Numerics;
using System.Runtime.CompilerServices;

namespace Tovix.Platform;

/// <summary>The soft shadow that one renderer leaves in the ambient light on the ground plane, as a small alpha texture.</summary>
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

    static float[] sums = [];
    static int[] texels = [];

    Vector3 offset;   // from the centre of the renderer's bounds, so that an outdated footprint still follows it
    Vector3 size;
    long version;

    public Texture Texture => field ??= new("footprint") { Wrap = Wrap.Clamp };

    public bool IsStale => version != renderer.GeometryVersion;

    /// <summary>The rectangle on the ground that the texture covers; empty if there is no shadow.</summary>
    public Bounds Area => size == default ? Bounds.Empty : Bounds.Around((renderer.WorldBounds.Center + offset) with { Y = 0 }, size);

    public void Update()
    {
        version = renderer.GeometryVersion;
        size = default;
        var bounds = renderer.WorldBounds;
        if (bounds.Min.Y > MaxHeight || Vector3.Max(-bounds.Min, bounds.Max).Length() > MaxDistance) return;
        var patches = renderer.Occluder.Patches;
        var area = Bounds.Empty;
        foreach (ref readonly var patch in patches)
            if (Shades(patch)) area = area.With(Bounds.Around(patch.Position, new(2 * RadiusOnGround(patch))));
        if (area.IsEmpty) return;

        var texel = Math.Max(TexelMetres, Math.Max(area.Size.X, area.Size.Z) / MaxTexels);
        var width = TexelsFor(area.Size.X / texel);
        var height = TexelsFor(area.Size.Z / texel);
        size = new Vector3(width, 0, height) * texel;
        offset = area.Center - bounds.Center;
        if (sums.Length < width * height)
        {
            sums = new float[width * height * 2];
            texels = new int[sums.Length];
        }
        Array.Clear(sums, 0, width * height);
        var firstTexel = Area.Min + new Vector3(texel, 0, texel) / 2;
        foreach (ref readonly var patch in patches)
            if (Shades(patch)) Splat(patch, patch.Position - firstTexel, texel, width);
        Upload(width, height);
    }

    // Includes an empty border, and is a multiple of every SIMD width.
    static int TexelsFor(float length) => ((int)length + 4 + 15) / 16 * 16;

    bool Shades(in Patch patch) =>
        patch.Position.Y is > -Lift / 2 and < MaxHeight && !renderer.Occluder.IsFloor(patch) && patch.Area.Y < 0.7f * patch.Area.Length();

    static float Reach(in Patch patch) => 0.3f + 1.2f * patch.Position.Y;

    static float RadiusOnGround(in Patch patch) => MathF.Sqrt(Square(Reach(patch)) - Square(patch.Position.Y + Lift));

    static float Square(float value) => value * value;

    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    static void Splat(Patch patch, Vector3 position, float texel, int width)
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
                var target = sums.AsSpan(row * width + column);
                (new Vector<float>(target) + patch.Occlusion(x, y, z, y, reach) * strength).CopyTo(target);
            }
        }
    }

    unsafe void Upload(int width, int height)
    {
        for (var i = 0; i < width * height; i += Vector<float>.Count)
        {
            var alpha = (Vector<float>.One - Vector.Exp(new Vector<float>(sums, i) * -Density)) * (255 * MaxOcclusion);
            (Vector.ConvertToInt32(Vector.Round(alpha)) << 24).CopyTo(texels, i);
        }
        fixed (int* rgba = texels) Texture.Write(width, height, 0, 0, width, height, (byte*)rgba, width);
    }
}
