/*
 * Checks the start of the interface and the services around it: the set of managers, the frame
 * rate file, tips, selection events, the creation of views and the translation of panel events
 * into commands. Tests that need the interface call StartInterface first and then let frames pass
 * before they look at the result. The nested view classes at the end exist to give view creation a
 * good, a failing and an unregistered type.
 */
using RuruzAdi;
using Tovix.Platform;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

public sealed class BootstrapTests : EngineTest
{
    [Fact]
    public void The_interface_starts_once() => Run(() =>
    {
        StartInterface();
        // The line break inside the text becomes a space, so Split gives 14 names. Equal also
        // compares their order, which makes the order of creation part of the check.
        Assert.Equal("""
            AnimateManager LayerManager ResManager NetManager MainUIManager DownloadManager ProtobufManager MatManager
            RenderManager ModelManager RuruzAdiManager ShaderManager TovixSceneManager MoCapManager
            """.ReplaceLineEndings(" ").Split(' '), GameModel.client!.GetAll<BaseManager>().Select(m => m.GetType().Name));
        var second = new SceneObject("second");
        second.Add<GameControl>();
        Frames(2);
        // A second GameControl has its object removed instead of starting another set of managers.
        // The count below also has to stay at 14 after the loading event is posted again.
        Assert.False(second.Alive());
        EventManager.Post(MainEvent.START_LOADING, LOADING_STEP.CONFIG);
        Assert.Equal(14, GameModel.client!.GetAll<BaseManager>().Count());
    });

    /// <summary>
    /// Each case gives the file's text, the rate read from it and the text found afterwards. A
    /// missing file is created with the default of 120. Text that is no number, or 0, also gives
    /// 120 but is left as it was, with an error logged.
    /// </summary>
    [Theory]
    [InlineData(null, 120, "120")]
    [InlineData(" 60\n", 60, " 60\n")]
    [InlineData("\uFEFF60", 60, "60")]
    [InlineData("fast", 120, "fast")]
    [InlineData("0", 120, "0")]
    public void The_frame_rate_is_read_from_a_file(string? text, int rate, string left)
    {
        if (text is "fast" or "0") LoggedErrors.Expect("frameRate.test");
        var path = Paths.Data + "/frameRate.test";
        // Deleting first makes the null case start without a file, whatever an earlier case left
        // there.
        File.Delete(path);
        if (text != null) File.WriteAllText(path, text);
        Assert.Equal(rate, GameControl.ReadFrameRate(path));
        // ReadAllText drops a byte order mark, which is why the case with the mark expects just
        // "60" here.
        Assert.Equal(left, File.ReadAllText(path));
    }

    [Fact]
    public void Tips_are_shown_and_fade_out() => Run(() =>
    {
        StartInterface();
        EventManager.Tips("资源加载出错");
        Frames(2);
        Assert.Contains(UiTree.Read(), i => i.Text == "资源加载出错");
        // After 480 frames the tip must be gone from the interface, not merely faded.
        Frames(60 * 8);
        Assert.DoesNotContain(UiTree.Read(), i => i.Text == "资源加载出错");
    });

    [Fact]
    public void The_type_of_the_selection_is_posted() => Run(() =>
    {
        StartInterface();
        var posted = new List<ObjType>();
        // Kept in a variable so that the same delegate is added and removed.
        Action<ObjType> listener = posted.Add;
        EventManager.AddEventListener(MODEL_EVENT.SELECT_TYPE, listener);
        var select = ObjSelectCom.Get;
        var a = new SceneObject("a").Transform;
        var b = new SceneObject("b").Transform;
        select.ClearAndAddSelectEntity(a, ObjType.Prop, startOpt: false);
        Frames(3);
        select.ClearAndAddSelectEntity(b, ObjType.Prop, startOpt: false);
        Frames(3);
        select.ClearSelectEntitys();
        Frames(3);
        EventManager.RemoveEventListener(MODEL_EVENT.SELECT_TYPE, listener);
        // Selecting b after a posts Prop a second time, so the event follows each change of the
        // selection and not only a change of its type.
        Assert.Equal([ObjType.Prop, ObjType.Prop, ObjType.None], posted);
    });

    /// <summary>
    /// Registers its template under a path made of its own name in lower case, which is where
    /// CreateView looks for it. Bound counts the calls of BindEvent, so a view that is set up twice
    /// would show 2.
    /// </summary>
    sealed class GoodView : BaseSimpleView
    {
        static GoodView() => Templates.Add("ui/goodview/goodview", static root => root.Add<GoodView>());
        public int Bound;
        protected override void BindEvent() => Bound++;
    }

    sealed class BadView : BaseView
    {
        static BadView() => Templates.Add("ui/badview/badview", static root => root.Add<BadView>());
        /// <summary>
        /// Creation has to catch this, return null and remove the half-made view, including a
        /// hidden one.
        /// </summary>
        protected override void Init() => throw new InvalidOperationException("on purpose");
    }

    /// <summary>
    /// Has no template, so the search for "ui/noview/noview" fails with a logged error and the
    /// result is null.
    /// </summary>
    sealed class NoView : BaseView;

    [Fact]
    public void Views_are_set_up_once_or_leave_nothing_behind() => Run(() =>
    {
        LoggedErrors.Expect("on purpose", "ui/noview/noview");
        var view = BaseView.CreateView<GoodView>()!;
        Frames(2);
        Assert.Equal((1, true), (view.Bound, view.isShowing));
        view.Dispose();
        Assert.Null(BaseView.CreateView<BadView>());
        Assert.Empty(SceneObject.All<BadView>(hidden: true));
        Assert.Null(BaseView.CreateView<NoView>());
    });

    [Fact]
    public void Legacy_panel_events_become_commands() => Run(() =>
    {
        StartInterface();
        // Starting the interface sends messages too. They are dropped so that the wait below can
        // end only with one caused by the event.
        Received.Clear();
        EventManager.Post(ProtoEvent.LOAD_3D);
        WaitFor(Method.LoadTovixSceneFinished);
    });
}
