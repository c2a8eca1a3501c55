/*
 * Offers four buttons that each post an event, so importing, browsing, downloading and closing are
 * carried out by the listeners and not by this view.
 */
using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>The older start screen, which offers the ways to get a model.</summary>
public sealed class StartView : BaseSimpleView
{
    const int Cells = 3;

    static StartView() => LegacyWindow.Register<StartView>(new(0.5f), Vector2.Zero);

    protected override void Init()
    {
        rect.Title("开始", Cells, rect);
        rect.Button("导入", Cells).Clicked += OnImport;
        rect.Button("相册", Cells).Clicked += OnGallery;
        rect.Button("下载", Cells).Clicked += static () => EventManager.Post(START_EVENT.OPEN_DOWNLOAD, true);
        rect.Button("关闭", Cells).Slim().Clicked += Close;
    }

    static void OnImport()
    {
        LogTools.Log("导入资源");
        EventManager.Post(UIEvent.SHOW_LOADING_VIEW, false, 0f, true);
        EventManager.PostParam(MODEL_EVENT.LOAD_MODEL, 0);
    }

    static void OnGallery()
    {
        LogTools.Log("打开相册");
        EventManager.Post(START_EVENT.OPEN_GALLERY);
    }

    /// <summary>
    /// Does not hide the view itself but asks for it through SHOW_STARTVIEW. Being static, it can
    /// be called without an instance.
    /// </summary>
    public static void Close() => EventManager.Post(UIEvent.SHOW_STARTVIEW, false);
}
