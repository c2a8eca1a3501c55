using Tovix.Platform;
using Tovix3.Tools;
using static Tovix3.LightNode.Types;

namespace Tovix3;

/// <summary>A light, and its settings as commands and files know them: mostly sliders from 0 to 100.</summary>
public sealed class ArchiveLight : ArchiveBase
{
    const float MaxRange = 9, NewLamp = 5;

    /// <summary>The numbers in use: a number means one light, whatever its kind.</summary>
    static readonly IdIndexDic indexDic = new();
    static readonly string[] lightNames = ["spot_", "dir_", "point_"];

    SceneObject point_model = null!, spot_model = null!, directional_model = null!;

    public int lightIndex { get; private set; }

    /// <summary>Selected, it shows how far it reaches.</summary>
    public bool isShowRangeSubline { get; set; } = true;

    public Light thisLight { get; private set; } = null!;

    /// <summary>The present settings; written ones act at once.</summary>
    public LightNode curNode { get => GetLightData(); set => SetLightData(value); }

    float MaxIntensity => thisLight.Kind == LightKind.Directional ? 4 : 20;

    public ArchiveLight() => nodeType = NodeType.Light;

    public void Init(TXLightType t)
    {
        (point_model, spot_model, directional_model) = (Model("point_model"), Model("spot_model"), Model("directional_model"));
        thisLight = Get<Light>()!;
        lightIndex = indexDic.GetId();
        if (t == TXLightType.Point) thisLight.Range = 0.3f * MaxRange;
        if (t != TXLightType.Directional) thisLight.Intensity = NewLamp;   // a lamp as strong as the sun would be lost beside it
        UpdateLightType(t);

        SceneObject Model(string name) => Transform.Child(name)!.Object;
    }

    protected override void Destroyed() => indexDic.RemoveId(lightIndex);

    public TXLightType GetTXLightType() => (TXLightType)thisLight.Kind;

    /// <summary>A kind that nobody knows changes nothing.</summary>
    public void UpdateLightType(TXLightType t)
    {
        if (!System.Enum.IsDefined(t)) return;
        thisLight.Kind = (LightKind)t;
        point_model.Active = t == TXLightType.Point;
        spot_model.Active = t == TXLightType.Spot;
        directional_model.Active = t == TXLightType.Directional;
        Object.Name = lightNames[(int)t] + lightIndex;
    }

    public void OnReplace(TXLightType t) => UpdateLightType(t);

    public LightNode GetLightData() => GetLightData(digits: 0);

    // Sliders are whole numbers to whoever looks at them. A record that becomes a light again says more, or each save
    // and each copy would change the picture a little.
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
            Intensity = Slider(thisLight.Intensity, 0, MaxIntensity),
            Range = 100 - Slider(thisLight.Range, 0, MaxRange),
            SpotAngle = Slider(thisLight.OuterAngle, 0, 178),
            InnerSpotAngle = Slider(thisLight.InnerAngle, 1, 179),
            CookieSize = Slider(thisLight.CookieSize, 0, 2),
            Shadows = (TXLightShadows)thisLight.Shadows,
            ShadowStrength = Slider(thisLight.ShadowStrength, 0, 1),
            IsShowRangeSubline = isShowRangeSubline,
        };

        float Slider(float value, float min, float max) => MathF.Round(TovixUtils.ToOneHundred(value, min, max), digits);
    }

    /// <summary>It keeps its number; the name follows the kind.</summary>
    public void SetLightData(LightNode node)
    {
        if (node.Color != null) thisLight.Color = ProtocalTools.Color256ToColor(node.Color);
        UpdateLightType(node.LType);
        thisLight.Intensity = TovixUtils.ToLerp(node.Intensity, 0, MaxIntensity);
        thisLight.Range = TovixUtils.ToLerp(100 - node.Range, 0, MaxRange);
        thisLight.OuterAngle = TovixUtils.ToLerp(node.SpotAngle, 0, 178);
        thisLight.InnerAngle = TovixUtils.ToLerp(node.InnerSpotAngle, 1, 179);
        thisLight.CookieSize = TovixUtils.ToLerp(node.CookieSize, 0, 2);
        if (System.Enum.IsDefined(node.Shadows)) thisLight.Shadows = (LightShadows)node.Shadows;
        thisLight.ShadowStrength = TovixUtils.ToLerp(node.ShadowStrength, 0, 1);
        thisLight.Enabled = node.Active;
        isShowRangeSubline = node.IsShowRangeSubline;
    }

    public override ArchiveNode Archive()
    {
        var node = GetLightData(digits: 3);
        node.Object = 0;   // holds only today
        var record = Record(new LightExt { Node = node, LType = node.LType });
        record.Name = "";   // it is in the settings
        return record;
    }

    public override void Unpack(ArchiveNode nd)
    {
        base.Unpack(nd);
        Log.Info($"读取到灯光 : {nd.Name} ==> {Object.Name}");
        ProtocalTools.SetLocalTransform(nd.Root, Transform);
        if (ProtocalTools.Unpack<LightExt>(nd.Ext, $"The light {Object.Name}")?.Node is not { } node) return;
        TakeNumber(node.LightIndex);
        SetLightData(node);
    }

    // Hosts name lights by their numbers: after a load they should mean the same ones. Copies find theirs taken.
    void TakeNumber(int wanted)
    {
        if (wanted < 0 || !indexDic.TryAddId(wanted)) return;
        indexDic.RemoveId(lightIndex);
        lightIndex = wanted;
    }
}
