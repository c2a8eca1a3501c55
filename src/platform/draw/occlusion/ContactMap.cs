using System.Numerics;

namespace Tovix.Platform;

/// <summary>The footprints of all casters, combined in one texture that lies on the ground plane. Its alpha is the occlusion.</summary>
sealed class ContactMap
{
    const int SizeStep = 64;   // texels; avoids a new texture for every small movement
    const int MaxSize = 1024;

    static readonly Mesh square = new("contact shadow")
    {
        Positions = [new(0, 0, 0), new(0, 0, 1), new(1, 0, 1), new(1, 0, 0)],
        Parts = [new([0, 1, 2, 0, 2, 3])],
    };
    static readonly Material material = new("Tovix/ContactShadow", "contact shadow");

    RenderTexture? texture;
    int nextUpdate;

    /// <summary>The rectangle on the ground that the texture covers; empty if there are no footprints.</summary>
    public Bounds Area { get; private set; } = Bounds.Empty;

    /// <summary>
    /// Returns false if the limit on recomputed footprints was reached. The others keep their shape, but follow their objects.
    /// </summary>
    public bool Update(List<Renderer> casters, int limit)
    {
        var isComplete = UpdateFootprints(casters, limit);
        Area = Bounds.Empty;
        foreach (var caster in casters) Area = Area.With(caster.Occluder.Footprint.Area);
        if (!Area.IsEmpty) Draw(casters);
        return isComplete;
    }

    /// <summary>Darkens the ground plane in the bound target, where no floor of the scene hides it.</summary>
    /// <param name="ambientShare">The part of the ground's light that is ambient.</param>
    public void DrawOnGround(float height, float ambientShare) => DrawRectangle(texture!, Area, height, ambientShare);

    // Takes turns, so that objects which move all the time do not starve the others.
    bool UpdateFootprints(List<Renderer> casters, int limit)
    {
        for (var i = 0; i < casters.Count; i++)
        {
            nextUpdate = (nextUpdate + 1) % casters.Count;
            var footprint = casters[nextUpdate].Occluder.Footprint;
            if (!footprint.IsStale) continue;
            footprint.Update();
            if (--limit == 0) return false;
        }
        return true;
    }

    void Draw(List<Renderer> casters)
    {
        Stages.Count("contact map");
        using var group = Gpu.Group("contact map");
        var target = FitTexture();
        target.Clear(Vector4.Zero);
        var groundToTarget = Matrix4x4.CreateTranslation(-Area.Min) * new Matrix4x4(
            1 / Area.Size.X, 0, 0, 0,
            0, 0, 0, 0,
            0, 1 / Area.Size.Z, 0, 0,
            0, 0, 0, 1);
        var screen = CameraUniforms.Screen(new(target.Width, target.Height));
        Painter.Camera = screen with { ViewProjection = groundToTarget * screen.Projection };
        foreach (var caster in casters)
            if (caster.Occluder.Footprint is { Area.IsEmpty: false } footprint) DrawRectangle(footprint.Texture, footprint.Area, 0, 1);
    }

    // Widens the area to whole texels of a grid that is fixed in the world, so that resting shadows do not swim.
    RenderTexture FitTexture()
    {
        var texel = Footprint.TexelMetres;
        while (Math.Max(Area.Size.X, Area.Size.Z) > texel * (MaxSize - 2)) texel *= 2;
        var min = new Vector3(MathF.Floor(Area.Min.X / texel), 0, MathF.Floor(Area.Min.Z / texel)) * texel;
        var width = ((int)((Area.Max.X - min.X) / texel) / SizeStep + 1) * SizeStep;
        var height = ((int)((Area.Max.Z - min.Z) / texel) / SizeStep + 1) * SizeStep;
        Area = new(min, min + new Vector3(width, 0, height) * texel);
        if (texture?.Width == width && texture.Height == height) return texture;
        texture?.Release();
        texture = RenderTexture.Take(width, height, Format.Byte, "contact map");
        Painter.Globals.Set("_ContactMap", texture);
        return texture;
    }

    static void DrawRectangle(Texture shadow, in Bounds area, float height, float strength)
    {
        material.Set("_MainTex", shadow);
        material.Set("_Strength", strength);
        var toWorld = Matrix4x4.CreateScale(area.Size with { Y = 1 }) * Matrix4x4.CreateTranslation(area.Min with { Y = height });
        Painter.Draw(new(square, material, toWorld));
    }
}
