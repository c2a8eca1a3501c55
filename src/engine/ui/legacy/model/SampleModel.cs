/*
 * Assembles the sample from three parts, each with its own material, and computes its textures
 * instead of loading them. Create calls AddPart for each part, adds stripes from Map to the
 * returned material, and finally attaches a player with two clips from Bounce. The clips find
 * their parts by name, so the names given to AddPart and Bounce must agree.
 */
using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>The model view's built-in model: a ball in a ring on a base, with every kind of map and two animations.</summary>
static class SampleModel
{
    const int MapPixels = 128;
    const int Stripes = 8;
    const float BallHeight = 1.2f;

    public static SceneObject Create()
    {
        var root = new SceneObject("builtinModel");
        var ball = AddPart(root, "ball", Shapes.Sphere(), BallHeight, new(0.85f, 0.35f, 0.25f, 1));
        // Normals are stored as (n + 1) / 2. At the wave's peak 0.75 and 0.93 stand for 0.5 and
        // 0.86, which is close to unit length.
        ball.Set("_BumpMap", Map(static wave => new(0.5f + 0.25f * wave, 0.5f, 0.93f, 1)));
        var ring = AddPart(root, "ring", Shapes.Torus(radius: 0.75f, tube: 0.07f), BallHeight, new(0.9f, 0.75f, 0.4f, 1));
        ring.Set("_MetallicGlossMap", Map(static wave => wave > 0 ? Vector4.One : new(0, 0, 0, 0.3f)));
        ring.Set("_METALLICSPECGLOSSMAP", true);
        ring.Set("_Metallic", 1f);
        ring.Set("_Smoothness", 0.7f);
        // 0.15 is half of the height, so a mesh centred on its origin stands on the ground.
        var stand = AddPart(root, "base", Shapes.Cylinder(radius: 0.7f, height: 0.3f), 0.15f, new(0.3f, 0.32f, 0.36f, 1));
        // The threshold leaves narrow lines: 3 of every 16 pixels glow, and the others are opaque
        // black.
        stand.Set("_EmissionMap", Map(static wave => wave > 0.8f ? Vector4.One : Vector4.UnitW));
        stand.Set("_EmissionColor", new Vector4(0.3f, 0.8f, 1, 1));
        stand.Set("_EMISSION", true);

        root.Add<ClipPlayer>(static player =>
        {
            // Nothing moves until Play is called.
            player.Automatic = false;
            player.Default = Bounce("ball", 0.6f);
            player.Add(Bounce("ring", -0.7f));
        });
        return root;
    }

    static Material AddPart(SceneObject root, string name, Mesh mesh, float height, Vector4 color)
    {
        var material = new Material("DetailedLit", name);
        material.Set("_BaseColor", color);
        var part = new SceneObject(name, root.Transform);
        part.Transform.LocalPosition = new(0, height, 0);
        part.Add<MeshRenderer>(renderer =>
        {
            renderer.Mesh = mesh;
            renderer.Materials = [material];
        });
        return material;
    }

    /// <summary>A striped texture. The function receives a sine wave along u.</summary>
    static Texture Map(Func<float, Vector4> colorAt)
    {
        var pixels = new Pixels(MapPixels, 1);
        // 8 waves over 128 pixels make 16 pixels each, with the peak at x = 4 and the trough at x
        // = 12. As whole waves fit, the texture repeats without a seam.
        for (var x = 0; x < MapPixels; x++) pixels[x, 0] = colorAt(MathF.Sin(MathF.Tau * Stripes * x / MapPixels));
        return new(pixels);
    }

    static Clip Bounce(string part, float metres)
    {
        var clip = new Clip($"{part} bounces") { Wrap = ClipWrap.Loop };
        // The first and last keys are equal, so the loop has no jump. The ball goes from 1.2 up to
        // 1.8 and back; the negative distance takes the ring down to 0.5.
        clip.Bind(part, "localPosition.y", new([new(0, BallHeight), new(1, BallHeight + metres), new(2, BallHeight)]));
        return clip;
    }
}
