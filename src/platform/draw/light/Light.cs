using System.Numerics;

namespace Tovix.Platform;

public enum LightKind { Spot, Directional, Point }
public enum LightShadows { None, Hard, Soft }

/// <summary>A light that shines along its local +Z. The first directional light by <see cref="Rank"/> is the main light.</summary>
public sealed class Light : Component
{
    static readonly List<Light> all = [];
    long version = Changes.Next();

    [Template] public LightKind Kind { get; set => Changes.Set(ref field, value, ref version); } = LightKind.Directional;
    /// <summary>The colour in sRGB; alpha is ignored.</summary>
    [Template] public Vector4 Color { get; set => Changes.Set(ref field, value, ref version); } = Vector4.One;
    /// <summary>
    /// At intensity 1, a white surface facing a directional light renders as white; spot and point lights match that at one metre.
    /// </summary>
    [Template] public float Intensity { get; set => Changes.Set(ref field, value, ref version); } = 1;
    /// <summary>The distance in metres at which a spot or point light fades to zero.</summary>
    [Template] public float Range { get; set => Changes.Set(ref field, value, ref version); } = 10;
    /// <summary>The full cone angle of a spot light, in degrees.</summary>
    [Template] public float OuterAngle { get; set => Changes.Set(ref field, value, ref version); } = 30;
    /// <summary>The full angle of the cone with full brightness. It is limited to <see cref="OuterAngle"/> when rendering.</summary>
    [Template] public float InnerAngle { get; set => Changes.Set(ref field, value, ref version); } = 22;
    /// <summary>How strongly a lamp lights the edges of characters that stand before it, from 0 to 1.</summary>
    [Template] public float Rim { get; set => Changes.Set(ref field, value, ref version); }
    [Template] public LightShadows Shadows { get; set => Changes.Set(ref field, value, ref version); }
    [Template] public float ShadowStrength { get; set => Changes.Set(ref field, value, ref version); } = 1;
    /// <summary>
    /// A projected texture. It fills the cone of a spot light, or tiles every <see cref="CookieSize"/> metres for a directional light.
    /// </summary>
    [Template] public Texture? Cookie { get; set => Changes.Set(ref field, value, ref version); }
    [Template] public float CookieSize { get; set => Changes.Set(ref field, value, ref version); } = 10;

    /// <summary>Orders the lights; of lights with the same rank, the oldest comes first.</summary>
    public int Rank
    {
        get;
        set
        {
            Changes.Set(ref field, value, ref version);
            SortAll();
        }
    }

    /// <summary>The enabled lights in the order of their ranks.</summary>
    internal static List<Light> All => all;

    internal long Version => Math.Max(Math.Max(version, Transform.Version), Cookie?.Version ?? 0);
    internal bool CastsShadow => Shadows != LightShadows.None && ShadowStrength > 0 && Intensity > 0;

    protected override void TurnedOn()
    {
        all.Add(this);
        SortAll();
        version = Changes.Next();
    }

    static void SortAll() =>
        all.Sort(static (a, b) => a.Rank != b.Rank ? a.Rank.CompareTo(b.Rank) : b.Id.CompareTo(a.Id));

    protected override void TurnedOff()
    {
        all.Remove(this);
        version = Changes.Next();
    }
}
