using System.Numerics;
using Tovix.Platform;

namespace VuVOD.Test;

/// <summary>A sample of how services, entities, tags and systems work together.</summary>
public sealed class Test : Component
{
    public SceneObject testCube1 = null!;

    protected override void Started()
    {
        World.Get.AddSingleton<ComTestA>();
        World.Get.AddSingleton<ComTestB>();
        ComTestB.Get.PrintB();
        var ring = Ring.Get;
        ring.AddGoEntity(testCube1);
        ring.AddSystem<TestSystemOnUpdateB>(isSingleton: false);
        ring.AddSystem<TestSystemOnUpdateA>(isSingleton: false);
        ring.Execute<TestScaleTag, Transform>(static (_, transform) => transform.LocalScale = new Vector3(1, 0.1f, 1));
        ring.AddSystem<TestSystemTouchInput>(isSingleton: false);
        ring.AddSystem<TestSystemMainCamera>(isSingleton: false);
    }

    /// <summary>Destroys an entity without telling its ring, which logs a warning.</summary>
    public IEnumerator<Wait> TestDestroy()
    {
        yield return Wait.Seconds(1);
        Log.Info("Destroy testCube1");
        testCube1.Destroy();
    }
}

/// <summary>Marks the entity that was clicked last.</summary>
public sealed class TestHitTag : Component;

/// <summary>Marks an entity to be flattened.</summary>
public sealed class TestScaleTag : Component;

/// <summary>A service that logs its name when it is created and when it starts.</summary>
public abstract class LoggingService<T> : ComSingleton<T> where T : LoggingService<T>
{
    protected override void Created() => Log.Info(typeof(T).Name);
    protected override void Started() => Log.Info(typeof(T).Name);
}

public sealed class ComTestA : LoggingService<ComTestA>;

public sealed class ComTestB : LoggingService<ComTestB>
{
    public void PrintB() => Log.Info("ComTestV Print.");
}
