using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>Something with a place in a row.</summary>
public interface IRowCell
{
    Transform Transform { get; }
    float GetWidth();
}

/// <summary>Places cells one after the other: from the left, or upward with the first one lowest.</summary>
public sealed class ButtonGrid : Component
{
    public enum SortType { Horizontal, Vertical }

    [Template] public SortType sortType { get; set; }

    Vector3 moveDir => sortType == SortType.Horizontal ? Vector3.UnitX : Vector3.UnitY;

    /// <summary>The length of the row. Hidden cells keep their place.</summary>
    public float Resize(IEnumerable<IRowCell> cells)
    {
        var at = ButtonDefines.buttionSpace;
        foreach (var cell in cells)
        {
            cell.Transform.LocalPosition = at * moveDir;
            at += cell.GetWidth() + ButtonDefines.buttionSpace;
        }
        return at;
    }
}
