/*
 * Builds a toolbar of dropdown lists over the scene's objects. Init gives each button a function
 * that makes its choices, and that function runs whenever the list opens, so the entries reflect
 * the scene at that moment. Choosing an entry sends a command through Menu.Send, focuses an actor
 * or shows a tip. Entries that create or delete go through SendAndReopen, which sets isReopening;
 * the next UpdateView then runs the stored reopen action to rebuild the list.
 */
using Google.Protobuf;
using Tovix.Platform;
using Tovix3;
using VuVOD;
using static RuruzAdi.PanelTools;
using LocatorOperation = Tovix3.OperLocator.Types.OperType;
using NoteOperation = Tovix3.OperNote3D.Types.OperType;
using PathOperation = Tovix3.OperPath.Types.OperType;

namespace RuruzAdi;

/// <summary>Lists the scene's objects by kind. Some lists select, create or delete objects; the others show the choice as a tip.</summary>
public sealed class OutlinePanel : PopupPanel
{
    /// <summary>Opens the current list again.</summary>
    Action reopen = static () => { };
    /// <summary>
    /// Set after a create or delete command and cleared by the next UpdateView, so several commands
    /// before that update still reopen the list once.
    /// </summary>
    bool isReopening;

    static OutlinePanel() => LegacyWindow.RegisterHigh<OutlinePanel>();

    protected override void Init() => rect.Toolbar("大纲",
        List("新建", static () => [new("空组", static () => Menu.Send(Method.EditGroup, new EditGroup()))]),
        List("显示", static () => Tips("全部", "人偶", "道具", "场景", "摄像机", "灯光", "定位器", "音频")),
        List("操作", static () => Tips("打组", "复制", "删除", "锁定解锁", "显示隐藏")),
        List("关系", static () => Tips("父子", "吸附", "约束", "灯光")),
        List("组", static () => Named(Nodes<ArchiveGroup>(), static group => Select(group, NodeType.Group))),
        List("人偶", static () => Named(Nodes<ArchiveActor>(), Focus)),
        List("道具", static () => Tips(Nodes<ArchiveProp>().Select(NameOf))),
        List("场景", static () => Tips(Nodes<ArchiveScene>().Select(NameOf))),
        List("摄像机", Cameras, isLogged: false),
        List("灯光", static () => Named(LightCom.Get.GetLightIds(), static light => Select(light, NodeType.None))),
        List("定位器", Locators, isLogged: false),
        List("路径", Paths, isLogged: false),
        List("音频", static () => []),   // No kind of object plays sound.
        List("3D注解", Notes, isLogged: false));

    /// <summary>
    /// Returns a tool that adds its button when it is handed a row. The choices are kept as a
    /// function, not as a finished list, because Open has to read the scene again each time.
    /// </summary>
    PanelTool List(string caption, Func<IEnumerable<ListChoice>> choices, bool isLogged = true) => row =>
    {
        var button = row.Button(caption);
        button.Clicked += Open;

        void Open()
        {
            if (isLogged) Log.Info(caption);
            // Stored before the list opens, so that an entry that calls SendAndReopen brings back
            // this same list under this same button.
            reopen = Open;
            OpenList(button.Node, choices(), isBelow: true);
        }
    };

    static List<T> Nodes<T>() where T : ArchiveBase => Ring.Get.GetGoEntityComs<T>();

    static string NameOf(ArchiveBase node) => Menu.NodeLabel(node.Object.Name);

    static IEnumerable<ListChoice> Tips(params IEnumerable<string> labels) => labels.Select(TipChoice);

    static IEnumerable<ListChoice> Named(IEnumerable<ArchiveBase> nodes, Action<ArchiveBase> choose) =>
        nodes.Select(node => Choice(NameOf(node), node, choose));

    /// <summary>
    /// Labels count from 0 in the order that Nodes returns, so the first locator is 定位0. The number
    /// is a position and not the node's index, so after a deletion a label can pass to another
    /// node.
    /// </summary>
    static IEnumerable<ListChoice> Numbered<T>(string prefix, Action<ArchiveBase> choose) where T : ArchiveBase =>
        Nodes<T>().Select((node, number) => Choice(prefix + number, node, choose));

    // The list stays open while the scene changes, and the index of a deleted node may already belong to another.
    static ListChoice Choice(string label, ArchiveBase? node, Action<ArchiveBase> choose) => new(label, () =>
    {
        // The node can be null as well as deleted: Locators and Notes pass the result of
        // FirstOrDefault, which is null when there is nothing to delete. The test therefore stands
        // before any use of the node.
        if (node.Alive()) choose(node);
    });

    static void Select(ArchiveBase node, NodeType type) =>
        Menu.Send(Method.SelectObject, new SelectObject { Object = node.index, NType = type });

    /// <summary>
    /// Acts directly on the components instead of sending a command as Select does. It runs through
    /// Choice, after the node was found alive.
    /// </summary>
    static void Focus(ArchiveBase actor)
    {
        EventManager.Tips(NameOf(actor));
        ModelSublineCom.Get.SetTarget(actor.Transform, null, updatePos: true);
        InputCom.Get.DoLookAt(actor.Transform.Position, 0);
        InputCom.Get.SelectTargetObject(actor.Get<GoEntity>()!, startOpt: true, isSendSelectEvt: true);
    }

    /// <summary>
    /// Position 0 gets the default view's caption; the others are labelled by CameraIndex, which
    /// need not equal the position. The command identifies the camera by its Name.
    /// </summary>
    static IEnumerable<ListChoice> Cameras() => CameraCom.Get.GetCameraIds3().Select(static (camera, position) => new ListChoice(
        position == 0 ? "默认视图" : $"镜头{camera.CameraIndex}",
        () => Menu.Send(Method.SetCamera, new SetCamera { Id = camera.Name })));

    /// <summary>
    /// The delete entry takes the first locator found when the list is built, not the selected one.
    /// As deleting reopens the list, the entry then holds the next locator, and repeated use
    /// removes them one after another.
    /// </summary>
    ListChoice[] Locators() =>
    [
        new("新建", () => SendAndReopen(Method.OperLocator, new OperLocator { OperType = LocatorOperation.Add })),
        Choice("删除", Nodes<ArchiveLocator>().FirstOrDefault(), first =>
            SendAndReopen(Method.OperLocator, new OperLocator { OperType = LocatorOperation.Del, Index = first.index })),
        .. Numbered<ArchiveLocator>("定位", static locator =>
            Menu.Send(Method.OperLocator, new OperLocator { OperType = LocatorOperation.Select, Index = locator.index })),
    ];

    /// <summary>
    /// Only creating reopens the list, since selecting a path adds no entry.
    /// </summary>
    ListChoice[] Paths() =>
    [
        new("新建", () => SendAndReopen(Method.OperPath, new OperPath { OperType = PathOperation.Create })),
        .. Numbered<ArchivePath>("路径", static path =>
            Menu.Send(Method.OperPath, new OperPath { OperType = PathOperation.Select, Index = path.index })),
    ];

    /// <summary>
    /// Works like Locators, but its messages carry the node's index in NoteIndex.
    /// </summary>
    ListChoice[] Notes() =>
    [
        new("新建", () => SendAndReopen(Method.OperNote3D, new OperNote3D { OperType = NoteOperation.Create })),
        Choice("删除", Nodes<ArchiveNote3D>().FirstOrDefault(), first =>
            SendAndReopen(Method.OperNote3D, new OperNote3D { OperType = NoteOperation.Del, NoteIndex = first.index })),
        .. Numbered<ArchiveNote3D>("3D注解", static note =>
            Menu.Send(Method.OperNote3D, new OperNote3D { OperType = NoteOperation.Select, NoteIndex = note.index })),
    ];

    /// <summary>
    /// Leaves the rebuild to UpdateView instead of opening the list at once, so the entries come
    /// from the scene as it is at that update.
    /// </summary>
    void SendAndReopen(Method method, IMessage message)
    {
        Menu.Send(method, message);
        isReopening = true;
    }

    protected override void UpdateView()
    {
        if (isReopening) reopen();
        // Without this, every later update would open the list again, even after the user had
        // closed it.
        isReopening = false;
    }
}
