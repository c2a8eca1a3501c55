using Tovix.Platform;

namespace RuruzAdi;

/// <summary>Reserved for a settings window. It has no behaviour: the settings are in the bottom menu.</summary>
public sealed class SettingView : Component;
