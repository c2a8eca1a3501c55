/*
 * Makes button parameters with random captions and assembles them into one group of a three-button
 * and a five-button item under the father transform.
 */
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>Builds a sample menu row of buttons with random numbers.</summary>
public sealed class CommandTest : Component
{
    const int Row = 1;

    public static readonly EventKey<bool> DASDS = new();

    /// <summary>The parent of the rows.</summary>
    [Template] public Transform father { get; set; } = null!;

    /// <summary>
    /// The upper bound is exclusive, so captions run from 1 to 99, and they may repeat within a
    /// row.
    /// </summary>
    public static ButtonParams GetButtonParams() =>
        new(Random.Shared.Next(1, 100).ToString(), ButtonType.SingleButton, ButtonState.UnSelected, newEvent: DASDS);

    public static ButtonParams[] GetButtonsParams(int count) => [.. Enumerable.Range(0, count).Select(static _ => GetButtonParams())];

    public ButtonGroup CreateGroup() =>
        ButtonGroup.Create(father, [TripleButton.Create("测试", Row, GetButtonsParams(3)), ManyButton.Create(GetButtonsParams(5), Row)], Row);
}
