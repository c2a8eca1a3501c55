using Tovix.Platform;
using Tovix3.Native;
using Tovix3.Painting;
using Tovix3.Tools;
using VuVOD;

namespace Tovix3;

/// <summary>Creates the services. Their order here is also the order in which the handlers of one command run.</summary>
public sealed class Init : Component
{
    protected override void Created()
    {
        var world = World.Get;
        world.AddSingleton<NativeBridgeCom>();
        world.AddSingleton<InputCom>();
        world.AddSingleton<SceneCom>();
        world.AddSingleton<LayerCom>();
        world.AddSingleton<PaintingCom>();
        world.AddSingleton<AssetsCom>();
        world.AddSingleton<ArchiveCom>();
        world.AddSingleton<CameraCom>();
        world.AddSingleton<ModelSublineCom>();
        world.AddSingleton<OptModelIkCom>();
        world.AddSingleton<OperStackCom>();
        world.AddSingleton<ObjSelectCom>();
        world.AddSingleton<GlobalTimeCom>();
        world.AddSingleton<LightCom>();
        world.AddSingleton<ConstraintCom>();
        world.AddSingleton<AdsorbCom>();
        world.AddSingleton<ResCom>();
        world.AddSingleton<LocatorCom>();
        world.AddSingleton<PathCom>();
        world.AddSingleton<Note3DCom>();
        world.AddSingleton<BoundBoxCom>();
        world.AddSingleton<RelationCom>();
        world.AddSingleton<GroupCom>();
        world.AddSingleton<ChannelBoxCom>();
        world.AddSingleton<DisplayLayerCom>();
        world.AddSingleton<ModelRangeSublineCom>();
        world.AddSingleton<IKFKControlCom>();
        world.AddSingleton<PreferenceSettingCom>();
        world.AddSingleton<MaterialCom>();
        world.AddSingleton<AICom>();
        world.AddSingleton<PropCom>();
        world.AddSingleton<TimeLineCom>();
        world.AddSingleton<EngineChangeCom>();   // the last, so that all others have settled
    }

    protected override void Started() => ProtocalTools.SendProtocal(Method.InitComplete);
}
