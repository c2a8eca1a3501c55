/*
 * Loads the small model of TestAvatar with VrmFile and checks the resulting objects: bone
 * positions, face presets, skinning and rendered materials. Variations are made by editing the
 * model's JSON before it is packed, so a test states just its difference from the valid file.
 * Materials are judged by pixels of a snapshot, the rest by transforms and baked positions.
 */
using System.Numerics;
using System.Text.Json.Nodes;
using Xunit;

namespace Tovix.Platform.Tests;

public class VrmTests
{
    const int Repeat = 10497;
    const int ClampToEdge = 33071;
    const int MirroredRepeat = 33648;

    [Theory]
    [InlineData(0), InlineData(1)]
    public void An_avatar_has_its_bones_and_face_presets_and_faces_forward(int version) => Stage.Run(() =>
    {
        var avatar = new VrmFile(TestAvatar.Bytes(version)).Create("avatar");
        var thumb = avatar.Get<Humanoid>()!.Bone(HumanBone.LeftThumbProximal)!;
        // The hips are at height 1 and the file puts the thumb at x = -1 or 1, depending on the
        // version. Both have to end at -1, so the models face the same way after loading.
        Assert.True(Vector3.Distance(new(-1, 1, 0), thumb.Position) < 1e-4f, $"the left thumb is at {thumb.Position}");

        var square = avatar.Below<SkinnedRenderer>()!;
        avatar.Get<FacePresets>()!.Set("Blink", 1);
        // The top edge is at 1, and blink adds half of its one-metre offset. Setting the preset
        // back to 0 must undo this.
        Assert.Equal(1.5f, square.Bake().Positions.Max(static p => p.Y), 0.001f);
        avatar.Get<FacePresets>()!.Set("Blink", 0);
        Assert.Equal(1, square.Bake().Positions.Max(static p => p.Y), 0.001f);
    });

    [Fact]
    public void A_skin_without_bind_matrices_has_identities() => Stage.Run(() =>
    {
        // Without the matrix nothing cancels the hips' height, so the top edge goes from 1 to 2.
        var bytes = TestAvatar.Bytes(edit: static json => json["skins"]![0]!.AsObject().Remove("inverseBindMatrices"));
        var avatar = new VrmFile(bytes).Create("avatar");
        Assert.Equal(2, avatar.Below<SkinnedRenderer>()!.Bake().Positions.Max(static p => p.Y), 0.001f);   // The hips are one metre up.
    });

    /// <param name="expected">The square's four stripes from left to right: # is opaque, + is half clear, and a dot is clear.</param>
    [Theory]
    [InlineData("OPAQUE", false, Repeat, 3, "####")]
    [InlineData("OPAQUE", false, Repeat, -3, "....")]
    [InlineData("OPAQUE", true, Repeat, -3, "####")]
    [InlineData("MASK", false, Repeat, 3, "#.#.")]
    [InlineData("MASK", false, ClampToEdge, 3, "#...")]
    [InlineData("MASK", false, MirroredRepeat, 3, "#..#")]
    [InlineData("BLEND", false, Repeat, 3, "+.+.")]
    public void Materials_are_drawn_as_the_file_says(string alphaMode, bool doubleSided, int wrap, float eyeZ, string expected) =>
        Stage.Run(() =>
        {
            new VrmFile(TestAvatar.Bytes(edit: json =>
            {
                var material = json["materials"]![0]!;
                material["alphaMode"] = alphaMode;
                material["doubleSided"] = doubleSided;
                // The alpha of 0.6 is ignored by OPAQUE, passes the default MASK cutoff of 0.5,
                // and under BLEND lets part of the background through.
                material["pbrMetallicRoughness"]!["baseColorFactor"] = new JsonArray(1, 1, 1, 0.6);
                // The texture is opaque up to u = 0.5 and u runs to 2, so the right half shows the
                // wrap mode: repeating gives #.#., clamping holds the clear last texel and gives
                // #..., and mirroring runs backwards and gives #..#.
                json["samplers"]![0]!["wrapS"] = wrap;
            })).Create("avatar");
            // The square has no red and the background is fully red, so the red channel tells how
            // much shows through. An eye at z = 3 sees the front, one at -3 the back.
            var picture = Snapshot.Take(new(0, 0, eyeZ), Vector3.Zero, background: new(1, 0, 0, 1), static camera =>
            {
                camera.Orthographic = true;
                camera.HalfHeight = 1;
            });
            // Samples the middle row, at four bytes per pixel with red first. With the two-metre
            // view 200 pixels high, a stripe is 50 wide and these offsets hit the stripe centres.
            var stripes = new[] { -75, -25, 25, 75 }
                .Select(x => picture.Bytes[(Stage.Height / 2 * Stage.Width + Stage.Width / 2 + x) * 4])
                .Select(static red => red switch { > 240 => '.', > 70 => '+', _ => '#' });
            Assert.Equal(expected, string.Concat(stripes));
        });

    [Theory]
    [InlineData("extensions"), InlineData("humanoid")]
    public void A_model_without_a_bone_map_is_refused_and_leaves_nothing(string missing) => Stage.Run(() =>
    {
        // Removes either all extensions or just the bone map within the VRM 1 extension, the
        // default version of Bytes.
        var bytes = TestAvatar.Bytes(edit: json =>
            (missing == "extensions" ? json : json["extensions"]!["VRMC_vrm"]!).AsObject().Remove(missing));
        Assert.Throws<InvalidDataException>(() => new VrmFile(bytes).Create("avatar"));
        // A refused file must not leave half-built objects in the scene.
        Assert.Empty(SceneObject.All<SkinnedRenderer>());
    });
}
