namespace Tovix.Platform;

/// <summary>Four bytes a pixel, or four half floats for light brighter than white.</summary>
public enum Format { Byte, Half }

/// <summary>How a texture is read between its pixels. Smooth uses the smaller copies where there are any.</summary>
public enum Filter { Smooth, Sharp }

/// <summary>What lies beyond a texture's edges.</summary>
public enum Wrap { Repeat, Clamp, Mirror }
