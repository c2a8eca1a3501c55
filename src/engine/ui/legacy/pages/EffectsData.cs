namespace RuruzAdi;

/// <summary>Describes an effect by the captions of its controls.</summary>
public sealed record EffectsData(string name, int id)
{
    public bool enable { get; set; }
    public List<string> sliderList { get; } = [];
    public List<string> colorList { get; } = [];
    public List<string> togList { get; } = [];
    /// <summary>The options of each dropdown.</summary>
    public Dictionary<string, List<string>> dropList { get; } = [];
}
