namespace Tovix.Content;

/// <summary>How a piece of clothing is cut, and of what.</summary>
/// <param name="Band">How wide a collar or waistband holds, in metres.</param>
/// <param name="Ease">
/// How far outside of the modelled clothes the cloth is cut, as a share of the figure's height. The surplus lies in folds.
/// </param>
/// <param name="EaseFrom">How far from a collar or waistband the ease is complete, in metres. Nearer, pleats would hang from them.</param>
/// <param name="HemEase">The part of the ease that remains at a loose hem. With much, shirts would stand off like a skirt.</param>
/// <param name="Slack">The most that <see cref="Platform.Cloth.Slack"/> reaches.</param>
/// <param name="Stiffness">See <see cref="Platform.Cloth.Stiffness"/>.</param>
sealed record Cut(float Band, float Ease, float EaseFrom, float HemEase, float Slack, float Stiffness)
{
    public static readonly Cut Shirt = new(Band: 0, Ease: 0.02f, EaseFrom: 0.2f, HemEase: 0.5f, Slack: 0.15f, Stiffness: 0.7f)
    {
        Back = 0.86f,
        ShorterAside = 0.04f,
    };

    public static readonly Cut Shorts =
        new(Band: 0.055f, Ease: 0.006f, EaseFrom: 0.25f, HemEase: 1.5f, Slack: 0.1f, Stiffness: 1.5f) { Inside = 1.5f };

    /// <summary>The part of the ease that is missing between the legs, where loose cloth would tangle.</summary>
    public float Inside { get; init; }

    /// <summary>How wide the back is, relative to the body. A narrow one is taut when the arms reach forward.</summary>
    public float Back { get; init; } = 1;

    /// <summary>How much shorter than the body the sides are. They pull the hem up in an arch when the arms are raised.</summary>
    public float ShorterAside { get; init; }
}
