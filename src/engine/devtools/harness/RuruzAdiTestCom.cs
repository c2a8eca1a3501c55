using RuruzAdi;
using Tovix.Platform;
using VuVOD;

namespace Tovix3;

/// <summary>Owns the object of the user interface, which starts with the first scene and survives scene loads.</summary>
public sealed class RuruzAdiTestCom : ComSingleton<RuruzAdiTestCom>
{
    readonly SceneObject client = new("client") { Persistent = true };

    protected override void Started() => Log.Info("初始化lab");

    public void Refresh()
    {
        if (client.Get<GameControl>() == null) client.Add<GameControl>();
    }
}

/// <summary>Reserved for building test scenes. It has no behaviour.</summary>
public sealed class RuruzadiSceneMakerCom : ComSingleton<RuruzadiSceneMakerCom>;
