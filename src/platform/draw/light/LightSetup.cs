using System.Numerics;

namespace Tovix.Platform;

/// <summary>Tells shaders, before a camera draws, which lights shine and where their shadows lie.</summary>
sealed class LightSetup
{
    readonly UniformBlock<LightBlock> uniforms = new(1);
    readonly SunMaps sunMaps = new();
    readonly Dictionary<int, LampMaps> lampMaps = [];
    readonly Cookies cookies = new();
    readonly Casters casters = new(), wide = new();
    readonly List<Light> chosen = [];
    LightBlock block;
    LightWords words;

    public SurroundingLight Around { get; } = new();

    /// <summary>What the main light's map covers; null without shadows.</summary>
    public (ShadowSquare Square, Light Sun)? Sun { get; private set; }

    public void Apply(Camera camera, Surroundings surroundings, Quality quality)
    {
        Around.Refresh(surroundings);
        casters.Gather(camera.Mask);
        var eye = camera.Transform.Position;
        var sun = Choose(eye);
        (block, words) = (default, LightWords.None);
        block.CharacterLayers[0] = Drawing.CharacterLayers;
        if (camera.Post) PutLooks();
        else for (var i = 0; i < 9; i++) block.SkyLight[i] = new(Around.Light.Numbers[i], 0);
        var (sin, cos) = MathF.SinCos(Around.MirrorTurn * Maths.Radians);
        block.ReflectionTurn = new(sin, cos, 0, 0);
        block.ShadowLook[0] = new(0, 1, 1, 0);

        var everywhere = Painter.Everywhere;
        everywhere.Set("_Reflections", Around.Mirror);
        everywhere.Set("_MainShadowMap", SunShadow(sun, eye, surroundings.ShadowDistance, quality));
        var points = PutLamps(eye, surroundings.ShadowDistance, quality);
        if (cookies.Texture != null) everywhere.Set("_Cookies", cookies.Texture);
        block.Count = new(1 + chosen.Count - points, 1 + chosen.Count, ReflectionCube.Levels - 1, Around.MirrorStrength);
        uniforms.Set(block);
        Shader.Lights = words | (chosen.Count > 0 ? LightWords.Lamps : 0);
    }

    // The effects that change light itself. The order of the ten is that of the names in light.glsl.
    void PutLooks()
    {
        var volumes = Drawing.Volumes;
        var around = volumes.Get<EnvironmentLook>();
        var tint = ColorSpace.ToLight(around.Tint.Value);
        for (var i = 0; i < 9; i++) block.SkyLight[i] = new(Around.Light.Numbers[i] * tint, 0);
        block.SkyLight[0] += new Vector4(ColorSpace.ToLight(around.Add.Value), 0);

        var (look, shadow) = (volumes.Get<CharacterLook>(), volumes.Get<ShadowLook>());
        if (!look.Active && !shadow.Active) return;
        words |= LightWords.Looks;
        static Vector4 Of(Param<Vector4> color, float times, float other = 0) => new(ColorSpace.ToLight(color.Value) * times, other);
        ReadOnlySpan<Vector4> values =
        [
            Of(look.BaseTint, look.BaseMultiply.Value),
            new(look.IndirectMultiply.Value),
            Of(look.IndirectMin, 1),
            Of(look.MainLightColor, look.MainLightMultiply.Value),
            Of(look.OtherLightsColor, look.OtherLightsMultiply.Value),
            Of(look.SpecularTint, look.SpecularMultiply.Value),
            Of(look.ShadowTint, 1, look.ShadowStrength.Value * shadow.Strength.Value) * new Vector4(ColorSpace.ToLight(shadow.Tint.Value), 1),
            Of(look.RimTint, look.RimMultiply.Value, look.RimWidth.Value),
            Of(look.MulColor, look.MulIntensity.Value),
            Of(look.LerpColor, 1, look.LerpUsage.Value),
        ];
        values.CopyTo(block.CharacterLook);
    }

    // The main light, and the rest in the order of the shader's loops: directional, spot, point.
    Light? Choose(Vector3 eye)
    {
        chosen.Clear();
        Light? sun = null;
        foreach (var light in Light.All)
            if (light.Intensity <= 0) continue;
            else if (sun == null && light.Kind == LightKind.Directional) sun = light;
            else chosen.Add(light);
        float Distance(Light light) => light.Kind == LightKind.Directional ? -1 : Vector3.Distance(light.Transform.Position, eye);
        if (chosen.Count >= LightBlock.MaxLights)
        {
            chosen.Sort((a, b) => Distance(a).CompareTo(Distance(b)));
            chosen.RemoveRange(LightBlock.MaxLights - 1, chosen.Count - LightBlock.MaxLights + 1);
        }
        static int Loop(Light light) => light.Kind switch { LightKind.Directional => 0, LightKind.Spot => 1, _ => 2 };
        chosen.Sort((a, b) => Loop(a) != Loop(b) ? Loop(a).CompareTo(Loop(b)) : Distance(a).CompareTo(Distance(b)));
        return sun;
    }

    Texture SunShadow(Light? sun, Vector3 eye, float distance, Quality quality)
    {
        Sun = null;
        if (sun == null) return sunMaps.Lit;
        Put(0, sun);
        if (!sun.CastsShadow || casters.Items.Count == 0) return sunMaps.Lit;
        var (map, square, size) = sunMaps.Near(sun, casters, eye, distance, quality);
        Sun = (square, sun);
        block.Cone[0].W = Math.Clamp(sun.ShadowStrength, 0, 1);
        block.ShadowLook[0] = new(square.Side / size, 1f / size, Gap(sun, quality), 0);
        block.ToShadowMap[0] = ToMap(sun, square);
        PutFarShadow(sun, distance, quality);
        return map;
    }

    void PutFarShadow(Light sun, float distance, Quality quality)
    {
        wide.GatherWide(casters, distance);
        if (wide.Items.Count == 0) return;
        var (map, square, size) = sunMaps.Far(sun, wide, quality);
        (block.ToFarMap, block.FarLook) = (ToMap(sun, square), new(square.Side / size, Gap(sun, quality) / size, 0, 0));
        Painter.Everywhere.Set("_FarShadowMap", map);
        words |= LightWords.Far;
    }

    static Matrix4x4 ToMap(Light sun, in ShadowSquare square) =>
        Matrix4x4.CreateFromQuaternion(Quaternion.Conjugate(sun.Transform.Rotation)) * square.LightToClip
            * Matrix4x4.CreateScale(0.5f) * Matrix4x4.CreateTranslation(0.5f, 0.5f, 0.5f);

    // Texels between the taps. A hard shadow beside a soft one gets all of them at one place.
    float Gap(Light light, Quality quality)
    {
        if (light.Shadows != LightShadows.Soft || quality.ShadowTaps == 1) return 0;
        words |= LightWords.Soft;
        return 1.5f;
    }

    int PutLamps(Vector3 eye, float distance, Quality quality)
    {
        var (points, maps) = (0, 1);
        for (var i = 0; i < chosen.Count; i++)
        {
            var light = chosen[i];
            Put(i + 1, light);
            if (light.Kind == LightKind.Point) points++;
            if (!light.CastsShadow || casters.Items.Count == 0 || maps == LightBlock.MaxShadows) continue;
            if (!lampMaps.TryGetValue(quality.ShadowMap, out var lamps)) lampMaps[quality.ShadowMap] = lamps = new(quality.ShadowMap);
            var layer = lamps.Get(light, casters, eye, distance, quality.AllAbove > 0, out var toMap, out var look);
            look.Z = Gap(light, quality);
            (block.ToShadowMap[maps], block.ShadowLook[maps], block.ShadowLayer[maps]) = (toMap, look, new(layer, LampMaps.Near, lamps.Widening, 0));
            (block.Cone[i + 1].Z, block.Cone[i + 1].W) = (maps++, Math.Clamp(light.ShadowStrength, 0, 1));
            Painter.Everywhere.Set("_LampShadowMaps", lamps.Texture);
            words |= LightWords.LampShadows;
        }
        return points;
    }

    void Put(int index, Light light)
    {
        var directional = light.Kind == LightKind.Directional;
        block.Place[index] = new(light.Transform.Position, directional ? 0 : 1 / Math.Max(light.Range, 0.001f));
        block.Way[index] = new(-light.Transform.Forward, 0);
        var color = ColorSpace.ToLight(new Vector3(light.Color.X, light.Color.Y, light.Color.Z)) * light.Intensity;
        var outer = MathF.Cos(Math.Clamp(light.OuterAngle, 0, 179) * Maths.Radians / 2);
        var inner = MathF.Cos(Math.Clamp(Math.Min(light.InnerAngle, light.OuterAngle), 0, 179) * Maths.Radians / 2);
        var factor = 1 / Math.Max(inner - outer, 0.001f);
        block.Cone[index] = new(factor, -outer * factor, 0, 0);
        var cookie = 0f;
        if (light.Cookie is { } picture && light.Kind != LightKind.Point)
        {
            cookies.Put(index, picture);
            words |= LightWords.Cookies;
            cookie = directional ? Math.Max(light.CookieSize, 0.01f) : 2 * MathF.Tan(Math.Clamp(light.OuterAngle, 1, 178) * Maths.Radians / 2);
        }
        block.Color[index] = new(color, cookie);
    }
}
