using Tovix3;

namespace RuruzAdi;

/// <summary>Opens the material packages that are chosen from the catalogue.</summary>
public sealed class MatManager : BaseManager
{
    /// <summary>The package that was chosen last. No view applies it yet.</summary>
    public TovixMat? Chosen { get; private set; }

    public override void BindEvent() => this.Listen(MODEL_EVENT.ADD_MAT, OnChangeMat);

    void OnChangeMat(ResObject entry)
    {
        var path = entry.CachePath;
        LogTools.Log("添加模型" + path);
        if (TovixAsset.LoadFromFile(path) is not { } asset) return;
        Chosen?.asset.bundle.Close();
        Chosen = new(asset);
    }
}
