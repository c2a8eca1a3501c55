namespace Tovix.Platform;

/// <summary>
/// When a feature draws. AfterSky tests depth without writing it. AfterPost draws into the finished image and requires
/// <see cref="Camera.Post"/>.
/// </summary>
public enum When { AfterSky, AfterPost }

/// <summary>An extra pass that runs for every camera with <see cref="Camera.Hooks"/> enabled.</summary>
public abstract class RenderFeature
{
    internal static long LastChange = Changes.Next();

    public bool Active { get; set => Changes.Set(ref field, value, ref LastChange); } = true;
    public When When { get; set => Changes.Set(ref field, value, ref LastChange); }

    public abstract void Draw(CameraFrame frame);

    /// <summary>Return false if the feature has nothing to draw for the camera, which may save a pass.</summary>
    public virtual bool AppliesTo(Camera camera) => true;

    /// <summary>
    /// Return true if an AfterSky feature draws anything that can stand in front of objects, and not only the ground and what is behind
    /// it.
    /// </summary>
    public virtual bool RisesAboveGround => false;

    /// <summary>
    /// Return true to have the camera draw its objects and overlays on a transparent background, without the sky and the AfterSky
    /// features.
    /// </summary>
    public virtual bool HidesBackground(Camera camera) => false;

    /// <summary>Requests a redraw. Call it when the feature's output changes although the scene has not.</summary>
    public void Redraw() => LastChange = Changes.Next();
}
