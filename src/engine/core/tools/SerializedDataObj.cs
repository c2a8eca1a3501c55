/*
 * Records of two to four items that compare by value, each with a Destructor method that forwards
 * to the record's own Deconstruct.
 */
namespace Tovix3.DataTypes;

// Immutable tuples that can be stored.

public sealed record SerializedDataObj<T1, T2>(T1 Item1, T2 Item2)
{
    public void Destructor(out T1 item1, out T2 item2) => Deconstruct(out item1, out item2);
}

public sealed record SerializedDataObj<T1, T2, T3>(T1 Item1, T2 Item2, T3 Item3)
{
    public void Destructor(out T1 item1, out T2 item2, out T3 item3) => Deconstruct(out item1, out item2, out item3);
}

/// <summary>
/// Item order matters: both the constructor and Destructor go by position.
/// </summary>
public sealed record SerializedDataObj<T1, T2, T3, T4>(T1 Item1, T2 Item2, T3 Item3, T4 Item4)
{
    public void Destructor(out T1 item1, out T2 item2, out T3 item3, out T4 item4) =>
        Deconstruct(out item1, out item2, out item3, out item4);
}
