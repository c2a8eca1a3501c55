using RuruzAdi;
using Tovix.Platform;

namespace Tovix3.Dolls;

/// <summary>Places copies of a test doll into free slots, and lists each with a row of buttons.</summary>
public sealed class DebugBoard : Component
{
    /// <summary>Asks for a view of the doll's blend shapes.</summary>
    public static readonly EventKey<SceneObject> SHOW_BLENDSHAPE = new();

    static SceneObject? HandleRig;

    readonly List<SceneObject> dolls = [];

    public Transform? testNode;
    public SceneObject dollTemplate = null!;
    /// <summary>The slots. One is free while it has no child.</summary>
    public SceneObject[] testPs = [];
    /// <summary>The template of a row.</summary>
    public SceneObject itemPFDoll = null!;
    /// <summary>The parent of the rows.</summary>
    public Transform container = null!;
    public DebugHumanIK ik = null!;

    public static SceneObject? GetHandleRig() => HandleRig.Alive() ? HandleRig : HandleRig = SceneObject.Find("HandleRig");

    protected override void Started()
    {
        if (testNode == null) Log.Error("testNode is Null!!!");
    }

    public void AddTovixDoll() => CreatTovixDoll();

    void CreatTovixDoll()
    {
        if (GetEmptyPS() is not { } slot || dolls.Count >= testPs.Length)
        {
            Log.Info("已经没有空位");
            return;
        }
        var doll = dollTemplate.Copy(slot);
        doll.Active = true;
        CameraForce(doll);
        dolls.Add(doll);

        var row = itemPFDoll.Copy(container);
        row.Active = true;
        var item = row.Get<DebugTovixDollItem>()!;
        item.SetBoard(this);
        item.SetObj(doll);
    }

    public Transform? GetEmptyPS() => Array.Find(testPs, static slot => slot.Transform.Children.Count == 0)?.Transform;

    /// <summary>Binds the handles to the doll.</summary>
    public void CameraForce(SceneObject obj) => ik.Forcues(obj.Transform);

    public void DelTovixDoll(SceneObject obj)
    {
        dolls.Remove(obj);
        obj.Destroy();
    }

    /// <summary>Shows or hides the handles.</summary>
    public void HumanIK(bool b) => ik.Object.Active = b;
}
