using System.Numerics;

namespace Tovix.Platform;

/// <summary>The base of all visible components. A renderer hands its geometry to the cameras as <see cref="DrawItem"/>s.</summary>
public abstract class Renderer : Component
{
    static readonly List<Renderer> all = [];
    Material[] materials = [];
    bool[] owned = [];
    bool castShadows = true;
    int coplanarOrder;
    long ownVersion = Changes.Next();
    // At the last call of ReportChange.
    long reportedVersion;
    Bounds reportedBounds = Bounds.Empty;

    /// <summary>The enabled renderers, in the order in which they were enabled.</summary>
    internal static List<Renderer> All => all;

    /// <summary>
    /// One material per mesh part, shared with other renderers unless <see cref="Own"/> was called. Each extra material draws the whole
    /// mesh again.
    /// </summary>
    public Material[] Materials
    {
        get => materials;
        set
        {
            materials = value;
            owned = new bool[value.Length];
            MaterialsVersion = Changes.Next();
        }
    }

    /// <summary>Properties that take precedence over all materials of this renderer.</summary>
    public Properties Overrides { get; private set; } = new();

    [Template]
    public bool CastShadows { get => castShadows; set => SetField(ref castShadows, value); }

    /// <summary>
    /// Where surfaces of two renderers lie in the same plane, such as the floors of two backgrounds, that with the higher order covers the
    /// other. 0 leaves it to chance.
    /// </summary>
    [Template]
    public int CoplanarOrder { get => coplanarOrder; set => SetField(ref coplanarOrder, value); }

    /// <summary>Whether the renderer was visible in the last render of any camera.</summary>
    public bool Seen => IsOn && ShownLevels != 0;

    /// <summary>Bit n is set if a camera's last picture shows the renderer at level of detail n.</summary>
    internal int ShownLevels { get; set; }

    public abstract Bounds WorldBounds { get; }

    /// <summary>The version of the last change that affects the renderer's appearance.</summary>
    internal virtual long Version
    {
        get
        {
            var newest = Math.Max(Math.Max(ownVersion, Transform.Version), Math.Max(MaterialsVersion, Overrides.Version));
            foreach (var material in materials) newest = Math.Max(newest, material.Version);
            return newest;
        }
    }

    /// <summary>The version of the last change to the list of materials. Shadows depend on it, but ambient occlusion does not.</summary>
    internal long MaterialsVersion { get; private set; }

    /// <summary>Like <see cref="Version"/> but ignoring materials.</summary>
    internal virtual long GeometryVersion => Math.Max(ownVersion, Transform.Version);

    /// <summary>The mesh that blocks ambient light; null for lines and text.</summary>
    internal virtual Mesh? OccludingMesh => null;

    internal Occluder Occluder => field ??= new(this);

    /// <summary>The matrix that places a vertex of the <see cref="OccludingMesh"/>.</summary>
    internal virtual Matrix4x4 VertexToWorld(int vertex) => Transform.LocalToWorld;

    /// <summary>Adds where it may look different since the last call.</summary>
    internal void ReportChange(SceneChanges to)
    {
        var version = Version;
        if (version == reportedVersion) return;
        reportedVersion = version;
        to.Add(ChangeKind.Object, TakeChange());
    }

    // Returns where it was and where it is.
    private protected virtual Bounds TakeChange()
    {
        var before = reportedBounds;
        reportedBounds = WorldBounds;
        return before.With(reportedBounds);
    }

    /// <summary>Returns a private copy of the material, creating it on the first call.</summary>
    public Material Own(int index = 0)
    {
        if (owned[index]) return materials[index];
        materials = [.. materials];   // the array may be shared as well
        materials[index] = materials[index].Copy();
        owned[index] = true;
        MaterialsVersion = Changes.Next();
        return materials[index];
    }

    /// <summary>Starts what other threads can do before the renderer is drawn.</summary>
    internal virtual void Prepare() { }

    internal abstract void Collect(in ViewPoint from, List<DrawItem> to);

    /// <summary>Adds one draw item per material: for the matching part, or for the whole mesh if there is no such part.</summary>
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

    private protected void SetField<T>(ref T field, T value) => Changes.Set(ref field, value, ref ownVersion);

    private protected void Touch() => ownVersion = Changes.Next();

    protected override void TurnedOn() => all.Add(this);

    protected override void TurnedOff() => all.Remove(this);

    /// <summary>Used when the object is cloned: private materials are copied and shared ones stay shared.</summary>
    [Template]
    internal (Material[] Materials, Properties Overrides) MaterialState
    {
        get => ([.. materials.Select((m, i) => owned[i] ? m.Copy() : m)], Overrides.Copy());
        set => (Materials, Overrides) = value;
    }
}
