/*
 * Assembles one figure for the library and hands its textures, materials, template and data tables
 * to the PackageWriter. Write drives it: it makes a coloured and a grey set of materials, has
 * Build join rig and meshes into an object tree, and then records the names that tie the tables to
 * the materials. Materials, renderers and profiles all derive from the parts table. Material adds
 * textures to the package as it goes, through a cache that both sets share.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix3;

namespace Tovix.Content;

/// <summary>Writes a figure's library package: its model, configuration tables and materials.</summary>
sealed class FigurePackage(string id, Rig rig, FigureMeshes meshes, Dictionary<string, Vector3> colors, PackageWriter package)
{
    /// <summary>The separately coloured parts: menu name, object name, and materials with their shader, colour and smoothness.</summary>
    static readonly (string Name, string Object, (string Material, string Shader, string Color, float Smoothness)[] Materials)[] parts =
    [
        ("皮肤", "Skin", [("skin", "Tovix/Skin", "skin", 0.35f), ("mouth", "Tovix/Skin", "skin", 0.6f)]),
        ("上衣", "Top", [("top", "Lit", "top", 0.2f)]),
        ("短裤", "Bottom", [("bottom", "Lit", "bottom", 0.2f)]),
        ("头发", "Hair", [("hair", "Tovix/Hair", "hair", 0.44f)]),
        ("眼睛", "Eyes", [("eyes", "Tovix/Skin", "iris", 0.85f)]),
    ];

    static readonly (string Name, string Shape)[] facePresets =
    [
        ("Blink_L", "eyeBlinkLeft"), ("Blink_R", "eyeBlinkRight"), ("A", "jawOpen"), ("I", "mouthWide"), ("U", "mouthFunnel"),
        ("E", "mouthWide"), ("O", "mouthFunnel"),
        ("Joy", "mouthSmileLeft"), ("Fun", "mouthSmileRight"), ("Angry", "browDownLeft"), ("Sorrow", "mouthFrownLeft"),
    ];

    static readonly Vector3 clay = Colors.Read("#b9aca0").AsVector3();

    public void Write()
    {
        // The colour table needs an entry for each colour name in parts, or the lookup throws.
        // ToDictionary runs at once, so the textures of this set are in the package after this
        // statement.
        var colour = parts.SelectMany(p => p.Materials)
            .ToDictionary(m => m.Material, m => Material(m.Material, m.Shader, m.Color, colors[m.Color], m.Smoothness, painted: true));
        // All of these pass the colour name clay, so the cases for hair, top and bottom in
        // Material don't apply, and the six share one texture.
        var grey = parts.SelectMany(p => p.Materials)
            .ToDictionary(m => m.Material, m => Material($"clay_{m.Material}", m.Shader, "clay", clay, 0.2f, painted: false));
        foreach (var pattern in Patterns.All) package.AddTexture(pattern.Name, pattern);

        var figure = Build(colour);
        package.AddTemplate(id, figure);
        figure.DestroyNow();
        // The figure wears only the coloured set, so the grey materials must be added by
        // themselves.
        foreach (var material in colour.Values.Concat(grey.Values)) package.AddMaterial(material.Name, material);
        package.AddData($"{id}@tovixActorMat.asset", new TovixActorMaterialProfile
        {
            resourceName = id,
            partsConfig = [.. parts.Select(p => new TovixActorPartsConfig { partName = p.Name, jointsName = [p.Object] })],
            materialProfiles = [Profile("colour", "彩色", colour), Profile("clay", "白模", grey)],
        });
        var config = new PoseConfigInfo { display_name = id, name = id, id = id, pose_lib = ["basic", "pair"] };
        package.AddData("config.json", new[] { config });
        package.AddData("shape_config.json", new SkinConfig[] { new() { skin_type = "head", name = "Skin" } });
        package.AddData("shape_map.json", facePresets.Select(p => new FaceShapeConfig { shape_name = p.Name, map_name = p.Shape }));
        package.AddData("fkmask.json", rig.Helpers.Select(h => new BoneMask { bone_name = rig.Bones[h.Bone].Name }));
    }

    /// <summary>
    /// Refers to materials by their names in the package, not by their keys: mouth becomes
    /// {id}_mouth in one profile and {id}_clay_mouth in the other.
    /// </summary>
    static TovixMaterialProfile Profile(string name, string title, Dictionary<string, Material> materials) => new()
    {
        profileName = name,
        title = title,
        partMatConfig = [.. parts.Select(part => new TovixMaterialPartConfig
        {
            partName = part.Name,
            mats = [.. part.Materials.Select(m => materials[m.Material].Name)],
        })],
        texs = [.. Patterns.All.Select(t => t.Name)],
    };

    /// <summary>
    /// Keyed by colour name, so that each texture is added once: twelve materials need six
    /// textures. The first colour passed for a name also counts for later calls.
    /// </summary>
    readonly Dictionary<string, Texture> colorTextures = [];

    /// <summary>The colour is stored as a texture, so that removing the texture leaves exactly the colour that the user picks.</summary>
    Material Material(string name, string shader, string colorName, Vector3 color, float smoothness, bool painted)
    {
        var isHair = colorName == "hair";
        if (!colorTextures.TryGetValue(colorName, out var texture))
        {
            var pixels = isHair ? Patterns.Strands(color) : Patterns.Plain(color);
            colorTextures[colorName] = texture = new(pixels, mips: isHair, $"{id}_{colorName}");
            package.AddTexture(texture.Name, texture, mips: isHair);
        }
        var material = new Material(shader, $"{id}_{name}");
        material.Set(shader == "Tovix/Skin" ? "_BaseTexture" : "_BaseMap", texture);
        material.Set("_Smoothness", smoothness);
        if (shader == "Lit") material.Set("_Hems", 1f);
        if (colorName == "bottom") material.Set("_Seam", Vector2.Zero);
        if (colorName == "top")
        {
            var shoulder = rig.Bones[rig["RightArm"]].At;
            material.Set("_Seam", SleeveSeam(shoulder));
            material.Set("_SeamEnd", shoulder.Y - 0.1f);   // Raised arms would bend it to a zigzag in the armpit.
        }
        if (!painted) material.Set("_Paint", 0f);
        return material;
    }

    /// <summary>Sleeves begin at the joint. Their seam leans outward, so that it doesn't meet wide hips.</summary>
    static Vector2 SleeveSeam(Vector3 shoulder)
    {
        const float Lean = 0.12f;
        // Read as x = X + Y · height. A shoulder at x 0.15 and height 1.4 gives (0.318, −0.12): x
        // is 0.15 at the joint and 0.162 a tenth lower, so further out.
        return new(shoulder.X + Lean * shoulder.Y, -Lean);
    }

    /// <summary>
    /// The order matters: renderers refer to the bones, and the parts must hang below Body before
    /// Part can look them up by name.
    /// </summary>
    SceneObject Build(Dictionary<string, Material> materials)
    {
        var figure = new SceneObject(id);
        var bones = Skeleton.Build(rig, figure, helpers: true);
        var body = new SceneObject("Body", figure.Transform);
        // Meshes are paired with parts by position, so this list must keep the order of the table.
        // Zip stops at the shorter side without an error.
        foreach (var (part, mesh) in parts.Zip([meshes.Skin, meshes.Top, meshes.Bottom, meshes.Hair, meshes.Eyes]))
            AddRenderer(part.Object, body, mesh, bones, [.. part.Materials.Select(m => materials[m.Material])]);

        SkinnedRenderer Part(string name) => body.Transform.Children.First(part => part.Object.Name == name).Get<SkinnedRenderer>()!;
        figure.Add<FoldingClothes>(clothes =>
        {
            clothes.Clothes = [Part("Bottom"), Part("Top")];
            clothes.Skin = Part("Skin");
        });

        // The stick figure is skinned to the same bones as the body, so both follow one pose.
        var sticks = new SceneObject("Bones", figure.Transform) { Active = false };
        AddRenderer("Sticks", sticks, StickFigure.Make(rig), bones, [new Material("Tovix/AIBones", "sticks")]);
        // Record the clip on a temporary skeleton: posing the figure and restoring it would add rounding errors to its rest pose.
        var scratch = new SceneObject(id);
        Skeleton.Build(rig, scratch, helpers: false);
        figure.Add<Animator>(animator =>
        {
            animator.Controller = Wave.Make(scratch.Get<Humanoid>()!);
            animator.Speed = 0;
        });
        // Wave.Make needs the Humanoid of this skeleton, so it can go only after the controller is
        // made.
        scratch.DestroyNow();
        figure.Add<AIBones>(ai =>
        {
            ai.meshRoot = body;
            ai.bonesRoot = sticks;
        });
        return figure;
    }

    static void AddRenderer(string name, SceneObject parent, Mesh mesh, Transform[] bones, Material[] materials) =>
        new SceneObject(name, parent.Transform).Add<SkinnedRenderer>(renderer =>
        {
            renderer.Mesh = mesh;
            renderer.Bones = bones;
            renderer.Materials = materials;
        });
}
