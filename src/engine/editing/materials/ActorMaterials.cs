using System.Numerics;
using Tovix.Platform;
using Tovix3.Tools;

namespace Tovix3;

/// <summary>Connects one figure's profile records with the profiles in its package and with its renderers.</summary>
sealed class ActorMaterials(ArchiveActor actor, TovixActorMaterialProfile config, Package package, MaterialSwap swap)
{
    static Texture Blank => field ??= new(new Pixels(1, 1, [255, 255, 255, 255]), mips: false, MaterialKeys.NoTexture);

    /// <summary>
    /// Gives the figure one record for each profile of its package. Those that it has are kept; after a replacement they are another
    /// figure's.
    /// </summary>
    public void InitActorMat() =>
        actor.matprofiles = [.. config.materialProfiles.Select(profile => GetDataByName(profile.profileName) ?? CreateRecord(profile))];

    /// <summary>Puts on a profile with all settings of its record. Returns false if there is no such profile.</summary>
    public bool SetAllMaterial(string profileName)
    {
        if (GetMaterialConfigByName(profileName) is not { } profile || GetDataByName(profileName) is not { } record) return false;
        foreach (var part in profile.partMatConfig) SetPartMaterial(part);
        Log.Info("ApplyActor");
        actor.curMaterialName = profileName;
        foreach (var part in record.PartDatas) ApplyPart(profile, part.PartName, part.KeyValue);
        return true;
    }

    /// <summary>Gives the figure the materials that it had before any profile was applied.</summary>
    public void RestoreModelMaterials()
    {
        var model = actor.rig.Transform;
        var template = AssetsCom.Get.GetAsset(actor.id)?.GetModelResource()?.Transform;
        foreach (var renderer in model.Object.AllBelow<Renderer>(hidden: true))
        {
            if (!IsOwn(renderer)) continue;
            var path = TovixUtils.GetPathNameInParent(renderer.Transform, model);
            if ((path == "" ? template : template?.Child(path))?.Get<Renderer>() is not { } original) continue;
            renderer.Overrides.Clear();
            swap.SetOwn(renderer, original.Materials);
        }
    }

    /// <summary>
    /// Changes a setting of one part, or of all if the name is empty. The figure changes only if it wears that profile. Returns false if no
    /// such part has that setting, or the value does not suit it.
    /// </summary>
    public bool ChangeActor(string profileName, string partName, MaterialKeyValue setting)
    {
        if (GetMaterialConfigByName(profileName) is not { } profile || GetDataByName(profileName) is not { } record) return false;
        if (!IsValid(profile, setting)) return false;
        Log.Info("ChangeActor");
        // Without a name the edit would be lost, because the records then count as mere defaults.
        if (actor.curMaterialName == "")
        {
            if (IsWorn(profileName)) SetAllMaterial(profileName);
            else actor.curMaterialName = config.materialProfiles.Find(other => IsWorn(other.profileName))?.profileName ?? "";
        }
        var isFound = false;
        foreach (var part in record.PartDatas.Where(part => partName == "" || part.PartName == partName))
            for (var i = 0; i < part.KeyValue.Count; i++)
            {
                if (part.KeyValue[i].Key != setting.Key) continue;
                isFound = true;
                part.KeyValue[i] = setting.Clone();
                if (actor.curMaterialName == profileName) ApplyPart(profile, part.PartName, [setting]);
            }
        return isFound;
    }

    // A value that cannot be shown must not be stored either, or the figure would look different after loading.
    static bool IsValid(TovixMaterialProfile profile, MaterialKeyValue setting) => setting.Key switch
    {
        MaterialKeys.AvailableTexture => false,
        MaterialKeys.Texture => setting.StrValue is "" or MaterialKeys.NoTexture || profile.texs.Contains(setting.StrValue),
        MaterialKeys.Color => setting.ColorValue != null,
        _ => float.IsFinite(setting.FloatValue),
    };

    MaterialProfile? GetDataByName(string name) => actor.matprofiles?.FirstOrDefault(record => record.ProfileName == name);

    TovixMaterialProfile? GetMaterialConfigByName(string name) => config.materialProfiles.Find(profile => profile.profileName == name);

    TovixActorPartsConfig? GetPartsConfigByName(string name) => config.partsConfig.Find(part => part.partName == name);

    Material[] MaterialsOf(TovixMaterialPartConfig part) => [.. part.mats.Select(package.Load<Material>).OfType<Material>()];

    /// <summary>Whether the figure wears that profile. A new figure wears one of them without having been told to.</summary>
    public bool IsWorn(string profileName) => actor.curMaterialName != "" ? actor.curMaterialName == profileName
        : GetMaterialConfigByName(profileName) is { } profile && profile.partMatConfig.All(part =>
            RenderersOf(part.partName).All(renderer => swap.GetOwn(renderer).Select(static m => m.Name).SequenceEqual(part.mats)));

    MaterialProfile CreateRecord(TovixMaterialProfile profile)
    {
        var record = new MaterialProfile { ProfileName = profile.profileName };
        foreach (var part in profile.partMatConfig)
        {
            var settings = MaterialsOf(part) is [var first, ..]
                ? ShaderUtils.GetEditAbleParmeters(first).SelectMany(parameter => DefaultSettings(parameter, profile, first))
                : [];
            record.PartDatas.Add(new MaterialPartData { PartName = part.partName, KeyValue = { settings } });
        }
        return record;
    }

    static MaterialKeyValue[] DefaultSettings(EditAbleParmeter parameter, TovixMaterialProfile profile, Material own) => parameter switch
    {
        EditAbleParmeter.MainTexture =>
        [
            .. profile.texs.Select(static name => new MaterialKeyValue { Key = MaterialKeys.AvailableTexture, StrValue = name }),
            new() { Key = MaterialKeys.Texture },
        ],
        EditAbleParmeter.Color => [new() { Key = MaterialKeys.Color, ColorValue = ProtocalTools.Color32ToColor256(Vector4.One) }],
        EditAbleParmeter.Metallic => [new() { Key = MaterialKeys.Metallic, FloatValue = ValueOf(own, parameter) }],
        EditAbleParmeter.Smoothness => [new() { Key = MaterialKeys.Smoothness, FloatValue = ValueOf(own, parameter) }],
        EditAbleParmeter.UVOffset => [new() { Key = MaterialKeys.UvOffset }],
        EditAbleParmeter.UVScale => [new() { Key = MaterialKeys.UvScale, FloatValue = 1 }],
        _ => [],
    };

    // All settings are applied together, so starting from 0 would take the gloss off the eyes when the shirt is recoloured.
    static float ValueOf(Material material, EditAbleParmeter parameter) =>
        material.Get<float>(ShaderUtils.GetShaderProprety(material, parameter)!);

    void SetPartMaterial(TovixMaterialPartConfig part)
    {
        if (MaterialsOf(part) is not [_, ..] materials) return;
        foreach (var renderer in RenderersOf(part.partName))
        {
            renderer.Overrides.Clear();
            // Copies, because the UV settings are written into the materials.
            swap.SetOwn(renderer, Array.ConvertAll(materials, static material => material.Copy()));
        }
    }

    void ApplyPart(TovixMaterialProfile profile, string partName, IList<MaterialKeyValue> settings)
    {
        foreach (var renderer in RenderersOf(partName))
            foreach (var material in swap.GetOwn(renderer))
                foreach (var setting in settings) Apply(setting, profile, material, renderer.Overrides);
    }

    void Apply(MaterialKeyValue setting, TovixMaterialProfile profile, Material material, Properties overrides)
    {
        switch (setting.Key)
        {
            case MaterialKeys.Texture when Property(EditAbleParmeter.MainTexture) is { } name:
                if (setting.StrValue == "") overrides.Remove(name);
                else if (setting.StrValue == MaterialKeys.NoTexture) overrides.Set(name, Blank);
                else if (profile.texs.Contains(setting.StrValue)) overrides.Set(name, package.Load<Texture>(setting.StrValue));
                break;
            case MaterialKeys.Color when setting.ColorValue != null && Property(EditAbleParmeter.Color) is { } name:
                overrides.Set(name, ProtocalTools.Color256ToColor(setting.ColorValue));
                break;
            case MaterialKeys.Metallic when Property(EditAbleParmeter.Metallic) is { } name:
                overrides.Set(name, setting.FloatValue);
                break;
            case MaterialKeys.Smoothness when Property(EditAbleParmeter.Smoothness) is { } name:
                overrides.Set(name, setting.FloatValue);
                break;
            case MaterialKeys.UvOffset when Property(EditAbleParmeter.UVOffset) != null:
                material.MainOffset = new(setting.FloatValue);
                break;
            case MaterialKeys.UvScale when Property(EditAbleParmeter.UVScale) != null:
                material.MainScale = new(setting.FloatValue);
                break;
        }

        string? Property(EditAbleParmeter parameter) => ShaderUtils.GetShaderProprety(material, parameter);
    }

    /// <summary>Includes those of a hidden figure. Excludes attached nodes, whose objects may have the same names.</summary>
    IEnumerable<Renderer> RenderersOf(string partName)
    {
        var jointNames = GetPartsConfigByName(partName)?.jointsName ?? [];
        var objects = actor.Object.AllBelow<Transform>(hidden: true);
        return jointNames
            .SelectMany(name => objects.Find(t => t.Object.Name == name && IsOwn(t))?.Object.AllBelow<Renderer>(hidden: true) ?? [])
            .Where(renderer => IsOwn(renderer) && renderer.Get<FKBone>() == null);
    }

    bool IsOwn(Component component) => component.Object.Above<ArchiveBase>() == actor;
}
