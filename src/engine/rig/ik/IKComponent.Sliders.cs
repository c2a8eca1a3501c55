namespace Tovix3;

// The positions of the finger and foot sliders. They are kept with the pose, because a slider can only take back what it knows it did.
public sealed partial class IKComponent
{
    // Names of sliders begin with their side, as those of FingerType do. They are stored in scene files.
    const string LeftPrefix = "l_";
    const string RightPrefix = "r_";

    bool areSlidersAssumed;   // until they are rebased

    /// <summary>The positions of the sliders that are not at rest, by name.</summary>
    public Dictionary<string, float> GetSliders() =>
        new([.. fk.MovedSliders, .. feet[0].Moved(LeftPrefix), .. feet[1].Moved(RightPrefix)]);

    /// <summary>Declares that the current pose was made with these slider positions. <see cref="BodyChanged"/> must follow.</summary>
    internal void AssumeSliders(IReadOnlyDictionary<string, float> sliders)
    {
        areSlidersAssumed = true;
        fk.AssumeSliders(sliders);
        feet[0].Assume(sliders, LeftPrefix);
        feet[1].Assume(sliders, RightPrefix);
    }

    /// <summary>Gives the chosen sides the slider positions of the opposite side.</summary>
    void MirrorSliders(bool toLeft, bool toRight)
    {
        var mirrored = new Dictionary<string, float>();
        foreach (var (name, value) in GetSliders())
        {
            var isLeft = name.StartsWith(LeftPrefix, StringComparison.Ordinal);
            if (!(isLeft ? toLeft : toRight)) mirrored[name] = value;
            if (isLeft ? toRight : toLeft) mirrored[(isLeft ? RightPrefix : LeftPrefix) + name[LeftPrefix.Length..]] = value;
        }
        AssumeSliders(mirrored);
    }
}
