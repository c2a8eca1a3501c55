namespace Tovix.Platform;

/// <summary>A named thing in the scene: one transform, components in the order they were added, ordered children.</summary>
public sealed class SceneObject
{
    static int lastId;
    readonly List<Component> components = [];
    bool active;
    int layer;

    public SceneObject(string name = "", Transform? parent = null) : this(name, new Transform(), parent) { }

    internal SceneObject(string name, Transform transform, Transform? parent, bool active = true)
    {
        Name = name;
        this.active = active;
        Transform = transform;
        transform.Object = this;
        components.Add(transform);
        transform.Attach(parent);
        RefreshActivity();
    }

    /// <summary>Negative and never used again: positive numbers belong to scene nodes.</summary>
    public int Id { get; } = --lastId;
    public string Name { get; set; }
    public Transform Transform { get; }
    public IReadOnlyList<Component> Components => components;

    /// <summary>0 to 31; see <see cref="Layers"/>.</summary>
    public int Layer
    {
        get => layer;
        set
        {
            if (layer == value) return;
            layer = value;
            ListVersion = Changes.Next();
        }
    }

    /// <summary>The object's own switch.</summary>
    public bool Active
    {
        get => active;
        set
        {
            if (active == value) return;
            active = value;
            RefreshActivity();
        }
    }

    /// <summary>Switched on together with all its ancestors, and not destroyed.</summary>
    public bool ActiveInScene { get; private set; }

    /// <summary>On a root: the tree outlives scene loads.</summary>
    public bool Persistent { get; set; }

    /// <summary>The change number of the last time any object was shown, hidden, or moved to another layer.</summary>
    public static long ListVersion { get; private set; }

    /// <summary>How many were destroyed so far: whoever keeps a list looks through it when this has grown.</summary>
    public static long Destructions { get; private set; }

    internal bool Gone { get; private set; }
    internal bool Doomed { get; private set; }

    public T Add<T>(Action<T>? set = null) where T : Component, new()
    {
        var component = new T();
        Join(component, set);
        return component;
    }

    /// <summary>For kinds known only at run time.</summary>
    public Component Add(Type kind, Action<Component>? set = null)
    {
        var component = (Component)Activator.CreateInstance(kind, nonPublic: true)!;
        Join(component, set);
        return component;
    }

    void Join<T>(T component, Action<T>? set) where T : Component
    {
        component.Object = this;
        components.Add(component);
        if (set != null)
        {
            // Counts as inactive meanwhile, so that Created finds all fields set and no switch acts early.
            var was = ActiveInScene;
            ActiveInScene = false;
            try { set(component); }
            finally { ActiveInScene = was; }
        }
        component.Refresh();
    }

    /// <summary>The first component of that class, base or interface; switched-off ones count.</summary>
    public T? Get<T>() where T : class
    {
        foreach (var component in components)
            if (component is T found && !component.Doomed) return found;
        return null;
    }

    /// <inheritdoc cref="Get{T}"/>
    public Component? Get(Type kind)
    {
        foreach (var component in components)
            if (!component.Doomed && kind.IsInstanceOfType(component)) return component;
        return null;
    }

    public IEnumerable<T> GetAll<T>() where T : class => components.Where(c => !c.Doomed).OfType<T>();

    /// <summary>On the object, then depth first below it; inactive branches only with <paramref name="hidden"/>.</summary>
    public T? Below<T>(bool hidden = false) where T : class
    {
        if (Doomed || !hidden && !ActiveInScene) return null;
        if (Get<T>() is { } own) return own;
        foreach (var child in Transform.Children)
            if (child.Object.Below<T>(hidden) is { } found) return found;
        return null;
    }

    /// <inheritdoc cref="Below{T}"/>
    public List<T> AllBelow<T>(bool hidden = false) where T : class
    {
        var found = new List<T>();
        Collect(found, hidden);
        return found;
    }

    void Collect<T>(List<T> found, bool hidden) where T : class
    {
        if (Doomed || !hidden && !ActiveInScene) return;
        foreach (var component in components)
            if (component is T wanted && !component.Doomed) found.Add(wanted);
        foreach (var child in Transform.Children) child.Object.Collect(found, hidden);
    }

    /// <summary>On the object, then on its ancestors, inactive ones too.</summary>
    public T? Above<T>() where T : class
    {
        for (var t = Transform; t != null; t = t.Parent)
            if (t.Object.Get<T>() is { } found) return found;
        return null;
    }

    /// <summary>The first active object of that name.</summary>
    public static SceneObject? Find(string name)
    {
        foreach (var root in Scenes.Roots)
            if (root.FindBelow(name) is { } found) return found;
        return null;
    }

    SceneObject? FindBelow(string name)
    {
        if (!ActiveInScene) return null;
        if (Name == name) return this;
        foreach (var child in Transform.Children)
            if (child.Object.FindBelow(name) is { } found) return found;
        return null;
    }

    /// <summary>All in the scene, in the order of their creation.</summary>
    public static List<T> All<T>(bool hidden = false) where T : class
    {
        var found = new List<T>();
        foreach (var root in Scenes.Roots) root.Collect(found, hidden);
        found.Sort(static (a, b) => ((Component)(object)b).Id.CompareTo(((Component)(object)a).Id));
        return found;
    }

    public void SetLayer(int number, bool deep = false)
    {
        Layer = number;
        if (!deep) return;
        foreach (var child in Transform.Children) child.Object.SetLayer(number, true);
    }

    /// <summary>
    /// The tree with its components and their <see cref="TemplateAttribute"/> members, named with "(Clone)" behind.
    /// References inside the tree point into the copy; listeners and run-time state stay behind.
    /// </summary>
    public SceneObject Copy(Transform? parent = null) => Copier.Copy(this, parent);

    /// <summary>Gone for searches, layout and events at once; the rest follows in this frame's sweep.</summary>
    public void Destroy()
    {
        if (Gone || Doomed) return;
        Doomed = true;
        Destructions++;
        RefreshActivity();
        Loop.Doom(this);
    }

    public void DestroyNow()
    {
        if (Gone) return;
        Doomed = true;
        Destructions++;
        RefreshActivity();
        Bury();
    }

    internal void Bury()
    {
        if (Gone) return;
        BuryTree();
        Transform.Detach();
    }

    void BuryTree()
    {
        Gone = Doomed = true;
        foreach (var component in components.ToArray()) component.Bury();
        foreach (var child in Transform.Children.ToArray()) child.Object.BuryTree();
    }

    internal void Forget(Component component) => components.Remove(component);

    internal void RefreshActivity()
    {
        var now = active && !Doomed && (Transform.Parent == null || Transform.Parent.Object.ActiveInScene);
        if (now == ActiveInScene) return;
        ActiveInScene = now;
        ListVersion = Changes.Next();
        if (!now) Routines.StopAll(this);
        // By index: callbacks may add components or children, which then look at the new state themselves.
        for (var i = 0; i < components.Count; i++) components[i].Refresh();
        for (var i = 0; i < Transform.Children.Count; i++) Transform.Children[i].Object.RefreshActivity();
    }

    public override string ToString() => Name;
}
