using Tovix.Platform;
using Tovix3;

namespace RuruzAdi;

/// <summary>The shared dialog for picking a figure and then one of its bones.</summary>
public sealed class TransformTreeView : PickView
{
    /// <param name="path">The name of a <see cref="BonePath"/>.</param>
    public delegate void BonePicked(int actorIndex, string name, string path);

    static TransformTreeView? view;

    RecyclingList actorList = null!;
    RecyclingList boneList = null!;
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
        FillWithNodes<ArchiveActor>(actorList, exclude: 0, OnSelectActor);
        boneList.Count = 0;
    }

    void OnSelectActor(ArchiveActor actor)
    {
        var bones = Array.FindAll(Enum.GetValues<BonePath>(), bone => actor.rig.GetBindingNode(bone) != null);
        var actorLabel = Menu.NodeLabel(actor.Object.Name);
        Fill(boneList, bones, bone => (bone.ToString(), actorLabel), bone => OnSelectItem(actor, bone));
    }

    void OnSelectItem(ArchiveActor actor, BonePath bone)
    {
        if (actor.Alive()) action?.Invoke(actor.index, bone.ToString(), bone.ToString());
        OnHide();
    }
}
