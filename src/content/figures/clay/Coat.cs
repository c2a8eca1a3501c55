using System.Numerics;

namespace Tovix.Content;

/// <summary>The finished body, grown by a thickness: hair that is cut close.</summary>
sealed class Coat(Clay body, Vector3 origin, float thickness) : Form
{
    public override float Distance(Vector3 p) => body.Distance(p + origin) - thickness;
}
