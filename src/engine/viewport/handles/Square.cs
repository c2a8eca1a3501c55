using System.Numerics;

/// <summary>Four corners. By number it is walked round from the lower left over the upper left; 4 closes it.</summary>
public struct Square
{
    public Vector3 bottomLeft, bottomRight, topLeft, topRight;

    public readonly Vector3 this[int index] => index switch
    {
        0 or 4 => bottomLeft,
        1 => topLeft,
        2 => topRight,
        3 => bottomRight,
        _ => Vector3.Zero,
    };
}
