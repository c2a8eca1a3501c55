using VuVOD;

namespace Tovix3;

/// <summary>Whether the two view cameras show guides. The editor does not add this service; its camera nodes decide.</summary>
public sealed class AppSettingCom : ComSingleton<AppSettingCom>
{
    public bool mainCameraGuides { get; set; }
    public bool deputyCameraGuides { get; set; } = true;
}
