/*
 * Binds a column of controls to the shader properties of one material. Created builds the rows,
 * and each helper both writes its property on input and adds a display action that reads it back.
 * ShowMaterial runs those actions, so a change made through one control also refreshes the others.
 * The colour window and the HDR slider share targetColorKey and oldColor: EditColor sets them,
 * picking writes the colour live, and OnCloseColor restores or keeps it.
 */
using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>Edits one lit material. The maps and the emission show only with the shader "DetailedLit".</summary>
public sealed class MatPanel : Component
{
    const string BaseColor = "_BaseColor";
    const string EmissionColor = "_EmissionColor";
    const string EmissionMap = "_EmissionMap";
    const string MetallicMap = "_MetallicGlossMap";
    const string Emission = "_EMISSION";
    const float MaxStops = 4;

    /// <summary>Each shows one property of a material in its control.</summary>
    readonly List<Action<Material>> displays = [];
    Material? _currentMat;
    ColorWindow _colorWindow = null!;
    Slider _hdrSlider = null!;
    /// <summary>The colour property that is being edited; empty if there is none.</summary>
    string targetColorKey = "";
    /// <summary>
    /// Read from the material when editing starts, so it keeps an HDR colour unclamped for a
    /// cancel.
    /// </summary>
    Vector4 oldColor;

    public Material? Current => _currentMat;

    RectNode Node => (RectNode)Transform;

    protected override void Created()
    {
        var color = AddRow("基础色");
        AddMap(color, "_BaseMap", tapped: null);
        AddSwatch(color, BaseColor);
        var metal = AddRow("金属度");
        AddMap(metal, MetallicMap, ClearMetallicMap);
        AddSlider(metal, "_Metallic", cells: 3);
        AddSlider(AddRow("光滑度"), "_Smoothness", cells: 4);
        var normal = AddRow("法线");
        AddMap(normal, "_BumpMap", tapped: null);
        AddSlider(normal, "_BumpScale", cells: 3).Max = 2;
        var emission = AddRow("自发光");
        AddMap(emission, EmissionMap, () => ToggleEmission(true));
        AddSwatch(emission, EmissionColor);
        var emissionToggle = emission.Switch().Slim();
        emissionToggle.Changed += ToggleEmission;
        // The toggle must be set silently: through ToggleEmission, merely showing a material with
        // emission on would remove its emission map.
        displays.Add(material => emissionToggle.SetSilently(material.Get<float>(Emission) != 0));

        _hdrSlider = AddRow("HDR").Slider(cells: 4).Slim();
        _hdrSlider.Max = MaxStops;
        _hdrSlider.Changed += _ => OnHdrSlider();
        _colorWindow = new(Node);
        _colorWindow.picker.Picked += _ => OnPickColor();
        _colorWindow.Closed += OnCloseColor;
    }

    RectNode AddRow(string caption)
    {
        var row = Node.Row();
        row.Line(caption, cells: 2);
        return row;
    }

    /// <summary>
    /// With tapped null the map is only a preview: the button is disabled, and adding a null
    /// handler has no effect.
    /// </summary>
    void AddMap(RectNode row, string property, Action? tapped)
    {
        var button = row.Button("").Slim();
        button.Interactable = tapped != null;
        button.Clicked += tapped;
        displays.Add(material =>
        {
            button.Face!.Texture = material.Get<Texture>(property);
            button.Face.Color = button.Face.Texture == null ? Look.Dark : Look.White;
        });
    }

    void AddSwatch(RectNode row, string property)
    {
        var button = row.Button("", cells: 2).Slim();
        button.Clicked += () => EditColor(property);
        // An HDR colour exceeds what a face can show, so each channel is capped: (1.2, 3.2, 4)
        // appears as (1, 1, 1). Alpha is forced to 1 to keep the swatch visible.
        displays.Add(material => button.Face!.Color = Vector4.Min(material.Get<Vector4>(property), Vector4.One) with { W = 1 });
    }

    Slider AddSlider(RectNode row, string property, int cells)
    {
        var slider = row.Slider(cells).Slim();
        slider.Changed += value => _currentMat?.Set(property, value);
        displays.Add(material => slider.SetSilently(material.Get<float>(property)));
        return slider;
    }

    /// <summary>A colour that was being edited on the previous material is kept.</summary>
    public void SetMaterial(Material material)
    {
        // This must come before _currentMat changes, because OnCloseColor writes to and redraws
        // whatever material is current.
        _colorWindow.Close(isConfirmed: true);
        _currentMat = material;
        _hdrSlider.SetSilently(0);
        ShowMaterial();
    }

    void ShowMaterial()
    {
        if (_currentMat == null) return;
        foreach (var display in displays) display(_currentMat);
    }

    /// <summary>
    /// Removes the map together with the shader switch that goes with it, and resets both sliders'
    /// values to 0 and 0.5.
    /// </summary>
    void ClearMetallicMap()
    {
        _currentMat?.Set(MetallicMap, null);
        _currentMat?.Set("_METALLICSPECGLOSSMAP", false);
        _currentMat?.Set("_Metallic", 0f);
        _currentMat?.Set("_Smoothness", 0.5f);
        ShowMaterial();
    }

    /// <summary>Turning emission on also removes its map, so that the whole surface glows.</summary>
    public void ToggleEmission(bool isOn)
    {
        _currentMat?.Set(Emission, isOn);
        if (isOn) _currentMat?.Set(EmissionMap, null);
        ShowMaterial();
    }

    void EditColor(string property)
    {
        if (_currentMat == null) return;
        targetColorKey = property;
        oldColor = _currentMat.Get<Vector4>(property);
        // The boost starts again at 0 for every edit, so stops meant for the emission can't scale
        // a base colour picked next.
        _hdrSlider.SetSilently(0);
        _colorWindow.Open(oldColor);
    }

    void OnPickColor()
    {
        if (targetColorKey != "") SetPickedColor(targetColorKey);
    }

    // The wheel may hold the base colour or another material's, which must not become this one's emission.
    void OnHdrSlider()
    {
        // Read first, because EditColor sets the slider back to 0; the value is put back before
        // the colour is computed.
        var stops = _hdrSlider.Value;
        if (targetColorKey != EmissionColor) EditColor(EmissionColor);
        _hdrSlider.SetSilently(stops);
        SetPickedColor(EmissionColor);
    }

    void SetPickedColor(string property)
    {
        var color = _colorWindow.picker.pickedColor;
        // The slider counts stops, each doubling the colour: at 2, a channel of 0.5 becomes 2.
        // Alpha would be scaled as well, so it is set to 1. At 0 the picked colour is stored with
        // its own alpha.
        _currentMat?.Set(property, _hdrSlider.Value == 0 ? color : (color * MathF.Pow(2, _hdrSlider.Value)) with { W = 1 });
        ShowMaterial();
    }

    void OnCloseColor(bool isConfirmed)
    {
        // The restore needs the key, so the key is cleared only afterwards.
        if (!isConfirmed) _currentMat?.Set(targetColorKey, oldColor);
        targetColorKey = "";
        _hdrSlider.SetSilently(0);
        ShowMaterial();
    }
}
