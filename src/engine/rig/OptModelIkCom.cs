using RuruzAdi;
using Tovix.Platform;
using VuVOD;

namespace Tovix3;

/// <summary>Bones and handles of the figure that is being posed.</summary>
public sealed class OptModelIkCom : ComSingleton<OptModelIkCom>
{
    bool isRendering = true;

    /// <summary>The rig of the figure that is posed.</summary>
    public IKComponent? ikCom { get; private set; }

    /// <summary>Whether bones and handles are drawn.</summary>
    public bool isRenderObject { get => isRendering; set => SetActive(value); }

    /// <summary>The figure, or something of it, whose bones can be taken; null: none.</summary>
    public void SetTarget(Transform? figure)
    {
        var rig = figure == null ? null : figure.Object.Below<IKComponent>(hidden: true) ?? figure.Object.Above<IKComponent>();
        if (rig == ikCom && rig.Alive()) return;
        if (ikCom.Alive())
        {
            ikCom.fk.Show(false);
            ikCom.UnBindEvent();
        }
        ikCom = rig;
        if (rig == null) return;
        rig.BindEvent();
        rig.Clean();
        ExtTransform.SetHighlightShow(rig.Transform);
        UpdateBoneActive();
        rig.fk.UpdateScale();
        EventManager.Post(MODEL_EVENT.UPDATE_SKIN_UI, rig.isShowSkin);
    }

    public bool IsTargetObj(Transform? figure) => ikCom.Alive() && figure != null && (ikCom.Transform.IsWithin(figure) || figure.IsWithin(ikCom.Transform));

    public void SetActive(bool isShow)
    {
        isRendering = isShow;
        UpdateBoneActive();
    }

    public void UpdateBoneActive()
    {
        if (ikCom.Alive()) ikCom.fk.Show(isRendering);
    }

    public void ClearCurSelectBone()
    {
        if (!ikCom.Alive()) return;
        ikCom.fk.ClearSelect();
        if (ikCom.isStart) ikCom.OnEndInput(null);
    }
}
