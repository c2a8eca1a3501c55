using System.Numerics;

namespace Tovix.Platform;

/// <summary>One draw call: a part of a mesh (-1 for all parts) with a material and a transform.</summary>
readonly record struct DrawItem(Mesh Mesh, Material Material, Matrix4x4 ToWorld, int Part = -1)
{
    /// <summary>The level of detail: 0 is the full mesh, and each further level has about half as many triangles.</summary>
    public int Level { get; init; }
    public int Layer { get; init; }
    public Properties? Overrides { get; init; }
    public Renderer? Renderer { get; init; }
    /// <summary>
    /// The number by which outlines tell things apart, from 0 to 1. Those of characters are above 0.5. Those of skin, which has an
    /// <see cref="Mesh.OutlineShape"/>, are above 0.75, and those of hair above 0.93. Details such as eyes have exactly 0.5 and get no
    /// outline of their own, which would fill a distant face with ink.
    /// </summary>
    public float Thing
    {
        get
        {
            const int Numbers = 63;   // for clothes, and for skin with hair; the environment has twice as many
            const int Skins = 48;
            const int Detail = 128;
            const float DetailMetres = 0.2f;
            if (Renderer is not { } renderer) return 0;
            if ((Drawing.CharacterLayers >> Layer & 1) == 0) return (1 + -renderer.Id % (2 * Numbers)) / 255f;
            // At rest: a figure may be scaled, and the bounds of its eyes grow when it turns its head.
            var mesh = (renderer as SkinnedRenderer)?.Mesh;
            if ((mesh?.Bounds ?? renderer.WorldBounds).Size.Length() < DetailMetres) return Detail / 255f;
            var (first, count) = Material.Shader?.Name == "Tovix/Hair" ? (Numbers + Skins, Numbers - Skins)
                : mesh?.OutlineShape != null ? (Numbers, Skins)
                : (0, Numbers);
            return (Detail + 1 + first + -renderer.Id % count) / 255f;
        }
    }

    /// <summary>
    /// Reverses the winding order. Skinned meshes need it because they are already in world space, so the matrix shows no mirroring.
    /// </summary>
    public bool Mirrored { get; init; }
    /// <summary>Overwrites the target without blending.</summary>
    public bool DisableBlending { get; init; }

    /// <summary>How much further away the item is drawn, in polygon offset units. See <see cref="Renderer.CoplanarOrder"/>.</summary>
    public int DepthOffset { get; init; }

    /// <summary>The only triangles to draw; null for all. See <see cref="VisibleTriangles"/>.</summary>
    public IndexRange? Selection { get; init; }

    /// <summary>Which shadows can fall on the selection.</summary>
    public ShadowReach Shadows { get; init; }

    public int Triangles => Part < 0 ? Mesh.Triangles : Mesh.Parts[Part].Level(Level).Length / 3;
}

/// <summary>The shadows that can fall on a group of triangles of a plain thing, such as a wall.</summary>
enum ShadowReach
{
    All,
    /// <summary>Those of the main light, but no contact shadows, because these end at a height of 0.8 m.</summary>
    MainLight,
    /// <summary>Nor those, because the triangles are turned away from the main light.</summary>
    None,
}

/// <summary>A part of a buffer of indices.</summary>
readonly record struct IndexRange(uint Buffer, int First, int Count);
