namespace RuruzAdi;

public static class FLOAT_VIEW_EVENT
{
    public static readonly EventKey<BS_TYPE_CONFIG> CHANGE_TYPE = new();
}

/// <summary>A group of blend shape sliders: its caption, and the member of the configuration that lists them.</summary>
public sealed record BS_TYPE_CONFIG(string head_name, string config_name);

/// <summary>A blend shape slider. It drives the first of its shapes, and its type is its category in the filter bar.</summary>
public sealed record BS_CONFIG(string control_name, string[] control_bs, string control_type = "");
