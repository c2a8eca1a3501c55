using Tovix.Platform;
using Tovix3.Tools;

namespace Tovix3;

/// <summary>An image quad, either a plane in the 3D scene or a flat layer on the page.</summary>
public sealed class ArchiveQuad() : ArchiveBase(NodeType.Quad, "面片")
{
    string assetPath = "";
    string textPath = "";
    string uuid = "";

    /// <summary>The request that created the quad. Set only for quads from packages.</summary>
    public ModifyQuad? mdf { get; set; }

    QuadComponent Quad => Get<QuadComponent>()!;

    public void SetTextPath(string path) => textPath = path;
    public string GetTexPath() => textPath;
    /// <summary>The file of the image that the quad shows: the user's own, or else the package that came with one.</summary>
    internal string ShownPath => textPath == "" && AssetsCom.Get.GetAsset(id) is { } package
        ? PackagePaths.ToStoredFile(package.bundle.Source)
        : textPath;
    public void SetAssetPath(string path) => assetPath = path;
    public string GetAssetPath() => assetPath;
    /// <summary>Sets the host's identifier of the quad's layer.</summary>
    public void SetUUID(string id) => uuid = id;
    public string GetUUID() => uuid;
    public void SetID(string id) => this.id = id;

    protected override void Created()
    {
        Object.Add<QuadComponent>();
        if (mdf != null || !Quad.Is3D) return;   // a quad from a package has its own back face
        var back = Resources.Load<SceneObject>(NodeTemplates.QuadBack)!.Copy(Transform).Transform;
        back.Rotation *= Maths.FromEuler(new(0, 180, 0));
    }

    public override ArchiveNode Archive()
    {
        if (Quad.Is3D) return Record(new QuadInfo { Tex = new() { Path = textPath }, Uuid = uuid, Mdf = mdf }, id);
        var place = Quad.Place;
        var position = new Position { X = place.Min.X, Y = place.Min.Y, Z = place.Size.X, W = place.Size.Y };
        var record = Record(ext: null, id);
        record.FlatQuad = new() { Tex = new() { Path = textPath }, Uuid = uuid, IsTop = Quad.isTop, Position = position };
        record.Root.Position = new();
        return record;
    }

    // A 2D image stores its place in the view. Its position in the window changes with every resize, which would look like an edit.
    internal override void SetRecordTransform(ArchiveNode record, NodeTransform transform)
    {
        if (Quad.Is3D) base.SetRecordTransform(record, transform);
    }

    internal override void RestorePlace(ArchiveNode nd)
    {
        var position = Transform.LocalPosition;
        base.RestorePlace(nd);
        if (!Quad.Is3D) Transform.LocalPosition = position;
    }

    public override void Unpack(ArchiveNode nd)
    {
        base.Unpack(nd);
        id = nd.Id;
        if (nd.FlatQuad is { } flat) Quad.Init2D(flat);
        else if (ProtocalTools.Unpack<QuadInfo>(nd.Ext, nd.Name) is { } info)
        {
            mdf = info.Mdf;
            uuid = info.Uuid;
            Quad.Init3D(info.Tex?.Path ?? "");
        }
    }
}
