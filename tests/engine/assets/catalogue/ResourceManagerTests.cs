/*
 * Checks the client side of resources: web requests and their queue, remote packages, saved files,
 * sprite lookup, configuration tables and JSON conversion. All but the last test run inside Run,
 * which starts a loopback server and empties the download cache first. Network tests fill Answers
 * by path, start a request and step frames until a callback has changed a local variable. Table
 * tests hand their JSON to DataModel and read it back through DataManager.
 */
using System.Text.Json;
using RuruzAdi;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Xunit;

namespace Tovix.Tests;

public class ResourceManagerTests : ServerTest
{
    sealed class Part
    {
        public int part_id = 0;
        public string name = "";
    }

    /// <summary>
    /// The constructor parameter matches no field or property by name, so System.Text.Json throws
    /// when it has to create one.
    /// </summary>
    sealed class Unreadable(int number)
    {
        public int part_id = number;
    }

    [Fact]
    public void Queries_and_forms_are_escaped() => Run(() =>
    {
        Answers["/p"] = new("");
        var fields = new Dictionary<string, string> { ["a"] = "1&", ["b="] = "2" };
        var answers = 0;
        NetManager.Get(Address + "/p", _ => NetManager.Post(Address + "/p", _ => answers++, form: fields), query: fields);
        Stage.StepUntil(() => answers == 1);
        // The body follows the path directly because the server records the raw URL plus the body.
        // In both, the & of a value becomes %26 and the = of a key %3D.
        Assert.Equal(["/p?a=1%26&b%3D=2", "/pa=1%26&b%3D=2"], Requests);
    });

    [Fact]
    public void The_queue_runs_nine_requests_at_once_and_drops_dead_ones() => Run(() =>
    {
        // Declared before the server and so disposed after it, because the server's handlers wait
        // on the gate.
        using var gate = new ManualResetEventSlim();
        using var server = new Tovix3.LoopbackServer(_ => gate.Wait(TimeSpan.FromSeconds(20)) ? new("") : null);
        var answers = 0;
        // Three of the twelve are marked dead right after queuing, so nine live ones occupy the
        // queue. The tenth goes to the other server, whose empty Requests after 40 frames show
        // that it has not started.
        for (var i = 0; i < 12; i++) NetManager.Get(server.Address, NETWORK_TYPE.LIST, _ => answers++).isDie = i < 3;
        Answers["/tenth"] = new("");
        NetManager.Get(Address + "/tenth", NETWORK_TYPE.LIST, _ => answers++);
        Frames(40);
        Assert.Empty(Requests);
        gate.Set();
        Stage.StepUntil(() => answers == 10);
    });

    [Fact]
    public void A_remote_package_gives_an_asset_or_a_failure() => Run(() =>
    {
        LoggedErrors.Expect("加载bundle失败", "is broken");
        Answers["/ball"] = ShippedPackage("pro/ball");
        Answers["/text"] = new("no package");
        SceneObject? model = null;
        var failures = 0;
        foreach (var path in new[] { "/ball", "/text" })
            ResManager.GetRes<SceneObject>(Address + path, "ball", (_, asset) => model = asset, _ => failures++);
        Stage.StepUntil(() => model != null && failures == 1);
        Assert.NotNull(model!.Copy().Below<MeshRenderer>());
    });

    [Fact]
    public void A_saved_file_stays_in_its_folder() => Run(() =>
    {
        Assert.True(ResManager.SaveFile(PathTools.FileCache, "a", [1]));
        Assert.False(ResManager.SaveFile(PathTools.FileCache, "../a", [1]));
        Assert.Equal(["文件保存出错:../a"], Tips);
    });

    [Fact]
    public void Sprites_are_found_whatever_the_case() => Run(() =>
    {
        // The atlas and its sprite are stored in lower case, but looked up capitalised below.
        Resources.Add("Sprite/UI/icons", static () => new SpriteAtlas(Texture.White, new Dictionary<string, Rect> { ["play"] = default }));
        Assert.NotNull(ResManager.GetSpriteFromPacker("Icons", "Play"));
        Assert.Null(ResManager.GetSpriteFromPacker("Icons", "Stop"));
        Assert.Null(ResManager.GetSpriteFromPacker("Other", "Play"));
    });

    [Fact]
    public void A_table_is_read_up_to_its_first_repeated_key() => Run(() =>
    {
        LoggedErrors.Expect("配置表加载出错:parts", "配置解析异常", "配置表加载出错:none", "JSON tokens");
        const string Parts = """[{"part_id":3,"name":"a"},{"part_id":3,"name":"b"},{"part_id":7,"name":"c"}]""";
        // A table is a string of JSON inside the outer JSON, hence the second serialisation.
        DataModel.Instance.SetConfigsData(JsonSerializer.Serialize(new { parts = Parts }));
        // This text fails to parse, and the tables set before it must survive.
        DataModel.Instance.SetConfigsData("{");
        // Without a key name, part_id is the key: reading stops at the second 3, so even the
        // unique 7 is missing. Names are distinct and a list has no keys, so those reads give
        // three records.
        Assert.Equal("a", Assert.Single(DataManager.GetDataDict<Part>("parts")).Value.name);
        Assert.Equal(["a", "b", "c"], DataManager.GetDataDict<Part>("parts", "name").Keys);
        Assert.Equal(3, DataManager.GetDataList<Part>("parts").Count);
        Assert.Empty(DataManager.GetDataDict<Part>("none"));
        Assert.Empty(DataManager.GetDataList<Part>("none"));
        Assert.Throws<JsonException>(static () => JsonTools.JsonToClass<Part>("[]"));
    });

    [Fact]
    public void A_table_ends_at_a_record_without_a_key_and_is_empty_for_an_unreadable_type() => Run(() =>
    {
        LoggedErrors.Expect("配置表加载出错:parts", "deserialization constructor");
        const string Parts = """[{"part_id":1,"name":"a"},{"part_id":2,"name":null},{"part_id":3,"name":"c"}]""";
        DataModel.Instance.SetConfigsData(JsonSerializer.Serialize(new { parts = Parts }));
        // The second record has a null name, which ends the table before "c".
        Assert.Equal(["a"], DataManager.GetDataDict<Part>("parts", "name").Keys);
        Assert.Empty(DataManager.GetDataDict<Unreadable>("parts"));
        Assert.Empty(DataManager.GetDataList<Unreadable>("parts"));
    });

    [Fact]
    public void Request_bodies_include_properties_without_a_setter() =>
        Assert.Equal("""{"name":"头","size":[1,2]}""", JsonTools.ClassToJson(new { name = "头", size = new[] { 1, 2 } }));
}
