using System.Numerics;

namespace RuruzAdi;

/// <summary>Event keys for the post-processing controls of the legacy panels.</summary>
public static class VOLUME_EVENT
{
    public static readonly EventKey<Vector3> SET_DOF_POINT = new();
    public static readonly EventKey<float> SET_GRAIN = new();
    public static readonly EventKey<float> SET_CHROMATIC = new();
    public static readonly EventKey<float, int> SET_VIG = new();   // value, control index
    public static readonly EventKey<float, int> SET_BLOOM = new();   // value, control index
    public static readonly EventKey<float, int> SET_COLOR_ADJUST = new();   // value, control index
    public static readonly EventKey<float, int> SET_DOF = new();   // value, control index
    public static readonly EventKey<Vector3, int> SET_COLOR_TONE = new();   // RGB, control index
    public static readonly EventKey SWITCH_COLOR_TONE = new();
    public static readonly EventKey<float, int> SET_COLOR_TONE_ALPHA = new();   // value, control index
    public static readonly EventKey<bool, int> SET_COLOR_TONE_TOGGLE = new();   // is on, control index
    public static readonly EventKey<VOLUME_TYPE, bool> SWITCH_VOLUME = new();
}

/// <summary>Event keys for the volume panel.</summary>
public static class RENDER_EVENT
{
    public static readonly EventKey<RENDER_TYPE, bool> SWITCH_VOLUME = new();
}
