/*
 * Turns key presses into changes of the projecter on the same object. Each change goes through a
 * public method, which other code can call as well, and ends by raising Changed; the two texts are
 * worked out on each read, so a listener only has to read them again. Fast mode alters the global
 * Quality.Fixed, which is put back when the mode ends or the driver is destroyed.
 */
using System.Globalization;
using Tovix.Platform;

namespace Tovix3;

/// <summary>
/// Demonstrates the projecter on its object. 1 disables it and 2 to 8 choose a projection; Page Down and Page Up widen and narrow the
/// view; F1 to F3 toggle fast, cube map and half rendering.
/// </summary>
public sealed class SampleProjecterDriver : Component, IUpdate
{
    const float DegreesPerSecond = 10;

    /// <summary>
    /// Sorted by value and without gaps, although the enum jumps to 10: Geographic has index 4, so
    /// key 6 chooses it.
    /// </summary>
    static readonly ProjecterMode[] modes = Enum.GetValues<ProjecterMode>();

    /// <summary>
    /// Read once, at construction, before fast mode can replace it.
    /// </summary>
    readonly Quality? beautiful = Quality.Fixed;

    /// <summary>Raised when the projecter has been changed through the driver.</summary>
    public event Action? Changed;

    public bool IsFast { get; private set; }

    public PanoramaProjecter Projecter => Get<PanoramaProjecter>()!;

    public string FieldOfViewText => Projecter.fieldOfView.ToString("0°", CultureInfo.InvariantCulture);

    public string ProjectionText => !Projecter.Enabled
        ? "Perspective Projection (CP is disabled)"
        : $"{Projecter.projection} Projection"
          + (IsFast ? " (Fast)" : "")
          + (Projecter.options.cubemapRendering ? " (Cubemap Rendering)" : "")
          + (Projecter.options.halfRendering ? " (Half Rendering)" : "");

    /// <summary>Null returns to the camera's own perspective.</summary>
    public void SetProjection(ProjecterMode? mode)
    {
        Projecter.Enabled = mode != null;
        // Null keeps the last projection and only disables the projecter.
        Projecter.projection = mode ?? Projecter.projection;
        Changed?.Invoke();
    }

    public void SetFieldOfView(float degrees)
    {
        Projecter.fieldOfView = Math.Clamp(degrees, 1, 359);
        // Half the angle keeps the plain perspective below 180 degrees: 180 becomes 90, and the
        // maximum of 359 becomes 179.5.
        Projecter.camera.FieldOfView = Projecter.fieldOfView / 2;
        Changed?.Invoke();
    }

    public void ToggleFast()
    {
        IsFast = !IsFast;
        Quality.Fixed = IsFast ? Quality.Moving : beautiful;
        // Quality is no property of the projecter, whose setters ask for a redraw themselves.
        Projecter.camera.Redraw();
        Changed?.Invoke();
    }

    public void ToggleCubemap() => SetOptions(Projecter.options with { cubemapRendering = !Projecter.options.cubemapRendering });
    public void ToggleHalf() => SetOptions(Projecter.options with { halfRendering = !Projecter.options.halfRendering });

    void SetOptions(PanoramaProjecter.Options options)
    {
        Projecter.options = options;
        Changed?.Invoke();
    }

    void IUpdate.Update(in Tick frame)
    {
        // Both keys together cancel out.
        var sign = (Input.Held(Key.PageDown) ? 1 : 0) - (Input.Held(Key.PageUp) ? 1 : 0);
        if (sign != 0) SetFieldOfView(Projecter.fieldOfView + sign * DegreesPerSecond * frame.Seconds);
        if (Input.Pressed(Key.D1)) SetProjection(null);
        for (var i = 0; i < modes.Length; i++)
            if (Input.Pressed(Key.D2 + i)) SetProjection(modes[i]);
        if (Input.Pressed(Key.F1)) ToggleFast();
        if (Input.Pressed(Key.F2)) ToggleCubemap();
        if (Input.Pressed(Key.F3)) ToggleHalf();
    }

    protected override void Destroyed()
    {
        // Outside fast mode the setting may be someone else's, so it is left alone.
        if (IsFast) Quality.Fixed = beautiful;
    }
}
