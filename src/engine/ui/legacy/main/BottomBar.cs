using Tovix.Platform;

namespace RuruzAdi;

/// <summary>The older status line: a message, and the version that the version service reports.</summary>
public sealed class BottomBar : BaseView
{
    const string ServerKey = "versionServerAddress";
    const double FadeSeconds = 7;

    Label cmdTe = null!;
    Label versionTe = null!;

    static BottomBar() => LegacyWindow.Register<BottomBar>(new(0.5f, 0), new(0, 2 * Grid.Step));

    protected override void Init()
    {
        var row = rect.Row();
        cmdTe = row.Line("", cells: 7);
        versionTe = row.Line("", cells: 2, Align.Right);
    }

    public override void OnShow()
    {
        base.OnShow();
        if (Prefs.Get(ServerKey, "") is not "" and var server) RequestVersion(server);
    }

    public void RequestVersion(string server) => Http.Get($"{server.TrimEnd('/')}/version/get/ios", reply =>
    {
        if (!this.Alive()) return;
        LogTools.Log(reply.Text);
        if (!reply.Ok) LogTools.LogError($"AddVersion Req Failed : {reply.Status}");
        else if (reply.Text.Length >= 2) versionTe.Text = reply.Text[1..^1];   // The service answers with a quoted text.
    });

    /// <summary>The message fades out if <paramref name="isToon"/> is set, and stays otherwise.</summary>
    public void ShowTipsView(string message, bool isToon)
    {
        Tween.Stop(cmdTe);
        cmdTe.Text = message;
        cmdTe.Color = Look.White;
        if (isToon) Tween.Run(cmdTe, FadeSeconds, progress => cmdTe.Color = Look.White with { W = 1 - progress });
    }
}
