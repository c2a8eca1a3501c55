using Tovix.Platform;

namespace Tovix3.Probes;

/// <summary>Edits the lights "light0", "light1" and so on directly, without commands or undo. Add it to a column.</summary>
public sealed class LightPanel : Component
{
    const float MaxIntensity = 3;

    Switch switchBtn = null!;
    Slider x = null!;
    Slider y = null!;
    Slider indensity = null!;
    Light? target;
    // Not read back from the light for each change: past 90 degrees of pitch the angles come back in another form, and it would jump.
    System.Numerics.Vector3 euler;

    public int LightCount { get; set; }
    public int currentLight { get; private set; }

    protected override void Created()
    {
        var header = ((RectNode)Transform).Row();
        var group = Add<ToggleGroup>();
        for (var i = 0; i < LightCount; i++)
        {
            var tab = header.Toggle(i.ToString(), group);
            tab.Changed += _ => OnToggleLight(tab);
        }
        switchBtn = header.Switch();
        switchBtn.Changed += OpenLight;
        x = AddSlider("pitch", 360, OnSliderX);
        y = AddSlider("yaw", 360, OnSliderY);
        indensity = AddSlider("intensity", MaxIntensity, OnIndensity);
        header.Object.Below<Toggle>(hidden: true)!.IsOn = true;
    }

    /// <summary>The toggle's object is named after the number of its light.</summary>
    public void OnToggleLight(Toggle t)
    {
        if (t.IsOn) OnChangeLight(int.Parse(t.Object.Name));
    }

    /// <summary>If there is no such light, the controls do nothing until another one is chosen.</summary>
    public void OnChangeLight(int index)
    {
        currentLight = index;
        target = SceneObject.Find("light" + index)?.Get<Light>();
        switchBtn.SetSilently(target is { Enabled: true });
        if (target == null) return;
        euler = target.Transform.LocalEuler;
        x.SetSilently(euler.X);
        y.SetSilently(euler.Y);
        indensity.SetSilently(target.Intensity);
    }

    public void OpenLight(bool isOpen) => target?.Enabled = isOpen;

    void OnSliderX(float degrees) => target?.Transform.LocalEuler = euler = euler with { X = degrees };
    void OnSliderY(float degrees) => target?.Transform.LocalEuler = euler = euler with { Y = degrees };
    void OnIndensity(float intensity) => target?.Intensity = intensity;

    Slider AddSlider(string caption, float max, Action<float> changed)
    {
        var row = ((RectNode)Transform).Row();
        row.Text(caption, cells: 2);
        var slider = row.Slider(cells: 3);
        slider.Max = max;
        slider.Changed += changed;
        return slider;
    }
}
