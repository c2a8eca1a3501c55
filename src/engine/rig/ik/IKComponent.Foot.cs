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

    internal IEnumerable<(int Muscle, float Offset)> FootOffsets => feet[0].Offsets.Concat(feet[1].Offsets);

    internal void CaptureToeRestPose()
    {
        foreach (var foot in feet) foot.CaptureToeRestPose();
    }
}
