namespace Zarn;

/// <summary>A node of a <see cref="SphereTree{T}"/>: a leaf with a payload, or a branch whose sphere encloses up to two children.</summary>
public sealed class SphereTreeNode<T>(T? data, Sphere sphere) where T : class
{
    SphereTreeNode<T>? stackPrevious;

    public SphereTreeNode() : this(null, new(Vector3.Zero, 1)) { }

    public T? Data { get; set; } = data;
    public Sphere Sphere { get; set; } = sphere;
    public Vector3 Center { get => Sphere.Center; set => Sphere = new(value, Radius); }
    public float Radius { get => Sphere.Radius; set => Sphere = new(Center, value); }

    public SphereTreeNode<T>? Parent { get; private set; }

    /// <summary>Two slots, of which the first <see cref="NumChildren"/> are occupied.</summary>
    public SphereTreeNode<T>?[] Children { get; } = new SphereTreeNode<T>?[2];
    public int NumChildren { get; private set; }
    public bool IsLeaf => Data != null;

    /// <summary>The root holds the traversal stack, which is linked through the nodes so that queries allocate nothing.</summary>
    public SphereTreeNode<T>? StackTop { get; private set; }

    public void StackPush(SphereTreeNode<T> node)
    {
        node.stackPrevious = StackTop;
        StackTop = node;
    }

    public SphereTreeNode<T>? StackPop()
    {
        var top = StackTop;
        StackTop = top?.stackPrevious;
        return top;
    }

    public bool IsOutsideParent() => Parent != null && Parent.Radius < ReachFrom(Parent.Center);

    /// <summary>The child whose centre is nearest to the node's; the first one on a tie.</summary>
    public SphereTreeNode<T>? ClosestChild(SphereTreeNode<T> node) =>
        Children is [{ } first, { } second] && second.DistanceTo(node) < first.DistanceTo(node) ? second : Children[0];

    public void SetParent(SphereTreeNode<T>? newParent)
    {
        if (newParent == this || newParent == Parent) return;
        if (Parent != null)
        {
            if (Parent.Children[0] == this) Parent.Children[0] = Parent.Children[1];
            Parent.Children[1] = null;
            Parent.NumChildren--;
        }
        Parent = newParent;
        if (newParent != null) newParent.Children[newParent.NumChildren++] = this;
    }

    /// <summary>Refits this node and all its ancestors around the mean of their children's centres.</summary>
    public void EncapsulateChildrenBottomUp()
    {
        for (var node = this; node?.Children[0] is { } first; node = node.Parent)
        {
            var second = node.Children[1] ?? first;
            var center = (first.Center + second.Center) / 2;
            node.Sphere = new(center, Math.Max(first.ReachFrom(center), second.ReachFrom(center)));
        }
    }

    /// <summary>Draws the spheres of this node and its descendants with the material in use.</summary>
    public void DebugDraw()
    {
        TreeDrawing.Draw(Sphere);
        foreach (var child in Children) child?.DebugDraw();
    }

    float DistanceTo(SphereTreeNode<T> node) => Vector3.Distance(Center, node.Center);
    float ReachFrom(Vector3 point) => Vector3.Distance(Center, point) + Radius;
}
