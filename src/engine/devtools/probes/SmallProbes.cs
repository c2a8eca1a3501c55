using Tovix.Platform;

namespace Tovix3.Probes;

/// <summary>Draws a line between two objects, and turns the first towards the second.</summary>
public sealed class LineOfSightTest : Component, IUpdate
{
    public Transform cameraTran = null!;
    public Transform tarTran = null!;
    public LineRenderer lineRenderer = null!;

    void IUpdate.Update(in Tick frame)
    {
        var isDrawn = lineRenderer.Points is [var from, var to] && from == cameraTran.Position && to == tarTran.Position;
        if (!isDrawn) lineRenderer.Points = [cameraTran.Position, tarTran.Position];
        cameraTran.LookAt(tarTran.Position);
    }
}

/// <summary>Removes an object that is needed only while a scene is being put together.</summary>
public sealed class TestDelCompnent : Component
{
    protected override void Started() => Object.Destroy();
}

/// <summary>Goes back to the scene that the program starts with.</summary>
public sealed class UITestRun : Component
{
    protected override void Started() => Scenes.Load("Start");
}

/// <summary>A base for components that listen before they initialize, as the managers do.</summary>
public abstract class BaseBehaviour : Component
{
    protected virtual void Init() { }
    protected virtual void BindEvent() { }

    protected sealed override void Created()
    {
        BindEvent();
        Init();
    }
}

/// <summary>A placeholder for post-processing settings. It has no behaviour.</summary>
public sealed class PostProcessModel : Component;

/// <summary>A placeholder for imported tables. It has no behaviour.</summary>
public sealed class TovixExcel : Component;
