namespace Tovix.Platform;

/// <summary>A node of the object hierarchy: a name, one transform, components in the order they were added, and children.</summary>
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

    /// <summary>Negative and never reused. Positive ids belong to scene nodes.</summary>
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

    /// <summary>The object's own active flag, regardless of its ancestors.</summary>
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

    /// <summary>True if the object and all its ancestors are active and not destroyed.</summary>
    public bool ActiveInScene { get; private set; }

    /// <summary>Marks an object that never moves. The platform only stores and copies the flag.</summary>
    public bool Static { get; set; }

    /// <summary>If set on a root object, its tree survives scene loads.</summary>
    public bool Persistent { get; set; }

    /// <summary>
    /// The <see cref="Changes"/> version at which any object was last activated, deactivated or moved to another layer.
    /// </summary>
    public static long ListVersion { get; private set; }

    /// <summary>The number of objects destroyed so far. Caches compare it to know when to drop destroyed entries.</summary>
    public static long Destructions { get; private set; }

    internal bool IsDestroyed { get; private set; }
    internal bool IsMarkedForDestroy { get; private set; }

    public T Add<T>(Action<T>? set = null) where T : Component, new()
    {
        var component = new T();
        Attach(component, set);
        return component;
    }

    /// <summary>Adds a component whose type is known only at run time.</summary>
    public Component Add(Type kind, Action<Component>? set = null)
    {
        var component = (Component)Activator.CreateInstance(kind, nonPublic: true)!;
        Attach(component, set);
        return component;
    }

    /// <summary>Adds a new component. The others search for its constructor first, which is slow the first time.</summary>
    public void Add(Component component) => Attach(component, null);

    void Attach<T>(T component, Action<T>? set) where T : Component
    {
        component.Object = this;
        components.Add(component);
        if (set != null)
        {
            // The object counts as inactive during the initializer, so that Created runs only after all fields are set.
            var wasActive = ActiveInScene;
            ActiveInScene = false;
            try { set(component); }
            finally { ActiveInScene = wasActive; }
            RefreshContents();   // the initializer may have added components or children
        }
        else component.Refresh();
    }

    /// <summary>The first component of that class, base class or interface, including disabled ones.</summary>
    public T? Get<T>() where T : class
    {
        foreach (var component in components)
            if (component is T found && !component.IsMarkedForDestroy) return found;
        return null;
    }

    /// <inheritdoc cref="Get{T}"/>
    public Component? Get(Type kind)
    {
        foreach (var component in components)
            if (!component.IsMarkedForDestroy && kind.IsInstanceOfType(component)) return component;
        return null;
    }

    public IEnumerable<T> GetAll<T>() where T : class => components.Where(c => !c.IsMarkedForDestroy).OfType<T>();

    /// <summary>Searches the object, then its descendants depth first; inactive ones only with <paramref name="hidden"/>.</summary>
    public T? Below<T>(bool hidden = false) where T : class
    {
        if (IsMarkedForDestroy || !hidden && !ActiveInScene) return null;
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
        if (IsMarkedForDestroy || !hidden && !ActiveInScene) return;
        foreach (var component in components)
            if (component is T wanted && !component.IsMarkedForDestroy) found.Add(wanted);
        foreach (var child in Transform.Children) child.Object.Collect(found, hidden);
    }

    /// <summary>Searches the object, then its ancestors, including inactive ones.</summary>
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

    /// <summary>All components of that type in the scene, in creation order.</summary>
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
    /// Copies the tree, its components and their <see cref="TemplateAttribute"/> members, and appends "(Clone)" to the name.
    /// References within the tree are remapped to the copy. Listeners and run-time state are not copied.
    /// </summary>
    public SceneObject Copy(Transform? parent = null) => Copier.Copy(this, parent);

    /// <summary>Hides it from lookups, layout and events at once; the callbacks and the removal follow later in this frame.</summary>
    public void Destroy()
    {
        if (IsDestroyed || IsMarkedForDestroy) return;
        IsMarkedForDestroy = true;
        Destructions++;
        RefreshActivity();
        Loop.ScheduleDestroy(this);
    }

    public void DestroyNow()
    {
        if (IsDestroyed) return;
        IsMarkedForDestroy = true;
        Destructions++;
        RefreshActivity();
        FinishDestroy();
    }

    internal void FinishDestroy()
    {
        if (IsDestroyed) return;
        FinishDestroyTree();
        Transform.Detach();
        Transform.Dismantle();
    }

    void FinishDestroyTree()
    {
        IsDestroyed = true;
        IsMarkedForDestroy = true;
        foreach (var component in components.ToArray()) component.FinishDestroy();
        foreach (var child in Transform.Children.ToArray()) child.Object.FinishDestroyTree();
    }

    internal void RemoveComponent(Component component) => components.Remove(component);

    internal void RefreshActivity()
    {
        var isActive = active && !IsMarkedForDestroy && (Transform.Parent == null || Transform.Parent.Object.ActiveInScene);
        if (isActive == ActiveInScene) return;
        ActiveInScene = isActive;
        ListVersion = Changes.Next();
        if (!isActive) Routines.StopAll(this);
        RefreshContents();
    }

    void RefreshContents()
    {
        // Index loops, because callbacks may add components or children.
        for (var i = 0; i < components.Count; i++) components[i].Refresh();
        for (var i = 0; i < Transform.Children.Count; i++) Transform.Children[i].Object.RefreshActivity();
    }

    public override string ToString() => Name;
}
