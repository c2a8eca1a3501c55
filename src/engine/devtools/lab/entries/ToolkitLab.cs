using RuruzAdi;
using Tovix.Platform;
using Zarn;

namespace Tovix3;

/// <summary>The lab entries for the two views of the editor that use the gizmo toolkit.</summary>
static class ToolkitLab
{
    public static void SceneAxes(LabScene lab)
    {
        lab.Object.Persistent = true;   // so that the view can be watched across scene loads
        var view = lab.Show<GizView>();
        lab.Panel.Button("Show again", cells: 2).Clicked += view.OnShow;
        lab.AddFigure(static _ => { });
    }

    public static void Switches(LabScene lab)
    {
        Toolkit.FindOrCreateApp();
        MainUIView.Build(lab.Panel);
        lab.Panel.Button("Show the view", cells: 5).Clicked += static () => EventManager.Post(UIEvent.SHOW_MAIN_UI_VIEW, true);
        lab.AddFigure(static _ => { });
    }
}
