using System.Numerics;

namespace Tovix.Content;

/// <summary>A finger or toe: four joint positions, each with a radius.</summary>
/// <param name="Limb">The hand or foot that its positions are relative to.</param>
/// <param name="Nail">The direction that the nail faces.</param>
sealed record Digit(string Name, string Limb, Vector3 Origin, Vector4[] Joints, float Scale, Vector3 Nail)
{
    /// <summary>A joint's position in body space (XYZ) and its radius (W).</summary>
    public Vector4 this[int joint] => new(Origin + Joints[joint].AsVector3() * Scale, Joints[joint].W * Scale);

    /// <summary>The spheres that shape the digit: thinner between the joints and fuller at the tip.</summary>
    public Vector4[] Spheres()
    {
        var spheres = new List<Vector4> { Joints[0] };
        for (var i = 1; i < Joints.Length; i++)
        {
            var between = (Joints[i - 1] + Joints[i]) / 2;
            between.Y -= 0.06f;
            between.W *= i == Joints.Length - 1 ? 1.05f : 0.99f;
            spheres.AddRange([between, Joints[i]]);
        }
        return [.. spheres];
    }

    /// <summary>
    /// The soft pads on the inner side, one for each phalanx, and the knuckles on the outer side. Each is a list of spheres. The creases
    /// of the joints are the gaps between the pads.
    /// </summary>
    public IEnumerable<Vector4[]> Flesh()
    {
        for (var i = 1; i < Joints.Length; i++)
        {
            var (_, across, up) = Axes(i);
            Vector4 Pad(float t, float thickness)
            {
                var middle = Vector4.Lerp(Joints[i - 1], Joints[i], t);
                return new(middle.AsVector3() - up * (middle.W * 0.32f), middle.W * thickness);
            }
            var isTip = i == Joints.Length - 1;
            yield return isTip ? [Pad(0.3f, 0.8f), Pad(0.65f, 0.92f), Pad(0.95f, 0.8f)]
                : [Pad(i == 1 ? 0.5f : 0.28f, 0.8f), Pad(i == 1 ? 0.65f : 0.5f, 0.86f), Pad(0.76f, 0.8f)];
            if (isTip) continue;
            var joint = Joints[i];
            var center = joint.AsVector3() + up * (joint.W * 0.2f);
            var side = across * (joint.W * 0.15f);
            yield return [new(center - side, joint.W * 0.83f), new(center + side, joint.W * 0.83f)];
        }
    }

    /// <summary>The directions of the phalanx that ends at a joint: towards the tip, across, and the way its outer side faces.</summary>
    public (Vector3 Along, Vector3 Across, Vector3 Up) Axes(int joint)
    {
        var along = Vector3.Normalize((Joints[joint] - Joints[joint - 1]).AsVector3());
        var up = Vector3.Normalize(Nail - along * Vector3.Dot(Nail, along));
        return (along, Vector3.Cross(along, up), up);
    }
}
