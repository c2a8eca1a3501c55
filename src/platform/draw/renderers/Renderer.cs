using System.Numerics;

namespace Tovix.Platform;

/// <summary>A component that shows something. What it shows goes to the cameras as a list of <see cref="DrawItem"/>s.</summary>
public abstract class Renderer : Component
{
    static readonly List<Renderer> all = [];
    Material[] materials = [];
    bool[] owned = [];
    bool castShadows = true;
    long ownVersion = Changes.Next();

    /// <summary>All that act, in the order in which they were switched on.</summary>
    internal static IReadOnlyList<Renderer> All => all;

    /// <summary>Shared with other renderers, unless <see cref="Own"/> was asked. One beyond the mesh's parts draws the whole mesh again.</summary>
    public Material[] Materials
    {
        get => materials;
        set
        {
            (materials, owned) = (value, new bool[value.Length]);
            Touch();
        }
    }

    /// <summary>Wins over all materials of this renderer.</summary>
    public Properties Overrides { get; private set; } = new();

    [Template]
    public bool CastShadows
    {
        get => castShadows;
        set { if (castShadows != value) { castShadows = value; Touch(); } }
    }

    /// <summary>Whether it stood in some camera's last picture.</summary>
    public bool Seen { get; internal set; }

    public abstract Bounds WorldBounds { get; }

    /// <summary>The change number of the newest thing that alters its picture.</summary>
    internal virtual long Version
    {
        get
        {
            var newest = Math.Max(Math.Max(ownVersion, Transform.Version), Overrides.Version);
            foreach (var material in materials) newest = Math.Max(newest, material.Version);
            return newest;
        }
    }

    /// <summary>The same without materials: all that a shadow map minds.</summary>
    internal virtual long PlaceVersion => Math.Max(ownVersion, Transform.Version);

    /// <summary>A copy of the material that only this renderer uses, made at the first call.</summary>
    public Material Own(int index = 0)
    {
        if (owned[index]) return materials[index];
        materials = [.. materials];   // the array may be shared as well
        materials[index] = materials[index].Copy();
        owned[index] = true;
        Touch();
        return materials[index];
    }

    internal abstract void Collect(in ViewPoint from, List<DrawItem> to);

    /// <summary>One item for each material: its part, or the whole mesh when there are more materials than parts.</summary>
    private protected void Collect(Mesh mesh, in Matrix4x4 toWorld, int level, bool mirrored, List<DrawItem> to)
    {
        for (var i = 0; i < materials.Length; i++)
            to.Add(new(mesh, materials[i], toWorld, i < mesh.Parts.Count ? i : -1)
            {
                Level = level,
                Mirrored = mirrored,
                Layer = Object.Layer,
                Renderer = this,
                Overrides = Overrides.IsEmpty ? null : Overrides,
            });
    }

    private protected void Touch() => ownVersion = Changes.Next();

    protected override void TurnedOn() => all.Add(this);

    protected override void TurnedOff()
    {
        all.Remove(this);
        Seen = false;
    }

    /// <summary>For copies of the object: they get their own materials where this renderer has its own.</summary>
    [Template]
    (Material[] Materials, Properties Overrides) Look
    {
        get => ([.. materials.Select((m, i) => owned[i] ? m.Copy() : m)], Overrides.Copy());
        set => (Materials, Overrides) = value;
    }
}
