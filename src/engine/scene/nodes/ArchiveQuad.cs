using Tovix.Platform;
using Tovix3.Tools;

namespace Tovix3;

/// <summary>A picture: a plane in the scene, or flat on the page.</summary>
public sealed class ArchiveQuad : ArchiveBase
{
    string assetPath = "", textPath = "", uuid = "";

    /// <summary>The wish that made it, for those from packages.</summary>
    public ModifyQuad? mdf { get; set; }

    public ArchiveQuad() => nodeType = NodeType.Quad;

    bool is3D => Transform is not RectNode;

    public void SetTextPath(string path) => textPath = path;
    public string GetTexPath() => textPath;
    public void SetAssetPath(string path) => assetPath = path;
    public string GetAssetPath() => assetPath;
    /// <summary>What the host calls the layer.</summary>
    public void SetUUID(string id) => uuid = id;
    public string GetUUID() => uuid;
    public void SetID(string id) => this.id = id;

    protected override void Created()
    {
        if (mdf != null) return;   // packages bring their own back
        var back = Resources.Load<SceneObject>(NodeTemplates.QuadBack)!.Copy(Transform).Transform;
        back.Rotation *= Maths.FromEuler(new(0, 180, 0));
    }

    public override ArchiveNode Archive()
    {
        var record = Record(is3D ? new QuadInfo { Tex = new() { Path = textPath }, Uuid = uuid, Mdf = mdf } : null);
        record.Id = id;
        record.TranInfo = tranInfo.Clone();
        return record;
    }

    public override void Unpack(ArchiveNode nd)
    {
        base.Unpack(nd);
        (Object.Name, id) = (nd.Name, nd.Id);
        if (is3D && ProtocalTools.Unpack<QuadInfo>(nd.Ext, nd.Name) is { } info)
            (mdf, textPath, uuid) = (info.Mdf, info.Tex?.Path ?? "", info.Uuid);
        Log.Info($"读取到面片 : {nd.Name} ==> {Object.Name}");
        ProtocalTools.SetLocalTransform(nd.Root, Transform);
    }
}
