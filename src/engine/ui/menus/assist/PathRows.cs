using Tovix.Platform;
using Tovix3;
using VuVOD;
using static Tovix3.OperPath.Types;

namespace RuruzAdi;

/// <summary>The assist rows that draw a path, one tap on the ground for each point, and list the existing ones.</summary>
sealed class PathRows : Menu
{
    static readonly ClickKey<string> pathKey = new("MAIN_UI_ON_BOTTOMMENU_ASSIST_PATH");
    /// <summary>Posted by the paths in the list, with their node index.</summary>
    static readonly ClickKey<int> selectKey = pathKey.With<int>();

    ArchivePath? drawn;
    PendingEdit? firstPoint;   // a path without points is no undo step, but undo ends the drawing

    public PathRows()
    {
        OnTap(pathKey, "新建路径", Create);
        OnTap(pathKey, "撤回", () => SendForDrawn(OperType.Rollback));
        OnTap(pathKey, "完成", Finish);
        On(selectKey, static (_, nodeIndex) => Send(Method.OperPath, new OperPath { OperType = OperType.Select, Index = nodeIndex }));
        Bottom.OnClosed(3, Finish);
    }

    static List<ArchivePath> Paths => [.. Ring.Get.GetGoEntities<ArchivePath>().Select(static entity => entity.Get<ArchivePath>()!)];

    public void Open()
    {
        Bottom.Open(3, true, DrawingRow);
        Bottom.Open(4, true, List);
    }

    ButtonParams[] DrawingRow()
    {
        var isDrawing = drawn.Alive();
        return Row(pathKey,
            Push("新建路径").Disabled(isDrawing),
            Push("撤回").Disabled(!isDrawing),
            Push("完成").Disabled(!isDrawing));
    }

    ButtonParams[]? List() => drawn.Alive() || Paths is not [_, ..] paths ? null :
        [.. paths.Select(static (path, i) => SmallPush($"路径{i}").Posts(selectKey, path.index))];

    // By a command, or undo would count the path as a part of the edit before.
    void Create()
    {
        firstPoint = PendingEdit.Begin(Finish, isAwaited: false);
        Send(Method.OperPath, new OperPath { OperType = OperType.Create });
        Loop.Post(StartDrawing);
        ShowFeedback("点击地面添加路径点");
    }

    /// <summary>Draws the newest path. Runs when the command has created it.</summary>
    void StartDrawing()
    {
        drawn = Paths.MaxBy(static path => path.index);
        if (firstPoint == null) Finish();
        else SendForDrawn(OperType.AddPoint);
    }

    void Finish()
    {
        firstPoint?.Drop();
        firstPoint = null;
        if (!drawn.Alive()) return;
        // The gizmo would stay on a handle that is about to be hidden.
        if (ObjSelectCom.Get.Selected is [var only] && only.transform.Object.Above<ArchivePath>() == drawn)
            Send(Method.UnSelectObject, new UnSelectObject { Object = drawn.index });
        // A path without a curve could be neither seen nor tapped.
        SendForDrawn(drawn.Points.Count > 1 ? OperType.AddFinish : OperType.Del);
        drawn = null;
    }

    void SendForDrawn(OperType operation)
    {
        if (drawn.Alive()) Send(Method.OperPath, new OperPath { OperType = operation, Index = drawn.index });
    }
}
