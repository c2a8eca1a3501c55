/*
 * Answers a scene load request by having SceneCom load one fixed scene, with a callback that sends
 * LoadTovixSceneFinished.
 */
using Tovix3.Tools;
using VuVOD;

namespace Tovix3;

/// <summary>Loads and saves scenes.</summary>
public sealed class ArchiveCom : ComSingleton<ArchiveCom>
{
    protected override void Created()
    {
        On<LoadTovixScene>(Method.LoadTovixScene, LoadTovixScene);
    }

    static void LoadTovixScene(LoadTovixScene request) => World.Com<SceneCom>().LoadSceneSync("Tovix3Default",
        static () => ProtocalTools.SendProtocal(Method.LoadTovixSceneFinished));
}
