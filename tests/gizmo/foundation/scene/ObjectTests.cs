/*
 * Covers what the foundation asks of single objects and hierarchies: their kind, walks over
 * children, bounding boxes, scaling, transparency of sprites, cloning, pooling and unique names.
 * Most tests build a small scene with helpers such as Prop, Scatter and SpriteAt inside Run, then
 * compare with values worked out by hand or from all world vertices. The naming test needs no
 * scene.
 */
using System.Numerics;
using Tovix.Platform;
using Xunit;

namespace Zarn.Tests;

public sealed class ObjectTests : SceneTest
{
    /// <summary>
    /// Most cases carry more than one component, which fixes the precedence: a mesh or a sprite
    /// wins over a light, and a light over a particle system. Renderers with nothing to render
    /// count as Empty. Copies must be classified the same way.
    /// </summary>
    [Fact]
    public void An_object_has_the_first_kind_that_applies() => Run(() =>
    {
        (SceneObject Item, WorldObjectType Kind)[] cases =
        [
            (Prop().Add<Light>().Object, WorldObjectType.Mesh),
            (Slope(), WorldObjectType.Terrain),
            (SpriteAt(default).Add<Light>().Object, WorldObjectType.Sprite),
            (Camera.Object, WorldObjectType.Camera),
            (new SceneObject().Add<ParticleSystem>().Add<Light>().Object, WorldObjectType.Light),
            (new SceneObject().Add<ParticleSystem>().Object, WorldObjectType.ParticleSystem),
            (new SceneObject().Add<MeshRenderer>().Add<SpriteRenderer>().Object, WorldObjectType.Empty),
        ];
        Assert.All(cases, each => Assert.Equal(each.Kind, each.Item.GetWorldObjectType()));
        Assert.All(cases, each => Assert.Equal(each.Kind, each.Item.Copy().GetWorldObjectType()));
    });

    [Fact]
    public void Walks_leave_out_inactive_branches() => Run(() =>
    {
        var root = new SceneObject("root");
        var hidden = Prop(parent: root);
        var below = Prop(parent: hidden);
        var shown = Prop(parent: root);
        var other = Prop();
        // Children come depth first, so below precedes its uncle shown.
        Assert.Equal([hidden, below, shown], root.GetAllChildren());
        hidden.Active = false;
        // Hiding one object also removes the active child beneath it.
        Assert.Equal([root, shown], root.GetAllChildrenAndSelf());
        Assert.Empty(hidden.GetAllChildrenAndSelf());
        // Two objects under one root yield that root once. FilterParentsOnly instead drops entries
        // whose ancestor is in the list too, and keeps the order of the rest.
        Assert.Equal([root, other], WorldObjectEx.GetRoots([below, shown, other]));
        Assert.Equal([other, root], WorldObjectEx.FilterParentsOnly([below, other, root]));
    });

    [Fact]
    public void Hierarchy_boxes_hold_every_vertex_and_are_tight_in_the_roots_space() => Run(() =>
    {
        for (var i = 0; i < 20; i++)
        {
            var root = Scatter(new SceneObject("root"), 5);
            // Every second round mirrors the root, which turns minimum and maximum around along x.
            if (i % 2 == 0) root.Transform.LocalScale *= new Vector3(-1, 1, 1);
            // Nested random transforms can shear the lower cube, so its box cannot simply be
            // rotated into place.
            Scatter(Prop(parent: Scatter(Prop(parent: root), 2)), 2);
            var vertices = WorldVertices(root);
            var model = ObjectBounds.CalcHierarchyModelAABB(root, ObjectBounds.MeshesAndSprites);
            // Brings each world vertex back into the root's space, where the model box has to fit
            // without slack.
            var expected = new AABB(vertices.ConvertAll(root.Transform.ToLocal));
            AssertNear(expected.Min, model.Min);
            AssertNear(expected.Max, model.Max);
            var oriented = ObjectBounds.CalcHierarchyWorldOBB(root, ObjectBounds.MeshesAndSprites);
            var aligned = new OBB(ObjectBounds.CalcHierarchyCollectionWorldAABB([root], ObjectBounds.DefaultQConfig));
            // The closest point of a box equals the vertex only if the vertex lies inside, so this
            // tests containment alone, not tightness.
            Assert.All(vertices, vertex => AssertNear(vertex, oriented.GetClosestPoint(vertex)));
            Assert.All(vertices, vertex => AssertNear(vertex, aligned.GetClosestPoint(vertex)));
        }
    });

    [Fact]
    public void The_box_of_a_flattened_group_holds_its_children() => Run(() =>
    {
        var root = new SceneObject("root");
        root.Transform.LocalScale = new(1, 0, 2);
        Prop(new(3, 2, 1), parent: Prop(new(4, 0, 0), parent: root));
        // The cubes sit at (4, 0, 0) and (7, 2, 1) in the root's space, so x runs from 3.5 to 7.5
        // and y from -0.5 to 2.5. The root's zero scale cannot be inverted, so this box cannot be
        // recovered from world positions.
        Assert.Equal(new(new(5.5f, 1, 0.5f), new(4, 3, 2)), ObjectBounds.CalcHierarchyModelAABB(root, ObjectBounds.MeshesAndSprites));
        Assert.Equal(new Vector3(4, 0, 4), ObjectBounds.CalcHierarchyWorldAABB(root, ObjectBounds.MeshesAndSprites).Size);
    });

    [Fact]
    public void The_query_decides_whether_objects_without_geometry_count() => Run(() =>
    {
        var root = new SceneObject("root");
        Assert.False(ObjectBounds.CalcWorldAABB(root, ObjectBounds.MeshesAndSprites).IsValid);
        Assert.Equal(default, ObjectBounds.CalcScreenRect(root, Camera, ObjectBounds.MeshesAndSprites));
        // A query that admits empty objects gives them the size it names, here 0.2.
        AssertNear(new(0.2f), ObjectBounds.CalcWorldAABB(root, new(WorldObjectType.Empty, new(0.2f))).Size);
        Prop(new(4, 0, 0), parent: root);
        // The default query counts the empty root as a point, so x runs from 0 to the cube's far
        // side at 4.5.
        AssertNear(new(4.5f, 1, 1), ObjectBounds.CalcHierarchyWorldAABB(root, ObjectBounds.DefaultQConfig).Size);
        SpriteAt(new(8, 0, 0));
        // The scene's bounds leave the empty root out: they start at the cube's side, 3.5, and end
        // at the sprite's, 9.
        AssertNear(new(3.5f, -0.5f, -0.5f), Scene.CalculateBounds().Min);
        AssertNear(new(9, 0.5f, 0.5f), Scene.CalculateBounds().Max);
    });

    [Fact]
    public void Scaling_about_a_pivot_never_reaches_zero() => Run(() =>
    {
        var prop = Prop(new(2, 2, 2));
        // The arguments are the new scale and then the pivot. The offset (1, 1, 1) from the pivot
        // becomes (3, 0, 1), which puts the object at (4, 1, 2). The zero is raised to 0.0001, so
        // the object can still be scaled back.
        prop.SetHierarchyWorldScaleByPivot(new(3, 0, 1), Vector3.One);
        AssertNear(new(4, 1, 2), prop.Transform.Position);
        Assert.Equal(1e-4f, prop.Transform.WorldScale.Y, 1e-6f);
    });

    [Fact]
    public void A_sprite_is_transparent_outside_its_outline_and_where_its_texture_is() => Run(() =>
    {
        var pixels = new Pixels(8, 4);
        // The sprite is 2 by 1 units with four pixels per unit, so this pixel covers x from 10.5
        // to 10.75 and y from 0.25 to 0.5.
        pixels[6, 3] = Vector4.One;
        var sprite = SpriteAt(new(10, 0, 0), new(pixels)).Get<SpriteRenderer>()!;
        // The depth of 7 must not matter, and the upper edge at 0.5 still belongs to the sprite.
        Assert.False(sprite.IsPixelFullyTransparent(new(10.5f, 0.25f, 7)));
        Assert.False(sprite.IsPixelFullyTransparent(new(10.5f, 0.5f, 0)));
        Assert.True(sprite.IsPixelFullyTransparent(new(9.5f, 0.25f, 0)));
        Assert.True(sprite.IsPixelFullyTransparent(new(10.5f, 0.6f, 0)));
    });

    [Theory]
    [InlineData(ObjectCloning.TransformFlags.All)]
    [InlineData(ObjectCloning.TransformFlags.None)]
    public void A_clone_takes_the_chosen_parts_of_the_world_transform(ObjectCloning.TransformFlags flags) => Run(() =>
    {
        var parent = Scatter(new SceneObject("parent"), 3);
        parent.Transform.LocalScale = new(2);
        var source = Scatter(Prop(parent: parent), 3);
        // The null entry must be skipped without leaving a gap, which Single confirms.
        var clone = ObjectCloning.CloneHierarchies([null, source], new(parent.Transform, flags, Layer: 4)).Single();
        Assert.Equal(("prop", 4, parent.Transform), (clone.Name, clone.Layer, clone.Transform.Parent));
        // With no flags the clone has an identity transform in the world, despite the parent's own
        // scale of 2, so its vertices equal those of the plain cube.
        var expected = flags == ObjectCloning.TransformFlags.All ? WorldVertices(source) : [.. CubeMesh.Positions];
        foreach (var (first, second) in expected.Zip(WorldVertices(clone))) AssertNear(first, second);
    });

    [Fact]
    public void A_pool_reuses_free_copies_and_grows_by_its_mode() => Run(() =>
    {
        var shelf = new SceneObject("shelf").Transform;
        var pool = new ObjectPool(Prop(), ObjectPool.GrowMode.None) { GrowAmount = 3 };
        pool.SetPooledObjectsParent(shelf);
        // The pool starts empty and may not grow, so there is nothing to hand out.
        Assert.Null(pool.GetPooledObject());
        pool.PoolGrowMode = ObjectPool.GrowMode.Increment;
        var first = pool.GetPooledObject()!;
        pool.PoolGrowMode = ObjectPool.GrowMode.ByAmount;
        var second = pool.GetPooledObject()!;
        // Increment added one copy. As that one was in use, ByAmount added three more, which makes
        // four.
        Assert.Equal(4, shelf.Children.Count);
        // Walks skip inactive objects, so this shows that the two spare copies are inactive.
        Assert.Equal([first, second], shelf.Object.GetAllChildren());
        pool.MarkAllAsUnused();
        // A destroyed copy can still be in the pool's list and has to be passed over for the next
        // free one.
        first.Destroy();
        Assert.Equal(second, pool.GetPooledObject());

        // Takes the remaining copies along with their parent, so the pool must notice that none is
        // left and grow again.
        shelf.Object.DestroyNow();
        Assert.True(pool.GetPooledObject().Alive());
    });

    /// <summary>
    /// Names are case-sensitive, so n does not block N. The plain name is tried first, then N0, N1
    /// and so on, in whatever order the taken names are listed.
    /// </summary>
    [Theory]
    [InlineData("N", "n N0")]
    [InlineData("N0", "N")]
    [InlineData("N2", "N1 N N0")]
    public void A_taken_name_gets_the_first_free_number(string expected, string taken) =>
        Assert.Equal(expected, UniqueNameGen.Generate("N", taken.Split(' ')));
}
