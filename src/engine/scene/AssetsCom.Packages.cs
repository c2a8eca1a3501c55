using System.Numerics;
using Tovix.Platform;
using Tovix3.Native;
using VuVOD;
using static Tovix3.TovixSceneProfile;
using static Tovix3.UpdateBoxShow.Types;

namespace Tovix3;

// Creating nodes from packages. The node component is on an empty parent object, and the model is its child.
public sealed partial class AssetsCom
{
    const string SceneProfile = "SceneProfile";

    void AddProp(AddProp request)
    {
        if (AddPropCheckLoad(request.Id, request.Path) is not { } entity) return;
        if (Request.Sender == Sender.Host) PlaceNew(entity, () => SelectNew(entity));   // it stands where its package puts it
        else PlaceNewProp(entity);
        ArchiveCom.Get.SceneSnapshot();
    }

    /// <summary>Finds room for somebody's new prop or picture, brings it into the free view and selects it.</summary>
    static void PlaceNewProp(GoEntity entity)
    {
        entity.Transform.Position = Vector3.Zero;   // the search expects it there
        entity.Transform.Position = FreePlace.ForProp(entity.Transform);
        PlaceNew(entity, () =>
        {
            if (TovixUtils.CalculateBounds(entity.Transform) is var box && !FreePlace.IsGround(box)) Framing.Reveal(box);
            SelectNew(entity);
        });
    }

    void AddScene(AddScene request)
    {
        if (AddSceneCheckLoad(request.Id, request.Path) is not { } entity) return;
        if (PreferenceSettingCom.isAutoSelect) InputCom.Get.SelectTargetObject(entity, startOpt: true, isSendSelectEvt: true);
        ArchiveCom.Get.SceneSnapshot();
    }

    /// <summary>
    /// Calls <paramref name="done"/> once a new object is placed. With the grid preference on, the object first follows the pointer
    /// until the user drops it.
    /// </summary>
    public static void PlaceNew(GoEntity entity, Action done)
    {
        if (PreferenceSettingCom.isAlignGrid) InputCom.Get.StartGrabObj(entity.Transform, done);
        else done();
    }

    /// <summary>Brings a new lamp or camera into the free view, and selects it.</summary>
    public static void PlaceNewAimed(GoEntity entity) => PlaceNew(entity, () =>
    {
        Framing.Reveal(TovixUtils.CalculateBounds(ObjSelectCom.HandleOf(entity.Get<ArchiveBase>()!)));
        SelectNew(entity, always: true);
    });

    /// <summary>Selects and frames a new object, as far as the preferences ask for it.</summary>
    public static void SelectNew(GoEntity entity, bool always = false)
    {
        if (always || PreferenceSettingCom.isAutoSelect) InputCom.Get.SelectTargetObject(entity, startOpt: true, isSendSelectEvt: true);
        if (PreferenceSettingCom.isAutoBox) ObjSelectCom.Get.UpdateBoxSelect(ShowType.SceneObject, "", entity.id);
    }

    /// <summary>Loads the package if needed and adds its prop. Returns null on failure.</summary>
    public GoEntity? AddPropCheckLoad(string id, string path, int index = -1) =>
        AddCheckLoad(nameof(AddProp), AddProp, id, path, index);

    /// <summary>Loads the package if needed and adds its background. Returns null on failure.</summary>
    internal GoEntity? AddSceneCheckLoad(string id, string path, int index = -1) =>
        AddCheckLoad(nameof(AddScene), AddScene, id, path, index);

    GoEntity? AddCheckLoad(string command, Func<string, int, GoEntity?> add, string id, string path, int index)
    {
        if (!LoadAsset(id, path))
        {
            Log.Warn($"{command} Cant Find : {path}");
            return null;
        }
        var entity = add(id, index);
        entity?.Get<ArchiveBase>()!.filePath = path;
        return entity;
    }

    public GoEntity? AddProp(string id, int index)
    {
        if (GetAsset(id) is not { } asset)
        {
            Log.Warn("AddProp Cant Find : " + id);
            return null;
        }
        if (CreateModelNode<ArchiveProp>(asset) is not { } node) return null;
        // The show/hide switch for props works by layer, so every prop needs this layer.
        TovixUtils.ChangeSelfAndChildLayer(node.Transform, SceneLayers.Prop);
        return RegisterNode(node, index, id);
    }

    /// <summary>Adds a background and applies its lighting, sky and camera position.</summary>
    public GoEntity? AddScene(string id, int index)
    {
        if (GetAsset(id) is not { } asset || CreateModelNode<ArchiveScene>(asset) is not { } node) return null;
        if (asset.bundle.Load<TovixSceneProfile>(SceneProfile) is { } profile)
        {
            ApplySky(profile, asset);
            AdoptCamera(node.Object);
            // A restored background must not overwrite the main light, which the user may have edited since it was added.
            if (!ArchiveCom.Get.isRestoring && LightCom.Get.GetMainLight() is { } main)
            {
                node.isLightTaken = AdoptSun(main, node.Object);
                main.Enabled = profile.isMainLightOn;
            }
            Ring.Get.Execute<SceneLine>(line => line.showSk = profile.isGradientBgOn);
            ApplyEnvironment(profile, asset);
            StoreSkyInCameras(profile);
        }
        if (RegisterNode(node, index, id) is not { } entity) return null;
        if (asset.bundle.Load<VolumeProfile>("Global Volume Profile") is { } effects) AddVolume(node, effects);
        // The newer floor covers an older one.
        foreach (var renderer in node.Object.AllBelow<Renderer>(hidden: true)) renderer.CoplanarOrder = node.index;
        return entity;
    }

    /// <summary>Creates an empty object with the node component, and the package's model as its child.</summary>
    static T? CreateModelNode<T>(TovixAsset asset) where T : ArchiveBase, new()
    {
        if (asset.GetModelResource() is not { } template) return null;
        var model = template.Copy();
        model.Name = model.Name[..^"(Clone)".Length];
        var parent = new SceneObject(model.Name + "_parent");
        model.Transform.SetParent(parent.Transform);
        var node = parent.Add<T>();
        node.InitTovixAssetData(asset);
        return node;
    }

    // The scene's own volume belongs to the current camera, so switching cameras would remove effects that were added there. It overrides
    // those of the backgrounds, and a newer background those of an older one, also if a file or undo brings them back in another order.
    static void AddVolume(ArchiveScene background, VolumeProfile effects) =>
        background.Transform.Children[0].Object.Add<Volume>(volume =>
        {
            volume.Priority = int.MinValue + background.index;
            volume.Shared = effects;
        });

    void ApplySky(TovixSceneProfile profile, TovixAsset asset)
    {
        switch (profile.skyBoxType)
        {
            case SkyBoxType.None: AddSkyBox(null); break;
            case SkyBoxType.Custom when asset.bundle.Load<Material>(profile.skybox) is { } custom: AddSkyBox(custom); break;
            case SkyBoxType.Custom: Log.Error($"{asset.bundle} has no sky \"{profile.skybox}\""); break;
            default: AddDefaultSkybox(profile.skyBoxType); break;
        }
    }

    /// <summary>
    /// Stores the new sky in the current camera, because a camera reapplies its own sky whenever it is selected, and in those that had the
    /// same sky as the current one.
    /// </summary>
    static void StoreSkyInCameras(TovixSceneProfile profile)
    {
        if (ArchiveCom.Get.isRestoring || CameraCom.Get.Current is not { cameraNode: var current } camera) return;
        var previous = (current.IsShowHdr, current.HdrName);
        Ring.Get.Execute<ArchiveCamera>(other =>
        {
            var view = other.cameraNode;
            if ((view.IsShowHdr, view.HdrName) != previous) return;
            view.IsShowBg = profile.isGradientBgOn;
            view.IsShowHdr = profile.skyBoxType != SkyBoxType.None;
            if (profile.skyBoxType > SkyBoxType.Custom) view.HdrName = profile.skyBoxType.ToString();
        });
        if (profile.skyBoxType > SkyBoxType.Custom) camera.Look.Apply();   // with the camera's angle and exposure, as after a reload
    }

    /// <summary>Moves the current camera to the viewpoint stored in a new background.</summary>
    static void AdoptCamera(SceneObject model)
    {
        if (model.Below<Camera>() is not { } camera) return;
        if (!ArchiveCom.Get.isRestoring) CameraCom.Get.SetCurCamera(camera);
        camera.Object.Active = false;
    }

    /// <summary>Copies the sun of a new place into the main light and disables it. Returns false if there is none.</summary>
    static bool AdoptSun(Light main, SceneObject place)
    {
        if (SunOf(place) is not { } sun) return false;
        main.Transform.Rotation = sun.Transform.Rotation;
        main.Color = sun.Color;
        main.Intensity = sun.Intensity;
        main.Shadows = sun.Shadows;
        main.ShadowStrength = sun.ShadowStrength;
        sun.Enabled = false;
        return true;
    }

    internal static Light? SunOf(SceneObject model) =>
        model.AllBelow<Light>().Find(static l => l is { Kind: LightKind.Directional, Enabled: true });

    void ApplyEnvironment(TovixSceneProfile profile, TovixAsset asset)
    {
        switch (profile.reflectHDRType)
        {
            case ReflectHDRType.Custom: AddHDR(asset.bundle.Load<CubeMap>(profile.reflectHDRTex)); break;
            case ReflectHDRType.None: ResetReflection(); break;
            default: AddDefaultHDR(profile.reflectHDRType.ToString()); break;
        }
        if (profile.isAmbientColorOn)
        {
            AddDefaultShadowColor(profile.ambientColor);
            return;
        }
        Surroundings.Ambient = profile.ambientMode;
        Surroundings.AmbientIntensity = profile.skyIntensityMul;
        Surroundings.SkyColor = profile.skyColor;
        Surroundings.EquatorColor = profile.equatorColor;
        Surroundings.GroundColor = profile.groundColor;
    }
}
