/*
 * Exercises the ring, the registry that finds entities by id or by component type. Tests build
 * entities through the Entity helper and compare the ids a query returns, so order counts as well
 * as membership. The local Run empties the ring first, because the fixed ids 1, 2, 3 and 5 could
 * otherwise be taken. Several tests destroy objects or remove components while a visit is running,
 * which the ring has to tolerate.
 */
using Tovix.Platform;
using VuVOD;
using Xunit;

namespace Tovix.Tests;

public sealed class RingTests : EngineTest
{
    sealed class Red : Component;
    sealed class Round : Component;

    static GoEntity Entity(int id, params Type[] kinds)
    {
        var item = new SceneObject($"e{id}");
        foreach (var kind in kinds) item.Add(kind);
        // AddGoEntity returns null for an id already in use, so callers must pass a fresh one.
        return Ring.Get.AddGoEntity(item, id)!;
    }

    /// <summary>Starts from a ring without the default scene's nodes, whose ids these tests use.</summary>
    static new void Run(Action test) => EngineTest.Run(() =>
    {
        foreach (var entity in Ring.Get.GetGoEntities()) Ring.Get.RemoveGoEntity(entity, destroy: true);
        test();
    });

    static int[] Ids<T>() where T : Component => [.. Ring.Get.GetGoEntities<T>().Select(e => e.id)];

    [Fact]
    public void Queries_track_added_and_removed_entities() => Run(() =>
    {
        var ring = Ring.Get;
        var a = Entity(1, typeof(Red));
        var b = Entity(2, typeof(Red), typeof(Round));
        var c = Entity(3);
        Assert.Equal([1, 2], Ids<Red>());
        // A query for the same set of types yields the same list object, whatever order the types
        // come in.
        Assert.Same(ring.GetGoEntities([typeof(Red), typeof(Round)]), ring.GetGoEntities([typeof(Round), typeof(Red)]));

        ring.AddGoComponent<Red>(c);
        Assert.Equal([1, 2, 3], Ids<Red>());
        ring.RemoveGoEntity(a, destroy: true);
        Assert.Equal([3, 2], Ids<Red>());   // the last entity moves into the freed position
        ring.RemoveComponent<Red>(b);
        Assert.Equal([3], Ids<Red>());
        Assert.Empty(ring.GetGoEntities([typeof(Red), typeof(Round)]));
        Assert.Equal([2], Ids<Round>());
    });

    [Theory]
    [InlineData("itself"), InlineData("its parent"), InlineData("itself, inactive")]
    public void Destroyed_entities_are_never_returned(string what) => Run(() =>
    {
        var entity = Entity(1, typeof(Red));
        var parent = new SceneObject("parent");
        entity.Transform.SetParent(parent.Transform);
        Assert.Equal([1], Ids<Red>());
        // An inactive object must also leave the ring when it is destroyed.
        if (what == "itself, inactive") entity.Object.Active = false;
        (what == "its parent" ? parent : entity.Object).Destroy();
        Assert.Empty(Ids<Red>());
        Assert.Null(Ring.Get.GetGoEntity(1));
        // Destruction frees the id, so a new object can take 1 again.
        Assert.NotNull(Ring.Get.AddGoEntity(new SceneObject("next"), 1));
    });

    [Fact]
    public void A_second_entity_with_the_same_id_is_refused() => Run(() =>
    {
        var first = Entity(5, typeof(Red));
        var second = new SceneObject("second");
        Assert.Null(Ring.Get.AddGoEntity(second, 5));
        // A refused object is destroyed, so the caller must not go on using it.
        Assert.False(second.Alive());
        Assert.Same(first, Ring.Get.GetGoEntity(5));
    });

    [Fact]
    public void A_component_can_be_removed_from_all_entities_during_a_visit() => Run(() =>
    {
        for (var i = 1; i <= 3; i++) Entity(i, typeof(Red));
        var visited = 0;
        Assert.True(Ring.Get.FindAndRemoveComponent<Red>(_ => visited++));
        Assert.Equal(3, visited);
        // With no Red left to remove, the result is false.
        Assert.False(Ring.Get.FindAndRemoveComponent<Red>());
    });

    [Fact]
    public void A_visit_continues_after_destroying_other_entities() => Run(() =>
    {
        var entities = Enumerable.Range(1, 3).Select(i => Entity(i, typeof(Red))).ToList();
        var visited = 0;
        Ring.Get.Execute<Red>(_ =>
        {
            visited++;
            entities[1].Object.Destroy();
            // Querying inside the visit makes the ring drop the destroyed entity while the outer
            // loop still runs. Entities 1 and 3 remain to be visited, hence 2 visits.
            Ids<Red>();
        });
        Assert.Equal(2, visited);
    });

    [Fact]
    public void An_entity_returns_its_components_in_the_order_asked_or_none() => Run(() =>
    {
        var entity = Entity(1, typeof(Red));
        // One missing type makes the whole result null, although Red is present.
        Assert.Null(entity.GetEComponents([typeof(Round), typeof(Red)]));
        var round = entity.AddEComponent<Round>();
        Assert.Equal([round, entity.Get<Red>()!], entity.GetEComponents([typeof(Round), typeof(Red)])!);
        entity.RemoveEComponent<Round>();
        Assert.Null(entity.GetEComponent(typeof(Round)));
    });
}
