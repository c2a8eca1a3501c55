namespace RuruzAdi;

/// <summary>Event keys for the resource catalogue and its downloads.</summary>
public static class DOWNLOAD_EVENT
{
    public static readonly EventKey UPDATE_RES_CONFIG = new();
    /// <summary>A catalogue has been loaded.</summary>
    public static readonly EventKey UPDATE_DOWNLOADVIEW = new();
    public static readonly EventKey<RES_TYPE, FileInfo> IMPORT_RES = new();
    public static readonly EventKey UPDATE_BASIC_SHADER = new();

    // Nothing posts these three yet.
    public static readonly EventKey<bool> OPEN_DOWNLOAD = new();
    public static readonly EventKey UPDATE_DOWNLOADVIEW_RES = new();
    public static readonly EventKey DOWNLOAD_RES = new();
}

/// <summary>Event keys for downloaded shaders.</summary>
public static class SHADER_EVENT
{
    public static readonly EventKey LOAD_BASIC_SHADER = new();
}
