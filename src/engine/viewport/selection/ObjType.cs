namespace Tovix3;

/// <summary>The type of a selected item. The values before IK match those of <see cref="NodeType"/>.</summary>
public enum ObjType
{
    None, Actor, Prop, Camera, Light, Scene, Group, Constraint, Quad, Adsorb, Locator, Effect, Path, Note3D,
    IK, FK, MultiSelect,
}
