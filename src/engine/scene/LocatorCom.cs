using Tovix.Platform;
using VuVOD;
using static Tovix3.OperLocator.Types;

namespace Tovix3;

/// <summary>Handles the commands that add, select and delete locators.</summary>
public sealed class LocatorCom : ComSingleton<LocatorCom>
{
    protected override void Created() => On<OperLocator>(Method.OperLocator, OnOperLocator, needsScene: true);

    static void OnOperLocator(OperLocator request)
    {
        if (request.OperType == OperType.Add)
        {
            if (AssetsCom.Get.AddLocator() is not { } added) return;
            added.Get<ArchiveLocator>()!.Create();
            AssetsCom.PlaceNew(added, () => AssetsCom.SelectNew(added));
            return;
        }
        if (Ring.Get.GetGoEntity(request.Index)?.Get<ArchiveLocator>() is not { } locator)
            Log.Warn($"There is no locator {request.Index}; SceneSnapshot lists them");
        else if (request.OperType == OperType.Select) locator.Select();
        else if (request.OperType == OperType.Del) locator.Delete();
    }

    /// <summary>A snapshot record of every locator, the oldest first.</summary>
    public List<ArchiveNode> GetNodes() => Ring.Get.GetGoEntityComs<ArchiveLocator>()
        .OrderBy(static locator => locator.index)   // a deletion changes the order of the others
        .Select(static locator => locator.Snapshot()).ToList();
}
