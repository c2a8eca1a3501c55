namespace Tovix.Platform;

/// <summary>A named set of render features; see <see cref="Drawing.Pipeline"/>.</summary>
public sealed record RenderPipeline(string Name, List<RenderFeature> Features);
