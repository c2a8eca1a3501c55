using RuruzAdi;
using Tovix.Platform;
using Tovix3.Tools;
using VuVOD;
using static Tovix3.SetSelectionMode.Types;
using DataType = Tovix3.GetIKFKData.Types.OperType;
using OperType = Tovix3.IKFKOperation.Types.OperType;

namespace Tovix3;

/// <summary>
/// Lets panels select and show handles and bones by name, individually or in sets saved with the figure. Commands apply to the
/// selected figure, or to the most recently selected one.
/// </summary>
public sealed class IKFKControlCom : ComSingleton<IKFKControlCom>
{
    const int EmptySlot = -1;
    const int QuickSelectDelayMs = 50;
    const string RootName = "ikRoot";

    // In the order in which panels list them. The handles of individual toes have no names.
    static readonly IKtype[] NamedHandles =
    [
        IKtype.Head, IKtype.LeftFoot, IKtype.RightFoot, IKtype.LeftHand, IKtype.LeftLegBend, IKtype.LeftArmBend, IKtype.RightHand,
        IKtype.RightLegBend, IKtype.RightArmBend, IKtype.RightLegThigh, IKtype.LeftLegThigh, IKtype.Body, IKtype.spine, IKtype.LeftShoulder,
        IKtype.RightShoulder, IKtype.Patpat, IKtype.LeftToe, IKtype.RightToe,
        IKtype.LeftHandFinger0, IKtype.LeftHandFinger1, IKtype.LeftHandFinger2, IKtype.LeftHandFinger3, IKtype.LeftHandFinger4,
        IKtype.RightHandFinger0, IKtype.RightHandFinger1, IKtype.RightHandFinger2, IKtype.RightHandFinger3, IKtype.RightHandFinger4,
        IKtype.LeftHeel, IKtype.RightHeel,
    ];

    static readonly Dictionary<string, IKtype> ikNames = NamedHandles.ToDictionary(static type => NameOf(type)!);
    static readonly Dictionary<string, BonePath> fkNames =
        Enum.GetValues<BonePath>().Where(static p => p != BonePath.None).ToDictionary(static p => "fk" + p);

    readonly List<string> curSelectdIKFK = [];
    ArchiveActor? actor;

    public ArchiveActor? curActor => actor.Alive() ? actor : null;
    public IKComponent? curIk => curActor?.rig;

    protected override void Created()
    {
        On<IKFKOperation>(Method.Ikfkoperation, OnIKFKOperation);
        On<GetIKFKData>(Method.GetIkfkdata, OnGetIkFkdata);
    }

    // Names.

    /// <summary>Returns null for handles that have no name.</summary>
    static string? NameOf(IKtype type) => type == IKtype.spine ? "ikSpine" : NamedHandles.Contains(type) ? "ik" + type : null;

    public bool IsIK(string name) => ikNames.ContainsKey(name);
    public bool IsFK(string name) => fkNames.ContainsKey(name);
    public bool IsIKFK(string name) => IsIK(name) || IsFK(name) || name == RootName;

    static IKCtrl? Handle(IKComponent? rig, string name) => ikNames.TryGetValue(name, out var type) ? rig?.GetIK(type) : null;
    static FKBone? Bone(IKComponent? rig, string name) => fkNames.TryGetValue(name, out var path) ? rig?.fk.GetBoneInfo(path) : null;
    IKCtrl? Handle(string name) => Handle(curIk, name);
    FKBone? Bone(string name) => Bone(curIk, name);

    // Commands.

    /// <summary>Switches to the selected figure. If none is selected, the previous one stays current.</summary>
    public void Refresh()
    {
        if (ObjSelectCom.Get.Selected is [{ archiveBase: ArchiveActor selected }, ..]) actor = selected;
    }

    /// <summary>Selects the current figure again if something else has been selected since, because only then its rig listens.</summary>
    public void ResumePosing()
    {
        if (curActor?.Get<GoEntity>() is { } entity && OptModelIkCom.Get.ikCom != curIk)
            InputCom.Get.SelectTargetObject(entity, startOpt: true, isSendSelectEvt: true);
    }

    void OnIKFKOperation(IKFKOperation request)
    {
        Refresh();
        if (ProblemOf(request) is { } problem) Log.Warn(problem);
        switch (request.OperType)
        {
            case OperType.Select: OnIKFKSelection(request.Ikfkname, request.OptBool); break;
            case OperType.Move:
                HoldSelected();
                ModelSublineCom.Get.StartTouchByUI();
                break;
            case OperType.Show when curActor is { } figure: ShowOne(figure, request.Ikfkname, request.OptBool); break;
            case OperType.QuickDisplay: QuickDisplay(request.Index, request.OptBool); break;
            case OperType.SaveDisplay: SaveDisplay(); break;
            case OperType.DeleteDisplay when curActor is { } figure:
                SetSlot(figure.quickDisplays, request.Index, new() { ID = EmptySlot });
                ShowChosen(figure);
                break;
            case OperType.SaveSelection: SaveSelection(); break;
            case OperType.QuickSelect: QuickSelection(request.Index); break;
            case OperType.DeleteSelection: SetSlot(curActor?.quickSelects, request.Index, new() { ID = EmptySlot }); break;
            case OperType.SetPoseMixWeight when Handle(request.Ikfkname) is { } handle: handle.poseWeight = (int)request.OptFloat; break;
            case OperType.SavePose: curActor?.SaveDefaultPose(); break;
            case OperType.LoadPose: LoadPose(); break;
            case OperType.IkmainSwitch when curActor is { } figure:
                figure.rig.ShowOrHideAllIK(figure.isShowIK = request.OptBool);
                HideChosen(figure);
                break;
            case OperType.FkmainSwitch when curActor is { } figure:
                figure.rig.fk.SetAllFKActive(figure.isShowFK = request.OptBool);
                HideChosen(figure);
                break;
            case OperType.MultiSelect: SwitchMultiSelect(request.OptBool); break;
            case OperType.ClearSelect: ClearSelect(); break;
        }
    }

    string? ProblemOf(IKFKOperation request) => request.OperType switch
    {
        OperType.None or OperType.Move or OperType.MultiSelect or OperType.ClearSelect => null,
        _ when curActor == null => "No figure is selected; SelectObject chooses one",
        OperType.Select or OperType.Show when Find(curActor.rig, request.Ikfkname).Target == null =>
            $"The figure has no handle or bone \"{request.Ikfkname}\"; GetIKFKData with IKFKNames lists them",
        OperType.SetPoseMixWeight when Handle(request.Ikfkname) == null =>
            $"The figure has no handle \"{request.Ikfkname}\"; GetIKFKData with IKPoseMixWeight lists them",
        OperType.QuickDisplay or OperType.DeleteDisplay when GetSlot(curActor.quickDisplays, request.Index) is not { ID: not EmptySlot } =>
            $"There is no display set {request.Index}; GetIKFKData with QuickDisplay lists them",
        OperType.QuickSelect or OperType.DeleteSelection when GetSlot(curActor.quickSelects, request.Index) is not { ID: not EmptySlot } =>
            $"There is no selection set {request.Index}; GetIKFKData with QuickSelect lists them",
        OperType.SaveSelection when GetSelectedIKFKNames() is [] => "No handle or bone is selected",
        _ => null,
    };

    void OnGetIkFkdata(GetIKFKData request)
    {
        Refresh();
        switch (request.OperType)
        {
            case DataType.Ikfknames when curIk is { } rig:
                request.IkFkNames.AddRange(rig.ikDict.Keys.Select(NameOf).OfType<string>());
                request.IkFkNames.AddRange(rig.fkNodes.Keys.Select(static path => "fk" + path));
                break;
            case DataType.QuickDisplay: request.QuickDisplay.AddRange(GetQuickDisplayData() ?? []); break;
            case DataType.QuickSelect: request.QuickSelect.AddRange(GetIKFKQuickSelectData() ?? []); break;
            case DataType.IkposeMixWeight: request.IkPoseMixWeight.AddRange(GetMixWeightData()); break;
            case DataType.CurrentSelectedIkfknames: request.IkFkNames.AddRange(GetSelectedIKFKNames()); break;
        }
        ProtocalTools.SendProtocal(Method.GetIkfkdata, request);
    }

    // Selection.

    void OnIKFKSelection(string name, bool isSelect)
    {
        if (curIk is not { } rig || IsIK(name) && Handle(name) == null) return;
        var (target, kind, locked) = Find(rig, name);
        OptModelIkCom.Get.ClearCurSelectBone();
        rig.isFKUpdate = kind != ObjType.IK;
        if (kind == ObjType.FK && target != null) rig.fk.OnBoneSelected(target, isSelect);
        if (isSelect)
        {
            if (!curSelectdIKFK.Contains(name)) curSelectdIKFK.Add(name);
            // In multi-select mode, selecting an item that is already selected would deselect it.
            if (ObjSelectCom.Get.selectMode != SelectionMode.Multi || !ObjSelectCom.Get.IsSelect(target))
                ObjSelectCom.Get.OnOptSelect(target, kind, locked, updatePos: true, is3DSelected: false);
            if (kind == ObjType.Actor) ModelSublineCom.Get.SetOptType(SublineOptMode.Move, isNotice: true);
            else if (target != null && locked != null) OptModelIkCom.Get.ChooseGizmoModeFor(target, locked);
            EventManager.Post(MODEL_EVENT.SELECT_TYPE, kind);
            return;
        }
        curSelectdIKFK.Remove(name);
        if (kind == ObjType.Actor && ObjSelectCom.Get.Selected.Count == 1) ModelSublineCom.Get.SetTarget(null, null, updatePos: true);
        else ObjSelectCom.Get.RemoveSelect(target);
        if (ObjSelectCom.Get.selectMode == SelectionMode.Single) EventManager.Post(MODEL_EVENT.SELECT_TYPE, ObjType.None);
    }

    /// <summary>Puts the gizmo back on the last selected part. Undo and a change of the handles' display take it off.</summary>
    void HoldSelected()
    {
        if (!ModelSublineCom.Get.IsTargetObj(null) || curIk is not { } rig || GetSelectedIKFKNames() is not [.., var name]) return;
        var (target, _, locked) = Find(rig, name);
        ModelSublineCom.Get.SetTarget(target, locked, updatePos: true);
        if (target != null && locked != null) OptModelIkCom.Get.ChooseGizmoModeFor(target, locked);
    }

    (Transform? Target, ObjType Kind, List<SublineOptMode>? Locked) Find(IKComponent rig, string name)
    {
        if (Handle(name) is { } handle) return (handle.GetControl(), ObjType.IK, OptModelIkCom.Get.GetMaskByIKCtrl(handle));
        if (IsFK(name)) return (Bone(name)?.Transform, ObjType.FK, [SublineOptMode.Move]);
        return name == RootName ? (rig.Transform.Parent, ObjType.Actor, null) : default;
    }

    /// <summary>Returns the names of the selected handles and bones, in selection order.</summary>
    public string[] GetSelectedIKFKNames()
    {
        // The figure is always selected before its parts, so report its root only if that was selected explicitly.
        var isRootSelected = curSelectdIKFK.Contains(RootName);
        curSelectdIKFK.Clear();
        foreach (var info in ObjSelectCom.Get.Selected)
            if (NameOf(info) is { } name && (name != RootName || isRootSelected || info.pathName != "")) curSelectdIKFK.Add(name);
        return [.. curSelectdIKFK];
    }

    static string? NameOf(ObjTranInfo selected) => selected.objType switch
    {
        ObjType.Actor => RootName,
        ObjType.IK => IKCtrl.Of(selected.transform) is { } handle ? NameOf(handle.ikType) : null,
        ObjType.FK => selected.transform.Get<FKBone>() is { bonePath: not BonePath.None and var path } ? "fk" + path : null,
        _ => null,
    };

    void SwitchMultiSelect(bool isOn)
    {
        ClearSelect();
        ObjSelectCom.Get.SetSelectionMode(new SetSelectionMode { Mode = isOn ? SelectionMode.Multi : SelectionMode.Single });
        if (curActor?.Get<GoEntity>() is { } entity) InputCom.Get.SelectTargetObject(entity, startOpt: true, isSendSelectEvt: false);
        ObjSelectCom.Get.SendSelectType();
    }

    void ClearSelect()
    {
        curSelectdIKFK.Clear();
        if (curActor == null) return;
        ObjSelectCom.Get.ClearSelectEntitys();
        ModelSublineCom.Get.SetTarget(null, null, updatePos: true);
    }

    // Visibility.

    static void ShowOne(ArchiveActor figure, string name, bool isShow)
    {
        if (isShow) figure.hiddenHandles.Remove(name);
        else if (Handle(figure.rig, name) != null || Bone(figure.rig, name) != null) figure.hiddenHandles.Add(name);
        Show(figure.rig, name, isShow);
    }

    static void Show(IKComponent? rig, string name, bool isShow)
    {
        if (Handle(rig, name) is { } handle) handle.active = isShow;
        else Bone(rig, name)?.SetFKActive(isShow);
    }

    /// <summary>Shows all handles and bones, except for those that a main switch, a display set or the user's own choice hides.</summary>
    public static void ShowChosen(ArchiveActor figure)
    {
        figure.rig.ShowOrHideAllIK(figure.isShowIK);
        figure.rig.fk.SetAllFKActive(figure.isShowFK);
        HideChosen(figure);
    }

    /// <summary>Hides the hidden display sets and single handles again, after all handles or bones were shown.</summary>
    static void HideChosen(ArchiveActor figure)
    {
        foreach (var set in figure.quickDisplays)
            if (set.ID != EmptySlot && !set.IsShow) ShowSet(figure, set);
        foreach (var name in figure.hiddenHandles) Show(figure.rig, name, false);
        ChannelBoxCom.HideParts(figure);
    }

    static void ShowSet(ArchiveActor figure, IKFKQuickDisplay set)
    {
        foreach (var name in set.IkfkName) Show(figure.rig, name, set.IsShow);
    }

    // Saved selection and display sets.

    void QuickDisplay(int index, bool isOn)
    {
        if (curActor is not { } figure || GetSlot(figure.quickDisplays, index) is not { } set) return;
        set.IsShow = isOn;
        if (isOn) figure.hiddenHandles.ExceptWith(set.IkfkName);
        ShowSet(figure, set);
    }

    void SaveDisplay()
    {
        if (curActor is not { } figure || FreeSlot(Array.ConvertAll(figure.quickDisplays, static set => set.ID)) is not { } slot) return;
        figure.quickDisplays[slot] = new() { ID = slot, IsShow = true, IkfkName = { GetSelectedIKFKNames() } };
    }

    void SaveSelection()
    {
        if (curActor is not { } figure || FreeSlot(Array.ConvertAll(figure.quickSelects, static set => set.ID)) is not { } slot) return;
        if (GetSelectedIKFKNames() is { Length: > 0 } names) figure.quickSelects[slot] = new() { ID = slot, IkfkName = { names } };
    }

    void QuickSelection(int index)
    {
        if (GetSlot(curActor?.quickSelects, index) is not { } set) return;
        SwitchMultiSelect(true);
        // The delay lets hosts receive the mode change before the new selection.
        GlobalTimeCom.Get.AddTimer("RefreshQuickSelect", QuickSelectDelayMs, 1, _ =>
        {
            foreach (var name in set.IkfkName) OnIKFKSelection(name, isSelect: true);
        });
    }

    /// <summary>Returns null, and tells the user, if all are in use.</summary>
    static int? FreeSlot(int[] ids)
    {
        if (Array.IndexOf(ids, EmptySlot) is >= 0 and var slot) return slot;
        Log.Warn($"All {ids.Length} sets are in use; delete one first");
        EventManager.Tips($"最多保存 {ids.Length} 组，请先删除一组");
        return null;
    }

    static T? GetSlot<T>(T[]? slots, int index) where T : class =>
        slots != null && index >= 0 && index < slots.Length ? slots[index] : null;

    static void SetSlot<T>(T[]? slots, int index, T value) where T : class
    {
        if (GetSlot(slots, index) != null) slots![index] = value;
    }

    public IKFKQuickDisplay[]? GetQuickDisplayData() => curActor?.quickDisplays;
    public IKFKQuickSelect[]? GetIKFKQuickSelectData() => curActor?.quickSelects;

    // Poses.

    void LoadPose()
    {
        if (curActor is not { defaultPose: { } pose } figure) return;
        Seat.Keep(figure, () => Grip.Keep(figure.rig, () => figure.rig.PlayPose(pose)));
    }

    public IKPoseMixWeight[] GetMixWeightData() =>
    [
        .. from entry in ikNames
           let handle = curIk?.GetIK(entry.Value)
           where handle != null
           select new IKPoseMixWeight { IkName = entry.Key, MixWeight = handle.poseWeight },
    ];

    /// <summary>Whether a hand or foot stays in place while the body moves. The name has no "ik" prefix.</summary>
    public bool IsIKBlend(string name) => Handle("ik" + name) is { blendWeight: 1 };

    /// <summary>Visits all named bones, parents first. The callback receives the name, the depth and whether the bone is a leaf.</summary>
    public void GetBonesData(Action<string, int, bool> callback)
    {
        if (curIk?.fk.GetBoneInfo(BonePath.Hips) is not { } hips) return;
        callback(nameof(BonePath.Hips), 0, false);
        Walk(hips.Transform, 0);

        void Walk(Transform parent, int depth)
        {
            foreach (var child in parent.Children)
            {
                var bone = child.Get<FKBone>();
                if (bone is { bonePath: not BonePath.None })
                    callback(bone.bonePath.ToString(), depth + 1, child.Children.All(static c => c.Get<FKBone>() == null));
                Walk(child, bone is { bonePath: BonePath.None } ? depth : depth + 1);   // unnamed bones add no depth
            }
        }
    }
}
