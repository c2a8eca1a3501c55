namespace Zarn;

/// <summary>Owns the device that gizmos and the camera read: a touch screen, unless the workbench has replaced it with a mouse.</summary>
public sealed class ZarnInputDevice : ToolkitSingleton<ZarnInputDevice>
{
    const int MaxTouches = 10;

    /// <summary>Exists once the component has been active.</summary>
    public IInputDevice Device { get; internal set; } = null!;
    public InputDeviceType DeviceType => Device?.DeviceType ?? InputDeviceType.Mouse;

    public void Update_SystemCall() => Device.Update();

    protected override void Created() => Device = new TouchInputDevice(MaxTouches);
}
