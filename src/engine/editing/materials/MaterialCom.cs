using Tovix.Platform;
using Tovix3.Tools;
using VuVOD;

namespace Tovix3;

/// <summary>
/// Edits the material profiles of one figure at a time, and substitutes the materials of whole nodes. The profile records and the name of
/// the applied profile are kept on the figure's node, and are saved with it.
/// </summary>
public sealed class MaterialCom : ComSingleton<MaterialCom>
{
    readonly MaterialSwap swap = new();

    /// <summary>Raised when an edit ends because its figure is no longer selected, or is posed again.</summary>
    public event Action? EditEnded;

    ArchiveActor? curActor { get => field.Alive() ? field : null; set; }

    protected override void Created()
    {
        On<MaterialOperation>(Method.MaterialOperation, OnMaterialOperation);
        On<GetMaterialData>(Method.GetMaterialData, OnGetMaterialData);
    }

    /// <summary>The material that shows the surface normal as a colour. Logs an error and returns null if it is missing.</summary>
    public static Material? LoadNormalMaterial()
    {
        const string Id = "basic_mat";
        if (AssetsCom.Get.GetAsset(Id) == null) AssetsCom.Get.LoadAsset(Id, "mat/basic/" + Id);
        var material = AssetsCom.Get.GetAsset(Id)?.bundle.Load<Material>("tovix3_Normal");
        if (material == null) Log.Error("Cant Find normalMat!!!");
        return material;
    }

    /// <summary>The live profile records of the figure being edited, or null if there is none.</summary>
    public MaterialProfile[]? GetActorData() => curActor?.matprofiles;

    /// <summary>Whether the figure being edited wears that profile.</summary>
    public bool IsWorn(string profileName) => curActor is { } actor && LoadProfile(actor) is { } materials && materials.IsWorn(profileName);

    /// <summary>What the menus call a profile of the figure being edited.</summary>
    public string GetProfileTitle(string profileName)
    {
        var profiles = curActor is { } actor ? AssetsCom.Get.GetTovixActorMaterialProfile(actor.id)?.materialProfiles : null;
        return profiles?.Find(profile => profile.profileName == profileName) is { title: not "" } profile ? profile.title : profileName;
    }

    /// <summary>Draws a node and everything below it in one material, until <see cref="RestoreOriginMat"/> is called.</summary>
    public void ChangeMat(int index, Material material)
    {
        if (Ring.Get.GetGoEntity(index) is not { } entity) return;
        foreach (var renderer in ArchiveBase.PartsBelow<Renderer>(entity.Transform))
            if (renderer.Get<FKBone>() == null) swap.Substitute(renderer, material);
    }

    /// <summary>Gives a node and everything below it their own materials back, including a profile applied in the meantime.</summary>
    public void RestoreOriginMat(int index)
    {
        foreach (var renderer in Ring.Get.GetGoEntity(index)?.Object.AllBelow<Renderer>(hidden: true) ?? []) swap.Restore(renderer);
    }

    /// <summary>Puts the saved profile on a figure that has been restored from its record. An edit in progress is not affected.</summary>
    /// <param name="worn">The profile that the figure has worn so far, or an empty string.</param>
    public void ResertActor(ArchiveActor actor, string worn = "")
    {
        if (actor.curMaterialName != "") LoadProfile(actor)?.SetAllMaterial(actor.curMaterialName);
        else if (worn != "") LoadProfile(actor)?.RestoreModelMaterials();
        if (actor == curActor) LoadProfile(actor)?.InitActorMat();   // the record may be from before the edit, without profiles
    }

    /// <summary>Ends the edit, unless the figure is still the first selected object.</summary>
    public void EndEdit()
    {
        if (curActor == null || ObjSelectCom.Get.Selected is [var first, ..] && first.archiveBase == curActor) return;
        ForceEndEdit();
        EditEnded?.Invoke();
    }

    /// <summary>Ends the edit and brings back the figure's handles and bones.</summary>
    public void ForceEndEdit()
    {
        if (curActor is not { } actor) return;
        actor.rig.HideDuring(this, false);
        curActor = null;
    }

    void BeginEdit(ArchiveBase node)
    {
        ForceEndEdit();
        curActor = node as ArchiveActor;
        if (curActor is not { } actor || LoadProfile(actor) is not { } materials) return;
        materials.InitActorMat();
        actor.rig.HideDuring(this, true);
    }

    ActorMaterials? LoadProfile(ArchiveActor actor) => AssetsCom.Get.GetTovixActorMaterialProfile(actor.id) is { } config
        ? new(actor, config, AssetsCom.Get.GetAsset(actor.id)!.bundle, swap)
        : null;

    void OnGetMaterialData(GetMaterialData request)
    {
        if (Ring.Get.GetGoEntity(request.Index)?.Get<ArchiveBase>() is not { } node) return;
        BeginEdit(node);
        if (curActor == null) return;
        request.MateriaProfiles.Add(GetActorData() ?? []);
        ProtocalTools.SendProtocal(Method.OnSelectChangeBy3D, request);
    }

    void OnMaterialOperation(MaterialOperation request)
    {
        if (curActor is { } actor && request.OperKeyValue is { } setting && LoadProfile(actor) is { } materials
            && (setting.Key == MaterialKeys.Profile
                ? materials.SetAllMaterial(request.ProfilelName)
                : materials.ChangeActor(request.ProfilelName, request.PartName, setting))) return;
        Log.Warn("MaterialOperation changed nothing; GetMaterialData chooses a figure, and answers with its profiles, parts and settings");
    }
}
