namespace Zarn;

interface IGizmoCapController : IGizmoPartController
{
    /// <summary>The cap's own axis that points along a slider.</summary>
    Axis Axis { get; }

    /// <summary>Where the cap's position lies along that axis: 0 at its base, 0.5 at its middle.</summary>
    float Anchor { get; }

    float GetSliderAlignedRealLength(float zoom);
}
