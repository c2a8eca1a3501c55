using Tovix.Platform;

namespace Tovix3.Painting;

/// <summary>A 2D image of the scene that lies under the 3D image.</summary>
/// <param name="Version">That of the texture's contents.</param>
/// <param name="Place">In page pixels.</param>
readonly record struct PlacedImage(Texture Texture, long Version, Rect Place);
