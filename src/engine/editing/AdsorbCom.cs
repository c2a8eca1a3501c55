/*
 * Answers requests about which objects hang on figures' bones, and adds, removes or selects such
 * attachments. Created registers the handlers, and both the queries and the edits find an object's
 * attachment through Of. No lookup table is kept here: each call searches the live ArchiveAdsorb
 * components. An attachment component is made only when the first binding of an object is added.
 */
using Tovix.Platform;
using Tovix3.Tools;
using VuVOD;
using static Tovix3.SetAdsorbNode.Types;

namespace Tovix3;

/// <summary>Handles the commands that attach objects to figures' bones.</summary>
public sealed class AdsorbCom : ComSingleton<AdsorbCom>
{
    protected override void Created()
    {
        On<GetAdsorbNode>(Method.GetAdsorbNode, OnGetAdsorbNode);
        On<SetAdsorbNode>(Method.SetAdsorbNode, OnSetAdsorbNode);
        On<GetActorBoneInfos>(Method.GetActorBoneInfos, OnGetActorBoneInfos);
    }

    /// <summary>The adsorb node of an object, or null if the object is not attached.</summary>
    internal static ArchiveAdsorb? Of(int targetIndex)
    {
        ArchiveAdsorb? found = null;
        // A later match overwrites an earlier one, and attachments that have left do not count.
        Ring.Get.Execute<ArchiveAdsorb>(adsorb =>
        {
            if (adsorb.adsorbNode.TargetIndex == targetIndex && !adsorb.HasLeft) found = adsorb;
        });
        return found;
    }

    /// <summary>Removes a node that is being deleted from all attachments.</summary>
    internal static void ForgetNode(int index)
    {
        foreach (var adsorb in Ring.Get.GetGoEntityComs<ArchiveAdsorb>()) adsorb.ForgetNode(index);
    }

    /// <summary>The object's bindings, as the live record and not a copy.</summary>
    public AdsorbNode? GetAdsorb(int targetIndex) => Of(targetIndex)?.adsorbNode;

    public void SendSetAdsord(AdsorbNode node) =>
        ProtocalTools.SendProtocal(Method.GetAdsorbNode, new GetAdsorbNode { PropIndex = node.TargetIndex, Node = node });

    /// <summary>
    /// An object without an attachment still gets a reply: a new record with only its index set,
    /// which is not stored.
    /// </summary>
    void OnGetAdsorbNode(GetAdsorbNode request) => SendSetAdsord(GetAdsorb(request.PropIndex) ?? new() { TargetIndex = request.PropIndex });

    static void OnSetAdsorbNode(SetAdsorbNode request)
    {
        var adsorb = Of(request.PropIndex);
        // DelAll accepts any info, the others only an equal Index. With no attachment the
        // comparison is null == true, hence false.
        var isFound = adsorb?.adsorbNode.Infos.Any(info => request.OperType == OperType.DelAll || info.Index == request.Index) == true;
        if (request.OperType != OperType.Add && !isFound) Log.Warn("SetAdsorbNode found no such attachment; GetAdsorbNode lists them");
        switch (request.OperType)
        {
            // Tested before the next case, so an unknown bone never creates an attachment.
            case OperType.Add when request.Info != null && ArchiveAdsorb.FindBone(request.Info) == null:
                Log.Warn("SetAdsorbNode found no such bone; path is a name such as RightHand, and actorIndex the figure's number");
                break;
            case OperType.Add when request.Info != null && ArchiveCom.Get.GetGoEntityByIndex(request.PropIndex) is { } item:
                // Checked before anything is created, so a refused circular tie leaves no empty
                // attachment behind.
                if (ConstraintCom.WouldFollowItself(item, request.Info.ActorIndex)) break;
                if (adsorb == null)
                {
                    adsorb = AssetsCom.Get.AddAdsorb()!.Get<ArchiveAdsorb>()!;
                    adsorb.CreateNode(request.PropIndex);
                }
                adsorb.AddInfo(request.Info);
                break;
            // Reached when Info is null or PropIndex matches no node.
            case OperType.Add: Log.Warn("SetAdsorbNode needs an info, and the propIndex of an object"); break;
            case OperType.Del: adsorb?.RemoveInfo(request.Index); break;
            case OperType.DelAll: adsorb?.DeleteAll(); break;
            case OperType.Select: adsorb?.SelectInfo(request.Index); break;
        }
    }

    // The reply is always empty because callers already know the bone names. The lookup only logs an unknown index.
    static void OnGetActorBoneInfos(GetActorBoneInfos request)
    {
        ArchiveCom.Get.GetGoEntityByIndex(request.ActorIndex);
        // The request itself is sent back, so ActorIndex tells the caller which figure was meant.
        request.Infos.Clear();
        ProtocalTools.SendProtocal(Method.GetActorBoneInfos, request);
    }
}
