using Google.Protobuf;
using Tovix.Platform;
using Tovix3.Tools;
using static Tovix3.LightNode.Types;
using static Tovix3.LightRanges;

namespace Tovix3;

/// <summary>A light node. Converts between the light's values and those in commands and files, mostly sliders from 0 to 100.</summary>
public sealed class ArchiveLight() : ArchiveBase(NodeType.Light, "灯光")
{
    const float DefaultBulb = 19;   // slider positions; a face one metre away is bright, but keeps its features
    const float DefaultSpot = 30;

    /// <summary>Allocates light numbers, which are unique across all light types.</summary>
    static readonly IdIndexDic indexDic = new();
    // Both by type.
    static readonly string[] lightNames = ["spot_", "dir_", "point_"];
    static readonly string[] models = ["spot_model", "directional_model", "point_model"];

    /// <summary>The sun with the lowest number is the main light. Only the sun of a background precedes it.</summary>
    public int lightIndex
    {
        get;
        private set
        {
            field = value;
            thisLight.Rank = value + 1;
        }
    }

    /// <summary>Lights from older files keep their even scale, and draw no rims, so that they look the same.</summary>
    bool isWideScale
    {
        get => thisLight.Rim > 0;
        set => thisLight.Rim = value ? 1 : 0;
    }

    /// <summary>Whether the light's range is drawn while it is selected.</summary>
    public bool isShowRangeSubline { get; set; } = true;

    public Light thisLight { get; private set; } = null!;

    /// <summary>The current settings. Assigned settings take effect immediately.</summary>
    public LightNode curNode { get => GetLightData(); set => SetLightData(value); }

    public void Init(TXLightType t)
    {
        thisLight = Get<Light>()!;
        lightIndex = indexDic.GetId();
        isWideScale = true;
        if (t == TXLightType.Point) thisLight.Range = 0.3f * MaxRange;
        // With distance falloff, the sun's intensity would be too dim for a lamp.
        if (t != TXLightType.Directional)
            thisLight.Intensity = IntensityAt(t == TXLightType.Point ? DefaultBulb : DefaultSpot, (LightKind)t, isWideScale);
        UpdateLightType(t);
    }

    protected override void Destroyed() => indexDic.RemoveId(lightIndex);

    public TXLightType GetTXLightType() => (TXLightType)thisLight.Kind;

    /// <summary>Changes the light's type, icon and name. Unknown types are ignored.</summary>
    public void UpdateLightType(TXLightType t)
    {
        if (!ProtocalTools.IsKnown(t)) return;
        thisLight.Kind = (LightKind)t;
        for (var type = 0; type < models.Length; type++) Transform.Child(models[type])!.Object.Active = type == (int)t;
        Object.Name = lightNames[(int)t] + lightIndex;
    }

    /// <summary>Changes the type, but not the settings: the same slider position is another intensity for a sun than for a lamp.</summary>
    public void OnReplace(TXLightType t)
    {
        var node = GetLightData(digits: 3);
        node.LType = t;
        SetLightData(node);
    }

    public LightNode GetLightData() => GetLightData(digits: 0);

    // Hosts and menus get whole slider values. Records need more digits, or every save and copy would change the lighting slightly.
    LightNode GetLightData(int digits)
    {
        return new()
        {
            LightIndex = lightIndex,
            Name = Object.Name,
            Object = index,
            LType = GetTXLightType(),
            Active = thisLight.Enabled,
            Color = ProtocalTools.Color32ToColor256(thisLight.Color),
            Intensity = MathF.Round(SliderOf(thisLight.Intensity, thisLight.Kind, isWideScale), digits),
            Range = 100 - ToSlider(thisLight.Range, 0, MaxRange),
            SpotAngle = ToSlider(thisLight.OuterAngle, 0, MaxOuterAngle),
            InnerSpotAngle = ToSlider(thisLight.InnerAngle, MinInnerAngle, MaxInnerAngle),
            CookieSize = ToSlider(thisLight.CookieSize, 0, MaxCookieSize),
            Shadows = (TXLightShadows)thisLight.Shadows,
            ShadowStrength = ToSlider(thisLight.ShadowStrength, 0, 1),
            IsShowRangeSubline = isShowRangeSubline,
            IsWideScale = isWideScale,
        };

        float ToSlider(float value, float min, float max) => MathF.Round(TovixUtils.ToOneHundred(value, min, max), digits);
    }

    /// <summary>Applies settings. The light keeps its number, and its name follows its type.</summary>
    public void SetLightData(LightNode node)
    {
        if (node.Color != null) thisLight.Color = ProtocalTools.Color256ToColor(node.Color);
        UpdateLightType(node.LType);
        isWideScale = node.IsWideScale;
        thisLight.Intensity = IntensityAt(node.Intensity, thisLight.Kind, isWideScale);
        thisLight.Range = TovixUtils.ToLerp(100 - node.Range, 0, MaxRange);
        thisLight.OuterAngle = TovixUtils.ToLerp(node.SpotAngle, 0, MaxOuterAngle);
        thisLight.InnerAngle = TovixUtils.ToLerp(node.InnerSpotAngle, MinInnerAngle, MaxInnerAngle);
        thisLight.CookieSize = TovixUtils.ToLerp(node.CookieSize, 0, MaxCookieSize);
        if (System.Enum.IsDefined(node.Shadows)) thisLight.Shadows = (LightShadows)node.Shadows;
        thisLight.ShadowStrength = TovixUtils.ToLerp(node.ShadowStrength, 0, 1);
        thisLight.Enabled = node.Active;
        isShowRangeSubline = node.IsShowRangeSubline;
    }

    protected override IMessage Appearance => new LightNode(GetLightData()) { Object = 0, LightIndex = 0, Name = "" };

    public override ArchiveNode Archive()
    {
        var node = GetLightData(digits: 3);
        node.Object = 0;   // the node index changes on load
        var record = Record(new LightExt { Node = node, LType = node.LType });
        record.Name = "";   // the name is stored in the extension
        return record;
    }

    public override void Unpack(ArchiveNode nd)
    {
        base.Unpack(nd);
        if (ProtocalTools.Unpack<LightExt>(nd.Ext, $"The light {Object.Name}")?.Node is not { } node) return;
        ReclaimNumber(node.LightIndex);
        SetLightData(node);
    }

    // Hosts address lights by number, so a loaded light reclaims its number. A copy finds it taken and keeps its new one.
    void ReclaimNumber(int number)
    {
        if (number < 0 || !indexDic.TryAddId(number)) return;
        indexDic.RemoveId(lightIndex);
        lightIndex = number;
    }
}
