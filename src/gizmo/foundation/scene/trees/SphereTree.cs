namespace Zarn;

/// <summary>A leaf whose sphere a ray enters at the distance <paramref name="HitEnter"/>.</summary>
public readonly record struct SphereTreeNodeRayHit<T>(Ray Ray, SphereTreeNode<T> HitNode, float HitEnter) where T : class
{
    public Vector3 HitPoint => Ray.At(HitEnter);
}

/// <summary>
/// A binary hierarchy of bounding spheres whose leaves can be added, moved and removed one by one. It is never rebalanced. Queries
/// replace the contents of the given list, unsorted, and must not be nested.
/// </summary>
public sealed class SphereTree<T> where T : class
{
    internal SphereTreeNode<T> Root { get; } = new();

    /// <summary>Returns the new leaf, which is needed to update or remove it.</summary>
    public SphereTreeNode<T> AddNode(T data, Sphere sphere)
    {
        var leaf = new SphereTreeNode<T>(data, sphere);
        InsertNode(leaf);
        return leaf;
    }

    /// <summary>Attaches a detached leaf next to the leaves nearest to it.</summary>
    public void InsertNode(SphereTreeNode<T> leaf)
    {
        var node = Root;
        while (node.NumChildren == 2) node = node.ClosestChild(leaf)!;
        if (node.IsLeaf) node = Split(node);
        leaf.SetParent(node);
        node.EncapsulateChildrenBottomUp();
    }

    /// <summary>Detaches a node, and with it every ancestor that is left without children.</summary>
    public void RemoveNode(SphereTreeNode<T> node)
    {
        while (node.Parent is { } parent)
        {
            node.SetParent(null);
            node = parent;
            if (parent.NumChildren > 0) break;
        }
        node.EncapsulateChildrenBottomUp();
    }

    /// <summary>Call this after changing a leaf's sphere. The leaf only moves in the tree if it has left its parent's sphere.</summary>
    public void OnNodeSphereUpdated(SphereTreeNode<T> node)
    {
        if (!node.IsLeaf || !node.IsOutsideParent()) return;
        RemoveNode(node);
        InsertNode(node);
    }

    public bool RaycastAll(Ray ray, List<SphereTreeNodeRayHit<T>> hits)
    {
        hits.Clear();
        Root.StackPush(Root);
        while (Root.StackPop() is { } node)
        {
            if (!SphereMath.Raycast(ray, out var distance, node.Center, node.Radius)) continue;
            if (node.IsLeaf) hits.Add(new(ray, node, distance));
            else PushChildren(node);
        }
        return hits.Count > 0;
    }

    public bool OverlapBox(OBB box, List<SphereTreeNode<T>> nodes)
    {
        nodes.Clear();
        Root.StackPush(Root);
        while (Root.StackPop() is { } node)
        {
            if (!box.IntersectsSphere(node.Sphere)) continue;
            if (node.IsLeaf) nodes.Add(node);
            else PushChildren(node);
        }
        return nodes.Count > 0;
    }

    /// <summary>Draws every sphere in translucent green. Call it from a camera's render callback.</summary>
    public void DebugDraw()
    {
        TreeDrawing.Begin();
        Root.DebugDraw();
    }

    /// <summary>Puts a new branch between a leaf and its parent, and returns it.</summary>
    static SphereTreeNode<T> Split(SphereTreeNode<T> leaf)
    {
        var parent = leaf.Parent;
        var branch = new SphereTreeNode<T>();
        leaf.SetParent(branch);
        branch.SetParent(parent);
        return branch;
    }

    void PushChildren(SphereTreeNode<T> node)
    {
        for (var i = 0; i < node.NumChildren; i++) Root.StackPush(node.Children[i]!);
    }
}
