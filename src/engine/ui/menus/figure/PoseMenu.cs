using Tovix3;
using static Tovix3.SaveTovixPose.Types;

namespace RuruzAdi;

/// <summary>What the pose menu and the gesture menu share: the source of the poses, the preview, and the row of actions.</summary>
public abstract class PoseMenu : Menu
{
    protected const string BuiltIn = "自带";
    protected const string SelfMade = "自制";
    protected const int ActionRowIndex = 5;

    bool hasStartedPreview;   // hosts preview poses on figures that are not selected

    /// <param name="actionKey">Posted by the buttons of the row of actions.</param>
    protected PoseMenu(ClickKey<string> actionKey)
    {
        On(actionKey, static (_, label) => ReportClick(label));
        OnTap(actionKey, "使用", UsePose);
        On(actionKey, "预览", SetIsPreviewPose);
        OnSelfMade(actionKey, "复制", () => SelfMadeStore.Copy(Store, diyPose));
        OnSelfMade(actionKey, "删除", () => SelfMadeStore.Delete(Store, diyPose));
        // Row 1 closes when the user leaves the menu or selects something else than a figure. No button could end the preview after that.
        Bottom.OnClosed(1, EndPreview);
        On(UIEvent.ENGINE_CHANGED, () =>
        {
            // The user has gone on to another figure, or the pose exists no more.
            if (hasStartedPreview && (AssetsCom.Get.PreviewsUnselected || IsSelfMade && !IsStored(diyPose))) EndPreview();
        });
    }

    /// <summary>Handles a button that acts only on self-made poses.</summary>
    protected void OnSelfMade(ClickKey<string> key, string label, Action handler) => On(key, label, _ =>
    {
        if (IsSelfMade) handler();
    });

    /// <summary>The label of the chosen source in row 1.</summary>
    protected string actName { get; set; } = "";
    /// <summary>The chosen self-made pose.</summary>
    protected Frame diyPose { get; set; } = new();
    /// <summary>While true, poses are applied only temporarily.</summary>
    protected static bool isPreview => AssetsCom.Get.isPlayPreviewPose;

    protected bool IsSelfMade => actName == SelfMade;

    /// <summary>The store of the self-made poses that the menu lists.</summary>
    protected abstract OperTarget Store { get; }

    protected bool IsStored(Frame pose) => SelfMadeStore.Contains(Store, pose);

    /// <summary>The actions for a chosen pose. Only self-made poses can be copied and deleted.</summary>
    protected ButtonParams[] PoseActions() =>
        [Push("使用"), Toggle("预览", isPreview), Push("复制").Disabled(!IsSelfMade), Push("删除").Disabled(!IsSelfMade)];

    /// <summary>Plays the chosen pose on the selected figures.</summary>
    protected abstract void PlayPose();

    protected virtual void SetIsPreviewPose(bool isOn)
    {
        hasStartedPreview = isOn;
        Send(Method.SetIsPreviewPose, new SetIsPreviewPose { OperType = Tovix3.SetIsPreviewPose.Types.OperType.SetData, OptBool = isOn });
        if (isOn) PlayPose();
    }

    /// <summary>Returns the figures to the poses they had before the preview.</summary>
    protected void EndPreview()
    {
        if (isPreview) SetIsPreviewPose(false);
        hasStartedPreview = false;
    }

    protected void UsePose()
    {
        EndPreview();
        PlayPose();
    }

    // This is a direct call, not a command, so it has to wait for a pending command that starts or ends the preview.
    protected void PlaySelfMade()
    {
        var pose = diyPose;
        AfterCommands(nameof(PlaySelfMade), Bottom.WhileOpen(1, () => AssetsCom.Get.PlayLocalPose(pose)));
    }
}
