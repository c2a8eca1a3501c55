namespace Tovix.Platform;

/// <summary>What a garment can touch at one moment of the way into a pose.</summary>
/// <param name="Skinned">
/// Where the bones put the garment's particles, with the normal of the skin there. At the end of the way, these are all; before, those of
/// its coarse grid.
/// </param>
/// <param name="Clothes">The clothes on which this one lies.</param>
/// <param name="Skin">What it lies on where there are none, and what can press on it.</param>
sealed record BodyContact(ContactPoint[] Skinned, ContactSurface Clothes, ContactSurface Skin);
