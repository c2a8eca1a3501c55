using System.Numerics;

namespace Tovix.Platform;

public enum LightKind { Spot, Directional, Point }
public enum LightShadows { None, Hard, Soft }

/// <summary>Shines along its own +Z. The oldest directional one is the main light.</summary>
public sealed class Light : Component
{
    static readonly List<Light> all = [];
    static long listVersion = Changes.Next();
    long version = Changes.Next();

    [Template] public LightKind Kind { get; set => Changes.Set(ref field, value, ref version); } = LightKind.Directional;
    /// <summary>Display values; alpha counts for nothing.</summary>
    [Template] public Vector4 Color { get; set => Changes.Set(ref field, value, ref version); } = Vector4.One;
    /// <summary>White that faces a directional light of 1 comes out as 1; a lamp gives that at one metre.</summary>
    [Template] public float Intensity { get; set => Changes.Set(ref field, value, ref version); } = 1;
    /// <summary>Metres, where a spot or point light ends.</summary>
    [Template] public float Range { get; set => Changes.Set(ref field, value, ref version); } = 10;
    /// <summary>Whole cone of a spot light, in degrees.</summary>
    [Template] public float OuterAngle { get; set => Changes.Set(ref field, value, ref version); } = 30;
    /// <summary>Whole cone of full brightness; never counts as wider than the outer one.</summary>
    [Template] public float InnerAngle { get; set => Changes.Set(ref field, value, ref version); } = 22;
    [Template] public LightShadows Shadows { get; set => Changes.Set(ref field, value, ref version); }
    [Template] public float ShadowStrength { get; set => Changes.Set(ref field, value, ref version); } = 1;
    /// <summary>Fills the cone of a spot light, or repeats every <see cref="CookieSize"/> metres under a directional one.</summary>
    [Template] public Texture? Cookie { get; set => Changes.Set(ref field, value, ref version); }
    [Template] public float CookieSize { get; set => Changes.Set(ref field, value, ref version); } = 10;

    /// <summary>Those switched on, oldest first.</summary>
    internal static IReadOnlyList<Light> All => all;
    internal static long ListVersion => listVersion;

    internal long Version => Math.Max(Math.Max(version, Transform.Version), Cookie?.Version ?? 0);
    internal bool CastsShadow => Shadows != LightShadows.None && ShadowStrength > 0 && Intensity > 0;

    protected override void TurnedOn()
    {
        all.Add(this);
        all.Sort(static (a, b) => b.Id.CompareTo(a.Id));
        listVersion = Changes.Next();
    }

    protected override void TurnedOff()
    {
        all.Remove(this);
        listVersion = Changes.Next();
    }
}
