using RuruzAdi;
using Tovix.Platform;
using Tovix3.Native;
using Tovix3.Painting;
using Tovix3.Skies;

namespace Tovix3;

/// <summary>The whole program except its window. Open the window first, then call <see cref="Loop.Step"/> once per frame.</summary>
public static class Engine
{
    /// <summary>The services are created a few frames later; the host then receives InitComplete.</summary>
    public static void Start(IHost host)
    {
        NativeBridge.Host = host;
        RegisterRendering();
        RegisterTemplates();
        RegisterPackageComponents();
        RegisterScenes();
        Zarn.Toolkit.Register(static () => LayerCom.Get.mainCamera);
        Scenes.Load("Start");
    }

    static void RegisterRendering()
    {
        SceneLayers.RegisterNames();
        Shader.AddFrom(typeof(Engine).Assembly);
        PaintedSkies.Register();
        // The grid comes first, so that the ground shadow also darkens it.
        Drawing.Pipeline = new("real",
            [new StarsRenderFeature(), new SkyPaintingRenderFeature(), .. Drawing.BuiltInFeatures, new FrontCovertImgRenderFeature()]);
    }

    static void RegisterTemplates()
    {
        LayerTemplates.Register();
        MenuPlates.Register();
        NodeTemplates.Register();
    }

    /// <summary>The engine's component types that a package is allowed to contain.</summary>
    static void RegisterPackageComponents()
    {
        ComponentKinds.Add<StandardSkeleton>();
        ComponentKinds.Add<AIBones>();
        ComponentKinds.Add<PoseComponent>();
        ComponentKinds.Add<PoseEffector>();
        ComponentKinds.Add<Fan>();
        ComponentKinds.Add<RotateSeeker>();
    }

    static void RegisterScenes()
    {
        Scenes.Define("Start", static () => new SceneObject("Init").Add<Init>());
        Scenes.Define("Tovix3Default", SceneLine.BuildScene);
    }
}
