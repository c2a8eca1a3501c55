/*
 * Wraps an integer rank whose operators compare by priority while CompareTo compares by number, so
 * the two run in opposite directions.
 */
namespace Zarn;

/// <summary>A rank. A smaller value is a higher priority, so an ascending sort puts the highest first.</summary>
public sealed class Priority : IComparable<Priority>
{
    public const int Lowest = int.MaxValue;
    public const int Highest = int.MinValue;

    public int Value { get; set; }

    public void MakeLowest() => Value = Lowest;
    public void MakeHighest() => Value = Highest;
    /// <summary>
    /// The sum is done in long and then clamped. Below Lowest there is no room, so the result
    /// equals Lowest instead of wrapping round to Highest.
    /// </summary>
    public void MakeLowerThan(Priority other) => Value = int.CreateSaturating(other.Value + 1L);
    public void MakeHigherThan(Priority other) => Value = int.CreateSaturating(other.Value - 1L);

    public int CompareTo(Priority? other) => other is null ? 1 : Value.CompareTo(other.Value);
    public override bool Equals(object? obj) => obj is Priority other && Value == other.Value;
    /// <summary>
    /// Follows the mutable Value, so it must not change while this is a key in a hash table.
    /// </summary>
    public override int GetHashCode() => Value;

    public static bool operator ==(Priority? a, Priority? b) => a?.Value == b?.Value;
    public static bool operator !=(Priority? a, Priority? b) => a?.Value != b?.Value;
    /// <summary>
    /// With values 1 and 5, the first is the greater priority, although CompareTo puts it first.
    /// </summary>
    public static bool operator >(Priority a, Priority b) => a.Value < b.Value;
    public static bool operator >=(Priority a, Priority b) => a.Value <= b.Value;
    public static bool operator <(Priority a, Priority b) => a.Value > b.Value;
    public static bool operator <=(Priority a, Priority b) => a.Value >= b.Value;
}
