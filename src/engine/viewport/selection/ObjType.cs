namespace Tovix3;

/// <summary>What a selected thing is. The first ones have the numbers of <see cref="NodeType"/>.</summary>
public enum ObjType
{
    None, Actor, Prop, Camera, Light, Scene, Group, Constraint, Quad, Adsorb, Locator, Effect, Path, Note3D,
    IK, FK, MultiSelect,
}
