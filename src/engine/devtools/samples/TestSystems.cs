using System.Numerics;
using Tovix.Platform;

namespace VuVOD.Test;

/// <summary>Spins every entity that has a box collider and a component of that type.</summary>
/// <param name="speed">In degrees per frame.</param>
public abstract class SpinSystem<TTag>(float speed) : SystemBase, ISystemOnUpdate where TTag : Component
{
    Action<TTag, Transform, BoxCollider>? spin;

    public void OnUpdate() => Ring.Get.Execute(spin ??= Spin);

    void Spin(TTag tag, Transform transform, BoxCollider box) => transform.LocalRotation *= Maths.AngleAxis(speed, Vector3.UnitX);
}

public sealed class TestSystemOnUpdate() : SpinSystem<GoEntity>(0.1f);

public sealed class TestSystemOnUpdateA() : SpinSystem<TestScaleTag>(0.2f);

public sealed class TestSystemOnUpdateB() : SpinSystem<TestHitTag>(0.1f);

/// <summary>Keeps the tagged entities flat.</summary>
public sealed class TestSystemOnOnce : SystemBase, ISystemOnUpdate
{
    const float scale = 0.1f;

    public void OnUpdate() => Ring.Get.Execute<TestScaleTag, Transform>(static (_, transform) => transform.LocalScale = new(1, scale, 1));
}

/// <summary>Shows a query of three types by flattening the main camera's transform, if it is an entity.</summary>
public sealed class TestSystemMainCamera : SystemBase, ISystemOnUpdate
{
    const float scale = 0.1f;

    public void OnUpdate() => Ring.Get.Execute<GoEntity, Camera, Transform>(static (_, camera, transform) =>
    {
        if (camera == Tovix3.LayerCom.Get.mainCamera) transform.LocalScale = new(1, scale, 1);
    });
}

/// <summary>Moves the hit tag to the last entity along the ray of a click.</summary>
public sealed class TestSystemTouchInput : SystemBase, ISystemOnUpdate
{
    // The mouse acts as a finger too.
    public void OnUpdate()
    {
        if (Input.Touches is not [{ Phase: TouchPhase.Ended } touch, ..]) return;
        foreach (var hit in Physics.RayAll(Tovix3.LayerCom.Get.mainCamera.RayAt(touch.Position)))
        {
            Log.Info(hit.Collider.Object.Name);
            Ring.Get.FindAndRemoveComponent<TestHitTag>();
            Ring.Get.AddGoComponent<TestHitTag>(hit.Collider.Object);
        }
    }
}
