/*
 * Fills the world with the services the engine works with, then tells the host that they are
 * there. Engine defines the "Start" scene as one object with this component, so loading that scene
 * triggers both steps. Created adds the singletons one after another, and Started sends
 * InitComplete. Engine sets the bridge's host before it loads the scene, so the message has a
 * receiver.
 */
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
        // Moving a line changes which service handles a shared command first. A new service goes
        // above EngineChangeCom, which has to stay at the end.
        var world = World.Get;
        world.AddSingleton(new NativeBridgeCom());
        world.AddSingleton(new InputCom());
        world.AddSingleton(new SceneCom());
        world.AddSingleton(new LayerCom());
        world.AddSingleton(new PaintingCom());
        world.AddSingleton(new AssetsCom());
        world.AddSingleton(new ArchiveCom());
        world.AddSingleton(new CameraCom());
        world.AddSingleton(new ModelSublineCom());
        world.AddSingleton(new OptModelIkCom());
        world.AddSingleton(new OperStackCom());
        world.AddSingleton(new ObjSelectCom());
        world.AddSingleton(new GlobalTimeCom());
        world.AddSingleton(new LightCom());
        world.AddSingleton(new ConstraintCom());
        world.AddSingleton(new AdsorbCom());
        world.AddSingleton(new ResCom());
        world.AddSingleton(new LocatorCom());
        world.AddSingleton(new PathCom());
        world.AddSingleton(new Note3DCom());
        world.AddSingleton(new BoundBoxCom());
        world.AddSingleton(new RelationCom());
        world.AddSingleton(new GroupCom());
        world.AddSingleton(new ChannelBoxCom());
        world.AddSingleton(new DisplayLayerCom());
        world.AddSingleton(new ModelRangeSublineCom());
        world.AddSingleton(new IKFKControlCom());
        world.AddSingleton(new PreferenceSettingCom());
        world.AddSingleton(new MaterialCom());
        world.AddSingleton(new AICom());
        world.AddSingleton(new PropCom());
        world.AddSingleton(new TimeLineCom());
        world.AddSingleton(new EngineChangeCom());   // the last, so that all others have settled
    }

    /// <summary>
    /// Sent from here rather than from Created, so that the list above is complete before the host
    /// is told.
    /// </summary>
    protected override void Started() => ProtocalTools.SendProtocal(Method.InitComplete);
}
