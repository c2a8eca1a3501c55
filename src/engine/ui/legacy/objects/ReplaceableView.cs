using Tovix.Platform;
using Tovix3;

namespace RuruzAdi;

/// <summary>The toolbar of an object that can be replaced with a download from the catalogue.</summary>
public abstract class ReplaceableView : ObjectView
{
    /// <summary>Where lists unfold. The window grows upward, so the buttons below them stay under the pointer.</summary>
    private protected const int BelowTitle = 1;

    protected override void TurnedOff() => VerticalLayoutView.SetHide();

    /// <summary>A button that lists the catalogue's records of one kind.</summary>
    private protected PanelTool Replace(RES_TYPE kind) => row =>
    {
        var replaceTog = row.Toggle("替换");
        var catalogue = rect.Row();
        catalogue.Index = BelowTitle;
        var records = new ChoiceList(catalogue, cells: 5, lines: 5);
        catalogue.Object.Active = false;
        replaceTog.Changed += isOn =>
        {
            catalogue.Object.Active = isOn;
            records.Show([.. DataModel.Instance.GetRes()[kind]], static record => record.file_name, OnReplaceObject);
        };
    };

    public static void OnReplaceObject(ResObject record)
    {
        var original = ArchiveCom.SelectedNode;
        DownloadManager.DownloadUri(record.uri, _ =>
        {
            EventManager.Tips("");
            var path = PathTools.GetFileCache(record.uri);
            Log.Info("加载本地资源" + path);
            // The download can take a while, in which another object may have been selected.
            if (original.Alive())
                Menu.Send(Method.ReplaceObject, new ReplaceObject { Id = record.file_name, Path = path, Object = original.index });
        }, static _ =>
        {
            EventManager.Tips("");
            Log.Info("下载失败");
        }, ShowProgress);
    }

    static void ShowProgress(long done, long length)
    {
        if (done >= length) EventManager.Tips("");
        else EventManager.Tips($"加载中:{100.0 * done / length:0.##}%", isAnimated: false);
    }
}
