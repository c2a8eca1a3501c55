/*
 * Offers one dialog to all callers: SetShow stores the callback and opens it, a tap on a figure
 * fills the bone list, and a tap on a bone reports the pick and closes. A later SetShow replaces
 * the callback of an earlier one.
 */
using Tovix.Platform;
using Tovix3;

namespace RuruzAdi;

/// <summary>The shared dialog for picking a figure and then one of its bones.</summary>
public sealed class TransformTreeView : PickView
{
    /// <param name="path">The name of a <see cref="BonePath"/>.</param>
    public delegate void BonePicked(int actorIndex, string name, string path);

    static TransformTreeView? view;

    ChoiceList actorList = null!;
    ChoiceList boneList = null!;
    BonePicked? action;

    static TransformTreeView() => Register<TransformTreeView>();

    public static TransformTreeView SetShow(BonePicked action)
    {
        if (!view.Alive()) view = CreateView<TransformTreeView>()!;
        view.action = action;
        view.OnShow();
        return view;
    }

    protected override void Init()
    {
        base.Init();
        actorList = AddList("人偶");
        boneList = AddList("骨骼");
    }

    public override void OnShow()
    {
        base.OnShow();
        ShowNodes<ArchiveActor>(actorList, exclude: 0, OnSelectActor);
        // The old bone entries are bound to the figure picked last time, so they must not stay
        // selectable.
        boneList.Clear();
    }

    void OnSelectActor(ArchiveActor actor)
    {
        // Offers just the bones for which this figure's rig has a node.
        var bones = Array.FindAll(Enum.GetValues<BonePath>(), bone => actor.rig.GetBindingNode(bone) != null);
        boneList.Show(bones, static bone => bone.ToString(), bone => OnSelectItem(actor, bone));
    }

    void OnSelectItem(ArchiveActor actor, BonePath bone)
    {
        // The figure may have been removed while the list was open; the dialog then closes without
        // reporting a pick.
        if (actor.Alive()) action?.Invoke(actor.index, bone.ToString(), bone.ToString());
        OnHide();
    }
}
