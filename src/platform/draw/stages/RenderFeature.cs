namespace Tovix.Platform;

/// <summary>After the sky: depth tested, not written. After the effects: into the finished picture, only with <see cref="Camera.Post"/>.</summary>
public enum When { AfterSky, AfterPost }

/// <summary>Something that every camera with hooks draws besides the scene's objects.</summary>
public abstract class RenderFeature
{
    static long lastChange = Changes.Next();

    public bool Active { get; set => Changes.Set(ref field, value, ref lastChange); } = true;
    public When When { get; set => Changes.Set(ref field, value, ref lastChange); }

    public abstract void Draw(CameraFrame f);

    /// <summary>For features whose picture depends on more than the scene.</summary>
    public void Redraw() => lastChange = Changes.Next();

    internal static long LastChange => lastChange;
}
