namespace Tovix.Platform;

/// <summary>
/// The pixel format: RGBA with 8 bits per channel, or with half floats for HDR. Some passes also draw into textures that have only red,
/// with 8 bits.
/// </summary>
public enum Format { Byte, Half, Red }

/// <summary>The texture filter: linear (with mipmaps when present) or nearest.</summary>
public enum Filter { Smooth, Sharp }

/// <summary>How a texture is sampled outside the range from 0 to 1.</summary>
public enum Wrap { Repeat, Clamp, Mirror }
