namespace Tovix.Platform;

/// <summary>Marks a field or property that is copied with its object and can be set by a template in a package.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class TemplateAttribute : Attribute;
