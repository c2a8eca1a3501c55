using RuruzAdi;
using Tovix.Platform;
using VuVOD;

namespace Tovix3;

/// <summary>Carries the interface, which begins with the first scene and outlives all.</summary>
public sealed class RuruzAdiTestCom : ComSingleton<RuruzAdiTestCom>
{
    readonly SceneObject client = new("client") { Persistent = true };

    public void Refresh()
    {
        if (client.Get<GameControl>() == null) client.Add<GameControl>();
    }
}
