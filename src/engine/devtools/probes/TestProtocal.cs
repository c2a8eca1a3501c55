/*
 * Runs once at start, first turning one transform into a record and logging it, then applying the
 * first node of a stored pose to another transform. Both transforms must be assigned before then.
 */
using Tovix.Platform;
using Tovix3.Tools;

namespace Tovix3.Probes;

/// <summary>Tries both directions of the protocol: it logs the record of one transform, and sets another from a pose library.</summary>
public sealed class TestProtocal : Component
{
    public Transform target = null!;
    public Transform target1 = null!;
    public string libraryPath = Tovix3TestCom.OutputPath("1.poseLib");

    protected override void Started()
    {
        var record = ProtocalTools.ArchiveLocalTransform(target);
        Log.Info("************** Archive **********************");
        Log.Info($"{ProtocalTools.StructToVector3(record.Position)}");
        // StructToVector3 yields only X, Y and Z, so W is added separately to log the whole
        // quaternion.
        Log.Info($"{new System.Numerics.Vector4(ProtocalTools.StructToVector3(record.Rotation), record.Rotation.W)}");
        Log.Info($"{ProtocalTools.StructToVector3(record.Scale)}");

        Log.Info("************** Load Archive **********************");
        if (ProtocalTools.ReadMsgFromFile<PoseLib>(libraryPath) is not { } library) return;
        Log.Info("Lib : " + library.Name);
        // The entry must exist and its pose must hold at least one node. Otherwise target1 is left
        // unchanged.
        if (library.List.GetValueOrDefault("p_1") is not { Pose.Nodes: [var first, ..] } item)
        {
            Log.Error($"{libraryPath} has no pose \"p_1\"");
            return;
        }
        Log.Info("item: " + item.Name);
        ProtocalTools.SetLocalTransform(first, target1);
    }
}
