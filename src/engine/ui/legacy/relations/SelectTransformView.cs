using Tovix.Platform;
using Tovix3;

namespace RuruzAdi;

/// <summary>The shared dialog for picking a figure or a prop from a list.</summary>
public sealed class SelectTransformView : PickView
{
    static SelectTransformView? view;

    ChoiceList actorList = null!;
    ChoiceList propList = null!;
    Action<ArchiveBase>? action;
    int exclude;

    static SelectTransformView() => Register<SelectTransformView>();

    /// <param name="exclude">The index of a node that is left out.</param>
    public static SelectTransformView SetShow(Action<ArchiveBase> action, int exclude)
    {
        if (!view.Alive()) view = CreateView<SelectTransformView>()!;
        view.action = action;
        view.exclude = exclude;
        view.OnShow();
        return view;
    }

    protected override void Init()
    {
        base.Init();
        actorList = AddList("人偶");
        propList = AddList("道具");
    }

    public override void OnShow()
    {
        base.OnShow();
        ShowNodes<ArchiveActor>(actorList, exclude, OnSelectItem);
        ShowNodes<ArchiveProp>(propList, exclude, OnSelectItem);
    }

    void OnSelectItem(ArchiveBase node)
    {
        action?.Invoke(node);
        OnHide();
    }
}
