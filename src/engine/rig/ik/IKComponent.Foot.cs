using Tovix.Platform;

namespace Tovix3;

public sealed partial class IKComponent
{
    readonly FootSliders[] feet = new FootSliders[2];   // left, right

    /// <summary>Applies a change of a foot panel slider. Values run from 0 to 100.</summary>
    public void OnChangeFinger(string name, float value, bool isRight)
    {
        feet[isRight ? 1 : 0].Move(name, value);
        steps.Enabled = true;
    }

    public void SetDictValue(string name, bool isRight, float value) => feet[isRight ? 1 : 0][name] = value;

    /// <summary>Returns the slider value for the foot panel to show.</summary>
    public float GetDictValue(string name, bool isRight) => feet[isRight ? 1 : 0][name];

    internal void RebaseFeet(HumanPose current, HumanPose last)
    {
        foreach (var foot in feet) foot.Rebase(current, last);
    }

    internal void CaptureToeRestPose()
    {
        foreach (var foot in feet) foot.CaptureToeRestPose();
    }
}
