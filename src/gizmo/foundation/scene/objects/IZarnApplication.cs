namespace Zarn;

/// <summary>Marks the root of the toolkit's own objects, which scene queries leave out.</summary>
public interface IZarnApplication;
