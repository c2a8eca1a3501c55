namespace Tovix3;

/// <summary>A camera of the scene.</summary>
public sealed class ArchiveCamera : ArchiveBase
{
    public static readonly IdIndexDic indexDic = new();

    public int cameraIndex { get; private set; }

    public ArchiveCamera() => nodeType = NodeType.Camera;

    public void Init(int cameraIndex) => this.cameraIndex = cameraIndex;

    protected override void Destroyed() => indexDic.RemoveId(cameraIndex);
}
