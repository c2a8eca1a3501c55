using Tovix3.Tools;

namespace Tovix3;

/// <summary>A camera of the scene.</summary>
public sealed class ArchiveCamera : ArchiveBase
{
    public static readonly IdIndexDic indexDic = new();

    public int cameraIndex { get; private set; }

    public ArchiveCamera() => nodeType = NodeType.Camera;

    public void Init(int cameraIndex) => this.cameraIndex = cameraIndex;

    public override ArchiveNode Archive() => Record(new VirtualCameraExt { Node = new() { CameraIndex = cameraIndex } });

    public override void Unpack(ArchiveNode nd)
    {
        base.Unpack(nd);
        ProtocalTools.SetLocalTransform(nd.Root, Transform);
    }

    protected override void Destroyed() => indexDic.RemoveId(cameraIndex);
}
