using Tovix.Platform;

namespace RuruzAdi;

/// <summary>A picture that is a region of a texture, as an <see cref="Image"/> shows it.</summary>
public sealed record Sprite(Texture Texture, Rect Region);

/// <summary>Pictures that share a texture, by their names in lower case.</summary>
public sealed record SpriteAtlas(Texture Texture, IReadOnlyDictionary<string, Rect> Regions);
