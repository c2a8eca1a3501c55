using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// The footprints of all casters, combined in one texture that lies on the ground plane. Its alpha is the occlusion there. Its green
/// is that of what figures and small things touch higher up, at the height in its red.
/// </summary>
sealed class ContactMap
{
    const int SizeStep = 64;   // texels; avoids a new texture for every small movement
    const int MaxSize = 1024;
    /// <summary>In metres. Shaders take no notice of contacts above that.</summary>
    public const float MaxHeight = 0.8f;
    const float SameHeight = 0.05f;

    /// <summary>A footprint as it was added to the map.</summary>
    readonly record struct Layer(Footprint Footprint, Bounds Area, int Revision);

    static readonly Mesh square = new("contact shadow")
    {
        Positions = [new(0, 0, 0), new(0, 0, 1), new(1, 0, 1), new(1, 0, 0)],
        Parts = [new([0, 1, 2, 0, 2, 3])],
    };
    static readonly Material material = new("Tovix/ContactShadow", "contact shadow");

    // Drawing into it would make the device wait; see DepthDrawing.Finish.
    readonly Texture texture = new("contact map") { Wrap = Wrap.Clamp };
    List<Layer> layers = [];
    List<Layer> layersBefore = [];
    float[] light = [];   // what the occlusion of each texel leaves
    float[] contacts = [];
    float[] contactHeights = [];
    float[] row = [];
    int[] rgba = [];
    int width;
    int height;
    float texel;
    Bounds shadow = Bounds.Empty;   // the part of the area in which the ground is darker

    /// <summary>The rectangle on the ground that the texture covers; empty if there are no footprints.</summary>
    public Bounds Area { get; private set; } = Bounds.Empty;

    /// <summary>Returns the rectangle on the ground that has changed.</summary>
    public Bounds Update(List<Renderer> casters)
    {
        var before = Area;
        Area = Bounds.Empty;
        (layers, layersBefore) = (layersBefore, layers);
        layers.Clear();
        foreach (var caster in casters)
        {
            var footprint = caster.Occluder.Footprint;
            var area = footprint.Area;
            if (area.IsEmpty) continue;
            layers.Add(new(footprint, area, footprint.Revision));
            Area = Area.With(area);
        }
        if (Area.IsEmpty) return before;
        Stages.Count("contact map");
        FitArea();
        var isNew = Area != before;
        var (minX, minY, maxX, maxY) = isNew ? (0, 0, width, height) : FindStale();
        for (var y = minY; y < maxY; y++)
        {
            var (first, count) = (y * width + minX, maxX - minX);
            light.AsSpan(first, count).Fill(1);
            contacts.AsSpan(first, count).Clear();
            contactHeights.AsSpan(first, count).Clear();
        }
        foreach (var layer in layers) Add(layer, minX, minY, maxX, maxY);
        var changed = Upload(isNew);
        return isNew ? Area.With(before) : changed;
    }

    /// <summary>Darkens the ground plane in the bound target, where no floor of the scene hides it.</summary>
    /// <param name="height">The height of the ground.</param>
    /// <param name="ambientShare">The part of the ground's light that is ambient.</param>
    public void DrawOnGround(CameraFrame frame, float height, float ambientShare)
    {
        if (shadow.IsEmpty) return;
        var (scale, offset) = (shadow.Size / Area.Size, (shadow.Min - Area.Min) / Area.Size);
        material.Set("_MainTex", texture);
        material.Set("_MainTransform", new Vector4(scale.X, scale.Z, offset.X, offset.Z));
        material.Set("_Strength", ambientShare);
        var toWorld = Matrix4x4.CreateScale(shadow.Size with { Y = 1 }) * Matrix4x4.CreateTranslation(shadow.Min with { Y = height });
        frame.DrawOnGround(square, toWorld, material);
    }

    // Widens the area to whole texels of a grid that is fixed in the world, so that resting shadows do not swim.
    void FitArea()
    {
        texel = Footprint.TexelMetres;
        while (Math.Max(Area.Size.X, Area.Size.Z) > texel * (MaxSize - 2)) texel *= 2;
        var min = new Vector3(MathF.Floor(Area.Min.X / texel), 0, MathF.Floor(Area.Min.Z / texel)) * texel;
        width = ((int)((Area.Max.X - min.X) / texel) / SizeStep + 1) * SizeStep;
        height = ((int)((Area.Max.Z - min.Z) / texel) / SizeStep + 1) * SizeStep;
        Area = new(min, min + new Vector3(width, 0, height) * texel);
        if (light.Length >= width * height) return;
        light = new float[width * height];
        contacts = new float[width * height];
        contactHeights = new float[width * height];
        rgba = new int[width * height];
    }

    // Returns the texels that footprints cover, or have covered, which are not as they were.
    (int MinX, int MinY, int MaxX, int MaxY) FindStale()
    {
        var stale = Bounds.Empty;
        for (var i = 0; i < Math.Max(layers.Count, layersBefore.Count); i++)
        {
            var now = i < layers.Count ? layers[i] : default;
            var then = i < layersBefore.Count ? layersBefore[i] : default;
            if (now == then) continue;
            if (now.Footprint != null) stale = stale.With(now.Area);
            if (then.Footprint != null) stale = stale.With(then.Area);
        }
        if (stale.IsEmpty) return default;
        var min = (stale.Min - Area.Min) / texel;
        var max = (stale.Max - Area.Min) / texel;
        return (Math.Max(0, (int)min.X), Math.Max(0, (int)min.Z), Math.Min(width, (int)max.X + 1), Math.Min(height, (int)max.Z + 1));
    }

    /// <summary>Multiplies the light in a part of the map by what a footprint leaves of it, with bilinear filtering.</summary>
    void Add(in Layer layer, int minX, int minY, int maxX, int maxY)
    {
        var (footprint, area, _) = layer;
        var columns = footprint.Width;
        if (row.Length < columns) row = new float[columns];
        // From the centres of the map's texels to those of the footprint.
        var scale = texel * columns / area.Size.X;
        var first = (Area.Min - area.Min) / texel * scale + new Vector3(scale / 2 - 0.5f);
        var firstX = Math.Max(minX, (int)MathF.Ceiling(-first.X / scale));
        var endX = Math.Min(maxX, (int)MathF.Ceiling((columns - 1.001f - first.X) / scale));
        if (firstX >= endX) return;
        var firstY = Math.Max(minY, (int)MathF.Ceiling(-first.Z / scale));
        var endY = Math.Min(maxY, (int)MathF.Ceiling((footprint.Height - 1.001f - first.Z) / scale));
        for (var y = firstY; y < endY; y++)
        {
            var sourceY = first.Z + y * scale;
            var upper = footprint.Texels.AsSpan((int)sourceY * columns, columns);
            var lower = footprint.Texels.AsSpan(((int)sourceY + 1) * columns, columns);
            var blend = sourceY - (int)sourceY;
            for (var x = 0; x < columns; x += Vector<float>.Count)
                (new Vector<float>(upper[x..]) * (1 - blend) + new Vector<float>(lower[x..]) * blend).CopyTo(row, x);
            for (var x = firstX; x < endX; x++)
            {
                var sourceX = first.X + x * scale;
                var left = (int)sourceX;
                light[y * width + x] *= 1 - row[left] - (row[left + 1] - row[left]) * (sourceX - left);
            }
            if (!footprint.HasContacts) continue;
            for (var x = firstX; x < endX; x++)
            {
                var sourceX = first.X + x * scale;
                var texel = (int)sourceY * columns + (int)sourceX;
                var side = sourceX - (int)sourceX;
                var contact = float.Lerp(float.Lerp(footprint.Contacts[texel], footprint.Contacts[texel + 1], side),
                    float.Lerp(footprint.Contacts[texel + columns], footprint.Contacts[texel + columns + 1], side), blend);
                var height = footprint.Heights[texel + (int)(side + 0.5f) + (int)(blend + 0.5f) * columns];
                ref var other = ref contacts[y * width + x];
                ref var otherHeight = ref contactHeights[y * width + x];
                var isHigher = contact > other;
                // Of two heights, the one with the stronger contact counts. Both fade towards the line between them.
                other = MathF.Abs(height - otherHeight) < SameHeight ? Math.Max(contact, other) : MathF.Abs(contact - other);
                if (isHigher) otherHeight = height;
            }
        }
    }

    // Returns the rectangle that has changed.
    unsafe Bounds Upload(bool isNew)
    {
        var changed = (MinX: width, MinY: height, MaxX: 0, MaxY: 0);
        var dark = changed;
        for (var i = 0; i < width * height; i += Vector<float>.Count)
        {
            var alpha = Vector.Round((Vector<float>.One - new Vector<float>(light, i)) * 255);
            var red = Vector.Min(new Vector<float>(contactHeights, i) * (255 / MaxHeight), new(255));
            var green = new Vector<float>(contacts, i) * 255;
            var texels = Vector.ConvertToInt32(alpha) << 24 | Vector.ConvertToInt32(Vector.Round(green)) << 8
                | Vector.ConvertToInt32(Vector.Round(Vector.Max(red, default)));
            if (Vector.GreaterThanAny(alpha, default)) Include(i, ref dark);
            if (!isNew && texels == new Vector<int>(rgba, i)) continue;
            texels.CopyTo(rgba, i);
            Include(i, ref changed);
        }
        shadow = PlaceOf(dark);
        if (changed.MinX >= changed.MaxX) return Bounds.Empty;
        var (minX, minY, maxX, maxY) = changed;
        fixed (int* from = rgba)
            texture.Write(width, height, minX, minY, maxX - minX, maxY - minY, (byte*)(from + minY * width + minX), width);
        Painter.Globals.Set("_ContactMap", texture);
        return PlaceOf(changed);
    }

    void Include(int index, ref (int MinX, int MinY, int MaxX, int MaxY) texels)
    {
        var (y, x) = Math.DivRem(index, width);
        texels = (Math.Min(texels.MinX, x), Math.Min(texels.MinY, y), Math.Max(texels.MaxX, x + Vector<float>.Count),
            Math.Max(texels.MaxY, y + 1));
    }

    // With the neighbouring texels, into which filtering spreads the outermost ones.
    Bounds PlaceOf((int MinX, int MinY, int MaxX, int MaxY) texels) => texels.MinX >= texels.MaxX
        ? Bounds.Empty
        : new(Area.Min + new Vector3(texels.MinX - 1, 0, texels.MinY - 1) * texel,
            Area.Min + new Vector3(texels.MaxX + 1, 0, texels.MaxY + 1) * texel);
}
