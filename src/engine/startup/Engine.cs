using RuruzAdi;
using Tovix.Platform;
using Tovix3.Native;
using Tovix3.Skies;

namespace Tovix3;

/// <summary>The whole program but for its window: open that first, then call <see cref="Loop.Step"/> for every frame.</summary>
public static class Engine
{
    /// <summary>The services stand a few frames later; the host then gets InitComplete.</summary>
    public static void Start(IHost host)
    {
        NativeBridge.Host = host;
        SceneLayers.Name();
        Shader.AddFrom(typeof(Engine).Assembly);
        PaintedSkies.Register();
        Drawing.Features.Insert(0, new SkyPaintingRenderFeature());   // the shadow on the ground falls on the grid too
        LayerTemplates.Register();
        MenuPlates.Register();
        NodeTemplates.Register();
        ComponentKinds.Add<StandardSkeleton>();
        ComponentKinds.Add<AIBones>();
        ComponentKinds.Add<PoseComponent>();
        ComponentKinds.Add<PoseEffector>();
        ComponentKinds.Add<Fan>();
        ComponentKinds.Add<RotateSeeker>();
        Scenes.Define("Start", static () => new SceneObject("Init").Add<Init>());
        Scenes.Define("Tovix3Default", SceneLine.BuildScene);
        Scenes.Load("Start");
    }
}
