/*
 * Builds every model of the props file into a package of the output library. For each path, Make
 * assembles a node tree, has a ModelBuilder turn it into scene objects, adds the extras of the
 * picture frame and of backgrounds, and stores the finished root as a template. Afterwards it
 * requests the fixed basic packages and copies the display names to the output.
 */
using Tovix.Platform;

namespace Tovix.Content;

/// <summary>Generates the library's props, backgrounds and basic packages.</summary>
static class Props
{
    /// <summary>
    /// Groups such as "pro/tabletop" have entries of their own beside their members. Nothing here
    /// is derived from the props file, so a new model needs its own entry for Make to name it.
    /// </summary>
    static readonly (string Path, string Name)[] names =
    [
        ("pro", "道具"),
        ("pro/tabletop", "桌上"), ("pro/tabletop/cup", "马克杯"), ("pro/tabletop/bottle", "酒瓶"), ("pro/tabletop/bread", "面包"),
        ("pro/tabletop/vase", "花瓶"), ("pro/tabletop/book", "书"), ("pro/tabletop/openbook", "翻开的书"), ("pro/tabletop/laptop", "电脑"),
        ("pro/handheld", "手持"), ("pro/handheld/phone", "手机"), ("pro/handheld/umbrella", "雨伞"), ("pro/handheld/bag", "手提包"),
        ("pro/handheld/pen", "钢笔"), ("pro/handheld/sword", "长剑"), ("pro/handheld/spear", "长枪"), ("pro/handheld/guitar", "吉他"),
        ("pro/handheld/ball", "皮球"),
        ("pro/furniture", "家具"), ("pro/furniture/chair", "椅子"), ("pro/furniture/table", "桌子"), ("pro/furniture/lamp", "落地灯"),
        ("pro/furniture/stool", "凳子"), ("pro/furniture/sofa", "沙发"), ("pro/furniture/bed", "床"), ("pro/furniture/bookshelf", "书架"),
        ("pro/outdoors", "户外"), ("pro/outdoors/bench", "长椅"), ("pro/outdoors/crate", "木箱"), ("pro/outdoors/windmill", "风车"),
        ("pro/blocks", "形体"), ("pro/blocks/cube", "方块"), ("pro/blocks/cylinder", "圆柱"), ("pro/blocks/cone", "圆锥"),
        ("pro/blocks/ramp", "斜坡"), ("pro/blocks/stairs", "台阶"),
        ("quad", "面片"), ("quad/picture", "画框"),
        ("bg", "背景"), ("bg/room", "房间"), ("bg/square", "广场"), ("bg/classroom", "教室"),
        ("mat", "材质"), ("mat/basic", "基础"), ("mat/basic/basic_mat", "基础材质"),
        ("texture", "贴图"), ("texture/basic", "基础"), ("texture/basic/basic_tex", "基础贴图"),
        ("shader", "着色器"), ("shader/basic", "基础"), ("shader/basic/basic_shader", "基础着色器"),
    ];

    public static void Make(Output output)
    {
        var file = PropsFile.Read();
        foreach (var (path, model) in file.Models)
        {
            var package = output.Library(path);
            // A new builder for each model keeps the cached materials from being shared between
            // packages.
            var root = new ModelBuilder(file).Build(new Assembler(file).Make(path));
            if (path == "quad/picture") AddPicture(root);
            // Having a sun is what makes a model a background here; Furnish then also relies on
            // its sky and first view.
            if (model.Sun != null) Background.Furnish(root, model, package);
            package.AddTemplate(root.Name, root);
        }
        output.Library("mat/basic/basic_mat").AddMaterial("tovix3_Normal", new("Tovix/Normal", "tovix3_Normal"));
        output.Library("texture/basic/basic_tex");
        output.Library("shader/basic/basic_shader");
        foreach (var (path, name) in names) output.Names[path] = name;
    }

    /// <summary>
    /// Adds a quad for the user's own image behind the painting. It is visible once "painting" is deactivated. Until then it holds the
    /// painting as an image, for a picture that leaves its frame.
    /// </summary>
    static void AddPicture(SceneObject frame)
    {
        // At FlatImage's 1000 pixels per metre this becomes an image of 400 × 580 pixels. Its
        // middle, 0.12 + 0.58 / 2 = 0.41, is the height at which the quad is placed.
        var seen = new Rect(-0.2f, 0.12f, 0.4f, 0.58f);   // what the mat leaves open
        var picture = new SceneObject("picture", frame.Transform);
        picture.Transform.LocalPosition = new(0, 0.41f, 0.002f);
        picture.Transform.LocalEuler = new(0, 180, 0);   // Quads face -z.
        picture.Transform.LocalScale = new(0.42f, 0.6f, 1);
        picture.Add<MeshRenderer>(renderer =>
        {
            renderer.Mesh = Shapes.Quad();
            var material = new Material("Tovix/Picture", "picture");
            // The frame must already have a child named "painting" with a renderer, because its
            // mesh and material colours are read here.
            material.Set("_MainTex", FlatImage.Of(frame.Transform.Child("painting")!.Get<MeshRenderer>()!, seen));
            renderer.Materials = [material];
        });
    }
}
