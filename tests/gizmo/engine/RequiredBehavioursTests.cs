// The check is compiled only into callers that define this.
#define DEBUG

using Xunit;

namespace Zarn.Tests;

public class RequiredBehavioursTests : GizmoTest
{
    sealed class MoveLogger : GizmoBehaviour
    {
        public override void OnAttached() => CheckRequiredBehaviours(typeof(MoveGizmo));
    }

    [Fact]
    public void A_missing_behaviour_is_named() => Run(() =>
    {
        // Adding the logger here must not throw, because this gizmo has a MoveGizmo. The failure
        // on the scale gizmo then shows that the check looks at the behaviours of the gizmo being
        // attached to.
        Engine.CreateMoveGizmo().Gizmo.AddBehaviour<MoveLogger>();
        var error = Assert.Throws<InvalidOperationException>(Engine.CreateScaleGizmo().Gizmo.AddBehaviour<MoveLogger>);
        Assert.Equal("MoveLogger requires a behaviour of type MoveGizmo", error.Message);
    });
}
