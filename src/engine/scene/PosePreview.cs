using Tovix.Platform;
using Tovix3.Native;

namespace Tovix3;

/// <summary>
/// Poses that figures only show. At the end the figures have their own poses and props again, and the view returns to where it was before
/// a pose moved it. But a previewed pose that the user has edited is work, and stays.
/// </summary>
sealed class PosePreview
{
    /// <summary>A figure with its own body, place and tie, and the body and place that the preview has given it.</summary>
    sealed record Posed(ArchiveActor Figure, BodyState OwnBody, Placement OwnPlace, ConstraintNode? OwnTie, bool WasPlaying, BodyState Body,
        HumanPose Pose, Placement Place)
    {
        public bool IsEdited => Figure.Alive() && GroupPose.IsEdited(Figure, Pose);

        /// <summary>Poses for several figures move them, too. Where the user has put the figure since, it stays.</summary>
        public Placement Home => Placement.Of(Figure.Transform) is var now && now == Place ? OwnPlace : now;
    }

    readonly List<Posed> figures = [];
    readonly List<ArchiveConstraint> hiddenProps = [];
    readonly List<ArchiveConstraint> shownProps = [];
    bool isOnDetour;

    public PosePreview()
    {
        TemporaryMode.Ending += End;
        TemporaryMode.Suspending += PutBack;
    }

    public bool IsOn { get; private set; }
    public IEnumerable<ArchiveActor> Figures => figures.Select(static posed => posed.Figure).Where(static figure => figure.Alive());

    /// <summary>Who looks at the poses. Those that others choose are meant to stay.</summary>
    public Sender Owner { get; private set; }

    public void Begin()
    {
        if (IsOn) return;
        IsOn = true;
        Owner = Request.Sender;
    }

    /// <summary>Poses a figure for as long as the preview lasts.</summary>
    public void Pose(ArchiveActor figure, Action play)
    {
        EndDetour();   // the last pose may have moved the view, but this one need not
        var last = figures.Find(posed => posed.Figure == figure);
        var ownBody = last?.OwnBody ?? figure.rig.State;
        var wasPlaying = last?.WasPlaying ?? figure.isPlaying;
        var ownPlace = last?.Home ?? Placement.Of(figure.Transform);
        var ownTie = last != null ? last.OwnTie : TieOf(figure)?.ArchiveTie();
        if (last is { IsEdited: false }) figure.rig.State = last.OwnBody;   // a gesture changes only one hand, and the last one is over
        play();
        if (last != null) figures.Remove(last);
        figures.Add(new(figure, ownBody, ownPlace, ownTie, wasPlaying,
            figure.rig.State, figure.rig.GetHumanPose(), Placement.Of(figure.Transform)));
    }

    static ArchiveConstraint? TieOf(ArchiveActor figure) => ConstraintCom.FindConstraintNode(figure.Transform);

    /// <summary>Call this before a pose moves the view.</summary>
    public void LeaveView()
    {
        CameraCom.Get.BeginDetour();
        isOnDetour = true;
    }

    void EndDetour()
    {
        if (isOnDetour) CameraCom.Get.EndDetour();
        isOnDetour = false;
    }

    /// <summary>Hides the props that came with the figure's own pose, and removes those of an earlier preview.</summary>
    public void PutAwayProps(int figure)
    {
        foreach (var attachment in ConstraintCom.Get.PoseConstraints(figure))
            if (shownProps.Remove(attachment)) attachment.DeleteWithTarget();
            else if (attachment.Target is { Object.Active: true } prop)
            {
                hiddenProps.Add(attachment);
                prop.Object.Active = false;
            }
    }

    public void AddProp(ArchiveConstraint attachment)
    {
        shownProps.Add(attachment);
        SetIsShownOnly(attachment, true);
    }

    static void SetIsShownOnly(ArchiveConstraint attachment, bool isShownOnly)
    {
        attachment.IsShownOnly = isShownOnly;
        attachment.Target?.Get<ArchiveBase>()?.IsShownOnly = isShownOnly;
    }

    /// <summary>Returns whether figures have returned to their own poses.</summary>
    public bool End()
    {
        PutBack(new());   // and never takes that back
        if (!IsOn) return false;
        var hasPosed = figures.Count > 0;
        foreach (var figure in Figures) figure.rig.BodyChanged();
        foreach (var attachment in shownProps) attachment.DeleteWithTarget();
        EndDetour();
        Forget();
        return hasPosed;
    }

    /// <summary>Gives the figures their own poses, places and props back.</summary>
    void PutBack(TemporaryChanges changes)
    {
        var isEdited = figures.Exists(static posed => posed.IsEdited);
        // To the history, the pose is one step, and what the user has made of it the next one.
        var toPose = isEdited && !changes.AreForHistory ? [] : figures.FindAll(static posed => posed.Figure.Alive());
        if (isEdited) Keep();
        if (toPose.Count == 0) return;
        changes.AtEnd(ConstraintCom.Get.Evaluate);
        foreach (var posed in toPose)
        {
            var rig = posed.Figure.rig;
            changes.Set(rig.State, isEdited ? posed.Body : posed.OwnBody, state => rig.State = state);
            if (isEdited) continue;
            changes.Set(Placement.Of(posed.Figure.Transform), posed.Home, place => place.ApplyTo(posed.Figure.Transform));
            changes.Set(posed.Figure.isPlaying, posed.WasPlaying, isPlaying => posed.Figure.isPlaying = isPlaying);
        }
        // Poses for several figures have tied them to each other's new places.
        foreach (var posed in toPose)
            if (!isEdited && posed.OwnTie != null && TieOf(posed.Figure) is { } tie && tie.ArchiveTie() is { } shown)
                changes.Set(shown, posed.OwnTie, record => tie.UpdateInfo(ConstraintType.CstParent, record.Clone()));
        foreach (var prop in hiddenProps.Select(static attachment => attachment.Target).OfType<Transform>())
            changes.Set(false, true, isActive => prop.Object.Active = isActive);
        ConstraintCom.Get.Evaluate();   // what the hands hold would follow in the next frame, as an edit of its own
    }

    /// <summary>Makes what is shown a part of the scene.</summary>
    void Keep()
    {
        foreach (var attachment in shownProps) SetIsShownOnly(attachment, false);
        foreach (var attachment in hiddenProps) attachment.DeleteWithTarget();
        if (isOnDetour) CameraCom.Get.StayOnDetour();
        Forget();
        EngineChangeCom.Get.Report();   // the menu shows that the preview has ended
    }

    void Forget()
    {
        IsOn = false;
        isOnDetour = false;
        figures.Clear();
        shownProps.Clear();
        hiddenProps.Clear();
    }
}
