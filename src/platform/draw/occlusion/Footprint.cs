using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Tovix.Platform;

/// <summary>
/// The soft shadow that one renderer leaves in the ambient light on the ground plane, as a small image. Figures and small things have a
/// second one, for what they touch higher up, such as a sofa or a step.
/// </summary>
sealed class Footprint(Renderer renderer)
{
    public const float TexelMetres = 0.04f;
    const int MaxTexels = 512;
    // Lengths are in metres.
    const float MaxHeight = 1.1f;      // whatever is higher leaves no shadow
    const float MaxDistance = 80;      // from the origin; an object further out would dilute the contact map for all others
    const float Lift = 0.03f;          // the ground would see a patch that lies on it edge-on
    const float Inset = 1.5f * TexelMetres;   // ground at the foot of a wall would see it edge-on, and shine
    const float Density = 8;
    const float MaxOcclusion = 0.7f;   // light that bounces off the occluder fills in the rest
    const float ContactReach = 0.12f;
    const float SmallThing = 0.6f;     // anything larger would find its own seat or shelf below itself
    const float NoContact = 100;       // a height

    Patch[] patches = [];
    List<Patch> shading = [];         // those that the image shows
    List<Patch> shadingBefore = [];
    Bounds bounds;    // of the renderer
    Vector3 center;
    Vector3 offset;   // from the centre of the renderer's bounds, so that an outdated footprint still follows it
    Vector3 size;
    long version;

    /// <summary>The occlusion of each texel, from 0 to 1, in rows along the X axis. The outermost ones are 0.</summary>
    public float[] Texels { get; private set; } = [];
    /// <summary>The occlusion of what lies at <see cref="Heights"/>.</summary>
    public float[] Contacts { get; private set; } = [];
    /// <summary>The height of the lowest part of the renderer around each texel, in metres.</summary>
    public float[] Heights { get; private set; } = [];
    public int Width { get; private set; }
    public int Height { get; private set; }

    public bool HasContacts { get; private set; }

    /// <summary>Changes with the image.</summary>
    public int Revision { get; private set; }

    public bool IsStale => version != renderer.GeometryVersion;

    /// <summary>The rectangle on the ground that the image covers; empty if there is no shadow.</summary>
    public Bounds Area => size == default ? Bounds.Empty
        : Bounds.Around(IsStale ? (renderer.WorldBounds.Center + offset) with { Y = 0 } : center, size);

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
        (shading, shadingBefore) = (shadingBefore, shading);
        shading.Clear();
        if (bounds.Min.Y <= MaxHeight && Vector3.Max(-bounds.Min, bounds.Max).Length() <= MaxDistance)
            foreach (ref readonly var patch in patches.AsSpan())
                if (Shades(patch)) shading.Add(patch);
        // A hand is mostly dragged so far above the ground that nothing changes there.
        var current = CollectionsMarshal.AsSpan(shading);
        if (!current.SequenceEqual(CollectionsMarshal.AsSpan(shadingBefore))) Draw(current);
        offset = center - bounds.Center;
    }

    void Draw(ReadOnlySpan<Patch> shading)
    {
        Revision++;
        size = default;
        if (shading.IsEmpty) return;
        var area = Bounds.Empty;
        foreach (ref readonly var patch in shading) area = area.With(Bounds.Around(patch.Position, new(2 * RadiusOnGround(patch))));

        var texel = Math.Max(TexelMetres, Math.Max(area.Size.X, area.Size.Z) / MaxTexels);
        Width = TexelsFor(area.Size.X / texel);
        Height = TexelsFor(area.Size.Z / texel);
        if (Texels.Length < Width * Height) Texels = new float[Width * Height];
        else Array.Clear(Texels, 0, Width * Height);
        var image = new Vector3(Width, 0, Height) * texel;
        var firstTexel = (area.Center with { Y = 0 }) - image / 2 + new Vector3(texel, 0, texel) / 2;
        foreach (ref readonly var patch in shading) Splat(patch, patch.Position - firstTexel - Maths.Normal(patch.Area) * Inset, texel);
        for (var i = 0; i < Width * Height; i += Vector<float>.Count)
            ((Vector<float>.One - Vector.Exp(new Vector<float>(Texels, i) * -Density)) * MaxOcclusion).CopyTo(Texels, i);
        FindContacts(shading, firstTexel, texel);
        center = area.Center with { Y = 0 };
        size = image;
    }

    void FindContacts(ReadOnlySpan<Patch> shading, Vector3 firstTexel, float texel)
    {
        var isFigure = renderer is SkinnedRenderer;
        HasContacts = isFigure || bounds.Min.Y > ContactReach / 2 && Math.Max(bounds.Size.X, bounds.Size.Z) < SmallThing;
        var highest = HasContacts ? ContactMap.MaxHeight : ContactReach;
        if (Heights.Length < Texels.Length) (Heights, Contacts) = (new float[Texels.Length], new float[Texels.Length]);
        Array.Fill(Heights, NoContact, 0, Width * Height);
        Array.Clear(Contacts, 0, Width * Height);
        foreach (var isLowest in (ReadOnlySpan<bool>)[true, false])
            foreach (ref readonly var patch in shading)
                if (patch.Position.Y < highest) Touch(patch, patch.Position - firstTexel, texel, isLowest);
        // Figures sink into cushions, while the top of a thin thing must not be darkened by its own underside.
        var toSurface = isFigure ? 0.02f : -0.03f;
        for (var i = 0; i < Width * Height; i++)
        {
            var contact = MaxOcclusion * (1 - MathF.Exp(-Density * Contacts[i]));
            var onGround = Math.Clamp(2 - 25 * Heights[i], 0, 1);
            Texels[i] = 1 - (1 - Texels[i]) * (1 - contact * onGround);
            Contacts[i] = contact * (1 - onGround);
            Heights[i] += toSurface;
        }
    }

    /// <summary>Adds a patch to the heights, or to the contacts at these heights.</summary>
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    void Touch(Patch patch, Vector3 position, float texel, bool isHeight)
    {
        var lanes = Vector<float>.Count;
        var bottom = new Vector<float>(patch.Position.Y);
        for (var row = (int)((position.Z - ContactReach) / texel) + 1; row * texel < position.Z + ContactReach; row++)
        {
            var z = new Vector<float>(position.Z - row * texel);
            for (var column = (int)((position.X - ContactReach) / texel) / lanes * lanes;
                column * texel < position.X + ContactReach; column += lanes)
            {
                var x = Vector.CreateSequence(position.X - column * texel, -texel);
                var heights = Heights.AsSpan(row * Width + column);
                var contacts = Contacts.AsSpan(row * Width + column);
                var height = new Vector<float>(heights);
                var above = bottom + new Vector<float>(Lift) - height;
                if (!isHeight) (new Vector<float>(contacts) + patch.Occlusion(x, above, z, above, ContactReach)).CopyTo(contacts);
                else Vector.ConditionalSelect(Vector.LessThan(x * x + z * z, new(ContactReach * ContactReach)),
                    Vector.MinNative(height, bottom), height).CopyTo(heights);
            }
        }
    }

    // Includes an empty border, and is a multiple of every SIMD width.
    static int TexelsFor(float length) => ((int)length + 6 + 15) / 16 * 16;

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
        var strength = Math.Min(1, 3 * (1 - patch.Position.Y / MaxHeight)) * (0.5f - 0.5f * Math.Min(0, Maths.Normal(patch.Area).Y));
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
