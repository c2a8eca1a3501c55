using Tovix.Platform;
using Tovix3.Native;

namespace Tovix3;

/// <summary>
/// Poses that figures only show. At the end the figures have their own poses and props again, and the view returns to where it was before
/// a pose moved it. But a previewed pose that the user has edited is work, and stays.
/// </summary>
sealed class PosePreview
{
    sealed class Posed(ArchiveActor figure)
    {
        readonly BodyState own = figure.rig.State;
        Placement ownPlace = Placement.Of(figure.Transform);
        HumanPose pose = null!;
        Placement place;

        public ArchiveActor Figure => figure;
        public bool IsEdited => figure.Alive() && GroupPose.IsEdited(figure, pose);

        public void Remember()
        {
            pose = figure.rig.GetHumanPose();
            place = Placement.Of(figure.Transform);
        }

        /// <summary>Call this before the next pose, so that a movement since the last one is kept.</summary>
        public void KeepPlace() => ownPlace = Home;

        public void PutBack(TemporaryChanges changes)
        {
            if (!figure.Alive()) return;
            changes.Set(figure.rig.State, own, state => figure.rig.State = state);
            changes.Set(Placement.Of(figure.Transform), Home, place => place.ApplyTo(figure.Transform));
        }

        /// <summary>Poses for several figures move them, too. Where the user has put the figure since, it stays.</summary>
        Placement Home => Placement.Of(figure.Transform) == place ? ownPlace : Placement.Of(figure.Transform);
    }

    readonly List<Posed> figures = [];
    readonly List<ArchiveConstraint> hiddenProps = [];
    readonly List<ArchiveConstraint> shownProps = [];
    TemporaryMode? mode;
    bool isOnDetour;

    public bool IsOn => mode != null;
    public IEnumerable<ArchiveActor> Figures => figures.Select(static posed => posed.Figure).Where(static figure => figure.Alive());

    /// <summary>Who looks at the poses. Those that others choose are meant to stay.</summary>
    public Sender Owner { get; private set; }

    public void Begin()
    {
        if (mode != null) return;
        mode = new(End, Suspend);
        Owner = Request.Sender;
    }

    /// <summary>Poses a figure for as long as the preview lasts.</summary>
    public void Pose(ArchiveActor figure, Action play)
    {
        EndDetour();   // the last pose may have moved the view, but this one need not
        var posed = figures.Find(posed => posed.Figure == figure);
        if (posed == null) figures.Add(posed = new(figure));
        else posed.KeepPlace();
        play();
        posed.Remember();
    }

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
        if (mode == null || KeepEdited()) return false;
        var hasPosed = figures.Count > 0;
        PutBack(new());   // and never takes that back
        foreach (var figure in Figures) figure.rig.BodyChanged();
        foreach (var attachment in shownProps) attachment.DeleteWithTarget();
        EndDetour();
        Forget();
        if (hasPosed) ConstraintCom.Get.Evaluate();   // what the hands hold would follow in the next frame, as an edit of its own
        return hasPosed;
    }

    void Suspend(TemporaryChanges changes)
    {
        if (KeepEdited() || figures.Count == 0) return;
        changes.AtEnd(ConstraintCom.Get.Evaluate);
        PutBack(changes);
        ConstraintCom.Get.Evaluate();
    }

    /// <summary>Gives the figures their own poses, places and props back.</summary>
    void PutBack(TemporaryChanges changes)
    {
        foreach (var posed in figures) posed.PutBack(changes);
        foreach (var prop in hiddenProps.Select(static attachment => attachment.Target).OfType<Transform>())
            changes.Set(false, true, isActive => prop.Object.Active = isActive);
    }

    bool KeepEdited()
    {
        if (!figures.Exists(static posed => posed.IsEdited)) return false;
        foreach (var attachment in shownProps) SetIsShownOnly(attachment, false);
        foreach (var attachment in hiddenProps) attachment.DeleteWithTarget();
        if (isOnDetour) CameraCom.Get.StayOnDetour();
        Forget();
        EngineChangeCom.Get.Report();   // the menu shows that the preview has ended
        return true;
    }

    void Forget()
    {
        mode?.Dispose();
        mode = null;
        isOnDetour = false;
        figures.Clear();
        shownProps.Clear();
        hiddenProps.Clear();
    }
}
