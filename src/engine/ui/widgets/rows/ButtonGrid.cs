using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>An item that can be placed in a menu row.</summary>
public interface IRowCell
{
    Transform Transform { get; }
    float GetWidth();
}

/// <summary>Arranges cells from left to right, or from bottom to top.</summary>
public sealed class ButtonGrid : Component
{
    public enum SortType { Horizontal, Vertical }

    [Template] public SortType sortType { get; set; }

    Vector3 moveDir => sortType == SortType.Horizontal ? Vector3.UnitX : Vector3.UnitY;

    /// <summary>Positions the cells and returns the total length. Hidden cells still take up space.</summary>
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
