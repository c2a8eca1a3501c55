using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// The space in which a box can cast a shadow. The box itself sweeps it while it moves along the light of the sun, or grows away from a
/// lamp.
/// </summary>
readonly struct ShadowVolume
{
    const float Margin = 4;            // texels of the shadow map
    const float MaxDistance = 1000;    // metres

    // The corners are at Min + t * MinStep and Max + t * MaxStep.
    readonly Vector3 min, minStep, max, maxStep;
    readonly float from, to;

    /// <param name="texel">Metres for each texel of the shadow map, for a lamp at a distance of one metre.</param>
    public ShadowVolume(Light light, float texel, in Bounds caster)
    {
        var position = light.Transform.Position;
        if (light.Kind == LightKind.Directional)
        {
            var margin = new Vector3(Margin * texel);
            (min, max) = (caster.Min - margin, caster.Max + margin);
            minStep = maxStep = light.Transform.Forward;
            to = MaxDistance;
            return;
        }
        var distance = Vector3.Distance(position, Vector3.Clamp(position, caster.Min, caster.Max));
        var widening = new Vector3(Margin * texel * distance);
        min = max = position;
        (minStep, maxStep) = (caster.Min - widening - position, caster.Max + widening - position);
        (from, to) = (1, light.Range / Math.Max(distance, 0.001f));
    }

    /// <summary>Returns the bounds of the part of a box that lies in the shadow, empty if none does.</summary>
    public Bounds PartOf(in Bounds receiver)
    {
        var (first, last) = (from, to);
        for (var axis = 0; axis < 3; axis++)
        {
            Limit(receiver.Max[axis] - min[axis], minStep[axis], ref first, ref last);
            Limit(max[axis] - receiver.Min[axis], -maxStep[axis], ref first, ref last);
        }
        if (first > last) return Bounds.Empty;
        var low = Vector3.Min(min + first * minStep, min + last * minStep);
        var high = Vector3.Max(max + first * maxStep, max + last * maxStep);
        return new Bounds(low, high).Intersect(receiver);
    }

    // Keeps the range in which t * step is at most a limit.
    static void Limit(float limit, float step, ref float first, ref float last)
    {
        if (step > 0) last = Math.Min(last, limit / step);
        else if (step < 0) first = Math.Max(first, limit / step);
        else if (limit < 0) first = float.PositiveInfinity;
    }
}
