namespace Tovix.Platform;

/// <summary>Marks a field or property that copies of an object, and templates in packages, carry over.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class TemplateAttribute : Attribute;
