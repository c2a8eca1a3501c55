/*
 * Runs a local server that offers the shipped packages as a download catalogue, and opens the
 * views that list and fetch them. ServeCatalogue starts the server, points DownloadManager at it
 * and undoes that on closing; entries in other classes call it as well. Answer replies to the
 * requests, and Catalogue lists the files that Answer can then deliver. Downloads serves the
 * catalogue first and then adds the window, the figure list and the material list.
 */
using System.Net;
using RuruzAdi;
using Tovix.Platform;

namespace Tovix3;

/// <summary>The lab entries for the resource catalogue and the download cache.</summary>
static class ResourceLab
{
    const string BasePath = "/android/";

    /// <summary>Makes the built-in packages the resource server's catalogue for as long as the entry is open.</summary>
    /// <returns>The server's address.</returns>
    public static string ServeCatalogue(LabScene lab)
    {
        var server = lab.Own(new LoopbackServer(Answer));
        // Must be set before UpdateRes below, or the catalogue would be requested from another
        // address.
        DownloadManager.ServerOverride = server.Address;
        lab.Closed += () =>
        {
            // An entry that was opened since then may have a server of its own.
            if (DownloadManager.ServerOverride != server.Address) return;
            DownloadManager.ClearDownloads();
            DownloadManager.ServerOverride = null;
        };
        DownloadManager.UpdateRes();
        return server.Address;
    }

    static HttpReply Answer(HttpListenerRequest request)
    {
        // "/android/a/b.txb" becomes "a/b.txb", relative to the shipped folder. The version
        // request lacks that prefix and keeps its leading slash, which is why it is compared with
        // one.
        var uri = Uri.UnescapeDataString(request.Url!.AbsolutePath).Replace(BasePath, "");
        if (uri == DownloadManager.DOWNLOAD_CONFIG_URL) return new(Json.Write(Catalogue()));
        if (uri == "versionLab.txt") return new("lab");
        if (uri == "/version/get/ios") return new("\"1.0 (lab)\"");
        // Inside may give null for a path; that and a missing file both end in a 404.
        return Paths.Inside(PackagePaths.Shipped, uri) is { } file && File.Exists(file)
            ? new(200, File.ReadAllBytes(file))
            : HttpReply.Failed("Not found", 404);
    }

    /// <summary>
    /// Built anew for a request, so it shows the files as they are on disk then. Ordinal sorting
    /// makes the order independent of the file system and the culture. Forward slashes give a uri
    /// that the client can append to the address and Answer can resolve again.
    /// </summary>
    static IEnumerable<ResObject> Catalogue() =>
        Directory.EnumerateFiles(PackagePaths.Shipped, "*.txb", SearchOption.AllDirectories)
            .Order(StringComparer.Ordinal)
            .Select(static file => new ResObject { uri = Path.GetRelativePath(PackagePaths.Shipped, file).Replace('\\', '/') });

    public static void Downloads(LabScene lab)
    {
        ServeCatalogue(lab);
        lab.ShowByEvent<DownloadView>(START_EVENT.OPEN_DOWNLOAD, "Open window");

        var panel = lab.Panel.Row(column: true);
        var tab = panel.Toggle("Downloaded figures", panel.Add<ToggleGroup>(static group => group.AllowNone = true), cells: 3);
        var figures = panel.Row(column: true).Add<ResourcePanel>();
        // Runs for switching on and off alike. The folder is scanned first, so figures downloaded
        // since the last click are included.
        tab.Changed += isOn =>
        {
            DataModel.Instance.ScanLocalDir();
            figures.SetCellNumber([]);
            figures.UpdateView(isOn);
        };
        panel.Add<ActorPanel>();
        AddMaterials(lab);
        lab.Panel.Button("Update the shaders", cells: 3).Clicked += DownloadManager.UpdateBasicShader;
    }

    static void AddMaterials(LabScene lab)
    {
        var tab = lab.Panel.Toggle("Materials", cells: 3);
        var list = lab.Panel.Row(column: true);
        list.Object.Active = false;
        var panel = list.Add<ResourcesPanel>(static added => added.res_type = RES_TYPE.mat);
        // OnToggle comes first, as the filter below reads the panel's sub_type after it. The old
        // cells are removed in either case, and the list is rebuilt from the records.
        tab.Changed += isOn =>
        {
            panel.OnToggle(isOn);
            // Copied to an array, because destroying a cell changes the collection of children.
            foreach (var cell in list.Children.ToArray()) cell.Object.DestroyNow();
            // The second part of the uri is the sub type: "mat/wood/oak.txb" counts as "wood". A
            // uri without a slash would throw here.
            foreach (var record in DataModel.Instance.GetRes()[panel.res_type])
                if (record.uri.Split('/')[1] == panel.sub_type) AddCell(record);
        };

        void AddCell(ResObject record)
        {
            var cell = list.Button(record.file_name, cells: 3).Slim().Add<ResourceCell>();
            cell.resObjtect = record;
            // The material is opened from the download's callback, when its package is there to be
            // read.
            cell.onClick = () => DownloadManager.DownloadUri(record.uri, _ => OpenMaterial(record));
            cell.OnSetData();
        }
    }

    /// <summary>
    /// Reads Chosen right after the post, so it relies on the event being handled before Post
    /// returns. Without a chosen material there is no message.
    /// </summary>
    static void OpenMaterial(ResObject record)
    {
        EventManager.Post(MODEL_EVENT.ADD_MAT, record);
        if (GameModel.GetController<MatManager>()!.Chosen?.asset is { } package) EventManager.Tips("Opened " + package.mainAssetKey);
    }
}
