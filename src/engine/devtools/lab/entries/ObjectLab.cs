/*
 * Opens the views that work on a selected object, and makes sure that there is an object to
 * select. Toolbars offers a choice of views, and its local function On pairs each caption with a
 * function that finds or creates a node, selects it and shows the view. Adsorb and Constraints go
 * through ShowOnProp, which loads one prop and shows the view once that prop is selected. Objects
 * are created either through AssetsCom or by a command sent to the native side, and the second way
 * is why selection is put off in Toolbars.
 */
using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix3.Native;
using VuVOD;
using static Tovix3.Native.NativeBridge;

namespace Tovix3;

/// <summary>The lab entries for the views that act on the selected object.</summary>
static class ObjectLab
{
    public static void Toolbars(LabScene lab)
    {
        ResourceLab.ServeCatalogue(lab);
        var assets = AssetsCom.Get;
        // The choices are only offered once the figure is there, so "Figure" normally finds a node
        // and creates none.
        lab.AddFigure(_ => lab.ShowOneOf(
            On<ArchiveActor, ActorView>("Figure", () => assets.AddActorCheckLoad("mira", "ch/movable/mira")),
            On<ArchiveProp, PropView>("Prop", static () => AddProp("chair", new(1, 0, 0))),
            On<ArchiveGroup, TovixGroupView>("Group", AddGroup),
            On<ArchiveLocator, TovixLocatorView>("Locator", static () => Send(Method.OperLocator, new OperLocator())),
            On<ArchiveNote3D, TovixNote3DView>("Note", static () => Send(Method.OperNote3D, new OperNote3D { Title = "1" })),
            On<ArchivePath, TovixPathView>("Path", static () => Send(Method.OperPath, new OperPath())),
            On<ArchiveQuad, TovixQuadView>("Image", AddImage),
            On<ArchiveQuad, PropView>("Image layers", AddImage),
            On<ArchiveScene, TovixSceneView>("Scene",
                static () => Send(Method.AddScene, new AddScene { Id = "square", Path = "bg/square" })),
            On<ArchiveCamera, CameraView>("Camera", static () => Send(Method.CreateCamera, new CreateCamera())),
            On<ArchiveProp, TovixEffectView>("Effect", static () => AddProp("ball", new(1, 0, 0)))));

        // Opens the view on the newest node of that type, which is created if there is none.
        (string, Func<BaseView>) On<TNode, TView>(string caption, Action create) where TNode : ArchiveBase where TView : BaseView
        {
            // Only builds the pair. Nothing is created or selected until the choice is opened.
            return (caption, Open);

            BaseView Open()
            {
                InputCom.Get.UnSelectTargetObject();
                // The test goes by node type, not by caption. Once "Prop" has added its chair,
                // "Effect" finds an ArchiveProp and adds no ball; "Image" and "Image layers" share
                // a quad in the same way.
                if (Ring.Get.GetGoEntity<TNode>() == null) create();
                // Some create actions only send a command, so the node may not exist yet when they
                // return. Selecting after the commands lets it be found.
                Menu.AfterCommands(nameof(Toolbars), SelectNewest<TNode>);
                return lab.Show<TView>();
            }
        }

        void AddImage() => assets.AddPlane(new(-1, 1, 0), Quaternion.Identity, 0.8f);
    }

    public static void Adsorb(LabScene lab) => ShowOnProp<AdsorbPanel>(lab, "sword");

    public static void Constraints(LabScene lab)
    {
        ShowOnProp<ConstraintPanel>(lab, "ball");
        var sent = lab.LeftPanel.New("sent").Fix(Grid.Wide(5), Grid.Wide(4)).AddLabel("The command that the panel sends", Align.Left);
        // The lab is the owner of this handler, which ties the registration to the entry and not
        // to the panel.
        NativeBridgeCom.Get.On<SetConstraintInfo>(Method.SetConstraintInfo, request => sent.Text = request.Info.ToString(), owner: lab);
    }

    /// <summary>
    /// The view is shown from SelectThen, because it works on the selection and would otherwise
    /// open with nothing to act on.
    /// </summary>
    static void ShowOnProp<T>(LabScene lab, string id) where T : BaseView => lab.AddFigure(_ =>
        lab.SelectThen(AddProp(id, new(0.8f, 0, 0)), () => lab.Show<T>()));

    /// <summary>Adds a group of two props that are aligned on no axis.</summary>
    public static void AddGroup()
    {
        // The props stand at different heights and depths as well as on different sides, so a
        // mix-up of axes in the group's frame or pivot shows.
        ArchiveBase[] members = [AddProp("chair", new(-1, 0, -0.6f)), AddProp("ball", new(1, 0.4f, 0.3f))];
        var group = AssetsCom.Get.AddGroup()!.Get<ArchiveGroup>()!;
        foreach (var member in members) group.AddToGroup(member);
    }

    /// <summary>
    /// The id doubles as the file name: "chair" is loaded from "pro/chair". Loading must succeed,
    /// since the result is used without a null check.
    /// </summary>
    static ArchiveBase AddProp(string id, Vector3 position)
    {
        var prop = AssetsCom.Get.AddPropCheckLoad(id, "pro/" + id)!.Get<ArchiveBase>()!;
        prop.Transform.Position = position;
        return prop;
    }

    static void SelectNewest<T>() where T : ArchiveBase
    {
        // Takes the last node, which relies on GetGoEntities listing them in the order they were
        // added. An empty list does not match the pattern, and no command is sent.
        if (Ring.Get.GetGoEntities<T>() is [.., var newest]) Send(Method.SelectObject, new SelectObject { Object = newest.id });
    }
}
