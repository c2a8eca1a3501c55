/*
 * Turns each path command into one call: creation goes to AssetsCom, and the rest to the
 * ArchivePath found by the index in the request.
 */
using Tovix.Platform;
using VuVOD;
using static Tovix3.OperPath.Types;

namespace Tovix3;

/// <summary>Handles the commands that create, draw, select and delete paths.</summary>
public sealed class PathCom : ComSingleton<PathCom>
{
    protected override void Created() => On<OperPath>(Method.OperPath, OnOperPath, needsScene: true);

    static void OnOperPath(OperPath request)
    {
        // Comes before the lookup because a new path has no index to find yet.
        if (request.OperType == OperType.Create)
        {
            AssetsCom.Get.AddPath();
            return;
        }
        if (Ring.Get.GetGoEntity(request.Index)?.Get<ArchivePath>() is not { } path)
        {
            Log.Warn($"OperPath found no path {request.Index}; SceneSnapshot lists them");
            return;
        }
        // An operation without a case here leaves the path as it is, without a warning.
        switch (request.OperType)
        {
            case OperType.AddPoint: path.AddPoint(); break;
            case OperType.Rollback: path.Rollback(); break;
            case OperType.AddFinish: path.AddFinish(); break;
            case OperType.Del: path.Delete(); break;
            case OperType.Select: path.Select(); break;
        }
    }
}
