using Tovix.Platform;
using Tovix3.Tools;

namespace Tovix3;

/// <summary>An image quad, either a plane in the 3D scene or a flat layer on the page.</summary>
public sealed class ArchiveQuad : ArchiveBase
{
    string assetPath = "";
    string textPath = "";
    string uuid = "";

    /// <summary>The request that created the quad. Set only for quads from packages.</summary>
    public ModifyQuad? mdf { get; set; }

    public ArchiveQuad() => nodeType = NodeType.Quad;

    bool is3D => Transform is not RectNode;

    public void SetTextPath(string path) => textPath = path;
    public string GetTexPath() => textPath;
    public void SetAssetPath(string path) => assetPath = path;
    public string GetAssetPath() => assetPath;
    /// <summary>Sets the host's identifier of the quad's layer.</summary>
    public void SetUUID(string id) => uuid = id;
    public string GetUUID() => uuid;
    public void SetID(string id) => this.id = id;

    protected override void Created()
    {
        if (mdf != null) return;   // a quad from a package has its own back face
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
        Object.Name = nd.Name;
        id = nd.Id;
        if (is3D && ProtocalTools.Unpack<QuadInfo>(nd.Ext, nd.Name) is { } info)
        {
            mdf = info.Mdf;
            textPath = info.Tex?.Path ?? "";
            uuid = info.Uuid;
        }
        Log.Info($"读取到面片 : {nd.Name} ==> {Object.Name}");
        ProtocalTools.SetLocalTransform(nd.Root, Transform);
    }
}
