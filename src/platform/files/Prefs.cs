using System.Text.Json;
using System.Text.Json.Nodes;

namespace Tovix.Platform;

/// <summary>Named user settings, stored in prefs.json in the data folder. Changes are saved at the end of the frame.</summary>
public static class Prefs
{
    const int MaxFileBytes = 16 << 20;
    static readonly HashSet<string> unsavedKeys = [];
    static JsonObject? values;
    static string file = "";
    static bool changed;

    public static int Get(string key, int fallback) => Find(key) is { } v && v.TryGetValue(out int number) ? number : fallback;
    public static float Get(string key, float fallback) =>
        Find(key) is { } v && v.TryGetValue(out float number) && float.IsFinite(number) ? number : fallback;
    public static string Get(string key, string fallback) => Find(key) is { } v && v.TryGetValue(out string? text) ? text : fallback;

    public static void Set(string key, int value) => Put(key, JsonValue.Create(value));
    public static void Set(string key, float value) => Put(key, JsonValue.Create(float.IsFinite(value) ? value : 0));
    public static void Set(string key, string value) => Put(key, JsonValue.Create(value));

    public static bool Has(string key) => Values.ContainsKey(key);

    public static void Remove(string key)
    {
        if (Values.Remove(key)) MarkChanged(key);
    }

    /// <summary>Called by the frame loop. Call it directly only when exiting without another frame.</summary>
    public static void Save()
    {
        if (!changed) return;
        changed = false;   // also after a failure, which would otherwise repeat in every frame
        var current = Values;
        using var shared = DataLock.Take();
        var latest = Load(file) ?? current;
        foreach (var key in unsavedKeys)
            if (current.TryGetPropertyValue(key, out var value)) latest[key] = value?.DeepClone();
            else latest.Remove(key);
        values = latest;
        if (Files.Write(file, latest.ToJsonString(new() { WriteIndented = true }))) unsavedKeys.Clear();
    }

    static JsonValue? Find(string key) => Values[key] as JsonValue;

    static void Put(string key, JsonValue value)
    {
        if (Values[key] is { } old && JsonNode.DeepEquals(old, value)) return;
        Values[key] = value;
        MarkChanged(key);
    }

    static void MarkChanged(string key)
    {
        unsavedKeys.Add(key);
        changed = true;
    }

    static JsonObject Values
    {
        get
        {
            var path = Path.Combine(Paths.Data, "prefs.json");
            if (values != null && path == file) return values;
            file = path;
            unsavedKeys.Clear();
            return values = Load(path) ?? [];
        }
    }

    /// <summary>Returns null if the file is missing or broken.</summary>
    static JsonObject? Load(string path)
    {
        if (Files.Read(path, MaxFileBytes) is not { } bytes) return null;
        try
        {
            if (JsonNode.Parse(bytes) is JsonObject read && read.Count >= 0) return read;   // Reading Count throws on duplicate keys.
        }
        catch (Exception e) when (e is JsonException or ArgumentException) { }
        Files.SetAside(path);
        return null;
    }
}
