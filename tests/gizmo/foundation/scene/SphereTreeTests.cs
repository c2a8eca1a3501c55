/*
 * Checks the sphere tree in two ways: random edits, each followed by queries compared with a loop
 * over a plain list of leaves, and a tree of three leaves whose layout and visiting order are
 * known. Neither test needs a stage; they only use the random and comparison helpers of the base
 * class.
 */
using System.Numerics;
using Xunit;

namespace Zarn.Tests;

public sealed class SphereTreeTests : SceneTest
{
    [Fact]
    public void Queries_agree_with_a_plain_loop_after_each_of_2000_edits()
    {
        var tree = new SphereTree<object>();
        var leaves = new List<SphereTreeNode<object>>();
        var hits = new List<SphereTreeNodeRayHit<object>>();
        var overlaps = new List<SphereTreeNode<object>>();
        var found = 0;
        for (var edit = 0; edit < 2000; edit++)
        {
            var action = leaves.Count == 0 ? 0 : Random.Next(5);
            // With no leaves, Next(0) returns 0 and the lookup gives null, which goes unused
            // because the action is then 0, an addition.
            var leaf = leaves.ElementAtOrDefault(Random.Next(leaves.Count))!;
            if (action < 2) leaves.Add(tree.AddNode(new(), new(Point(10), Random.NextSingle())));
            else if (action < 4)
            {
                leaf.Center += Point(action == 2 ? 0.1f : 5);
                // The tree has to be told after the centre has changed. Small moves may stay
                // within the parent, while large ones often leave it.
                tree.OnNodeSphereUpdated(leaf);
            }
            else
            {
                tree.RemoveNode(leaf);
                leaves.Remove(leaf);
            }

            var ray = RayAt(Point(8));
            var box = new OBB(Point(8), Size(6), Rotation());
            // Arguments are evaluated from left to right, so the query fills the list before its
            // count is read.
            Assert.Equal(tree.RaycastAll(ray, hits), hits.Count > 0);
            Assert.Equal(tree.OverlapBox(box, overlaps), overlaps.Count > 0);
            Assert.Equal(leaves.Where(node => SphereMath.Raycast(ray, node.Center, node.Radius)),
                hits.Select(hit => hit.HitNode).OrderBy(leaves.IndexOf));
            Assert.Equal(leaves.Where(node => box.IntersectsSphere(node.Sphere)), overlaps.OrderBy(leaves.IndexOf));
            Assert.Equal(leaves.Count, CountLeaves(tree.Root));
            found += Math.Min(hits.Count, overlaps.Count);
        }
        // Guards against a run in which the comparisons mostly matched empty results.
        Assert.InRange(found, 200, 10_000);

        leaves.ForEach(tree.RemoveNode);
        Assert.Equal(0, tree.Root.NumChildren);

        static int CountLeaves(SphereTreeNode<object> node)
        {
            Assert.False(node.IsOutsideParent());
            Assert.True(node.IsLeaf || node.NumChildren > 0 || node.Parent == null, "An empty branch was left in the tree");
            return node.IsLeaf ? 1 : node.Children.Take(node.NumChildren).Sum(child => CountLeaves(child!));
        }
    }

    [Fact]
    public void A_third_leaf_splits_the_nearer_one_and_the_second_slot_is_visited_first()
    {
        var tree = new SphereTree<string>();
        var left = tree.AddNode("left", new(new(-4, 0, 0), 1));
        var right = tree.AddNode("right", new(new(4, 0, 0), 2));
        // The centre is the mean of -4 and 4, and the radius reaches the far side of the right
        // sphere: 4 + 2 = 6.
        Assert.Equal((Vector3.Zero, 6f), (tree.Root.Center, tree.Root.Radius));
        var third = tree.AddNode("third", new(new(-2, 0, 0), 0.5f));
        Assert.Equal([right, left.Parent], tree.Root.Children);
        Assert.Equal([left, third], left.Parent!.Children);

        var hits = new List<SphereTreeNodeRayHit<string>>();
        tree.RaycastAll(new(new(-10, 0, 0), Vector3.UnitX), hits);
        // The order follows the slots, not the distance: the left sphere begins at X = -5, before
        // the third at -2.5.
        Assert.Equal(["third", "left", "right"], hits.Select(hit => hit.HitNode.Data));
        AssertNear(new(-2.5f, 0, 0), hits[0].HitPoint);
    }
}
