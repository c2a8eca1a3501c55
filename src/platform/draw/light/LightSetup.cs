using System.Numerics;
using System.Runtime.InteropServices;

namespace Tovix.Platform;

/// <summary>Selects the lights for a camera, updates their shadow maps and uploads the light uniforms.</summary>
sealed class LightSetup
{
    readonly UniformBlock<LightBlock> uniforms = new(1);
    readonly SunMaps sunMaps = new();
    readonly Dictionary<int, LampMaps> lampMaps = [];
    readonly Cookies cookies = new();
    readonly Casters casters = new();
    readonly Casters wideCasters = new();
    readonly List<Light> additionalLights = [];
    readonly AmbientOcclusion occlusion = new();
    (int Loop, float Distance)[] sortKeys = [];
    readonly List<(Light Light, float TexelMetres)> shadowLights = [];
    LightBlock block;
    LightKeywords keywords;

    public SurroundingLight Ambient { get; } = new();

    /// <summary>The main light and the light-space area of its near shadows; null if it casts none.</summary>
    public (Rect Shadowed, Light Light)? Sun { get; private set; }

    /// <summary>The contact shadows on the ground; null if there are none.</summary>
    public ContactMap? Contact { get; private set; }

    /// <summary>
    /// The lights that cast shadows in this picture, and the texels of their shadow maps. Those of lamps are as large as this at a distance
    /// of one metre.
    /// </summary>
    public List<(Light Light, float TexelMetres)> ShadowLights => shadowLights;

    /// <summary>The lights of this picture and the areas of their shadow maps, as the shaders see them.</summary>
    public ref readonly LightBlock Block => ref block;

    /// <summary>The part of the light on open ground that is ambient, from 0 to 1.</summary>
    public float AmbientShare
    {
        get
        {
            var ambient = Ambient.Light.Evaluate(Vector3.UnitY).Y;
            return ambient / Math.Max(ambient + block.Color[0].Y * Math.Max(block.Direction[0].Y, 0), 1e-4f);
        }
    }

    public void ReleaseUnusedMaps() => sunMaps.ReleaseUnused();

    public void Apply(Camera camera, Surroundings surroundings, Quality quality)
    {
        Ambient.Refresh(surroundings);
        casters.Gather(camera.Mask);
        var cameraPosition = camera.Transform.Position;
        var sun = SelectLights(cameraPosition);
        block = default;
        keywords = LightKeywords.None;
        shadowLights.Clear();
        block.CharacterLayers[0] = Drawing.CharacterLayers;
        if (camera.Post && Outlines.IsEnabled)
        {
            keywords |= LightKeywords.Marks;
            Painter.Globals.Set("_Pen", Outlines.CharacterWidth);
        }
        if (camera.Post) SetLooks();
        else for (var i = 0; i < 9; i++) block.SkyLight[i] = new(Ambient.Light.Coefficients[i], 0);
        var (sin, cos) = MathF.SinCos(Ambient.ReflectionRotation * Maths.Radians);
        block.ReflectionRotation = new(sin, cos, 0, 0);
        for (var i = 0; i < 3; i++)
        {
            var blurred = Ambient.Reflections.Gradient[i];
            block.BlurredSky[i] = Ambient.ReflectionStrength
                * new Vector4(blurred.X * cos + blurred.Z * sin, blurred.Y, blurred.Z * cos - blurred.X * sin, blurred.W);
        }
        block.ShadowParams[0] = new(0, 1, 1, 0);

        var globals = Painter.Globals;
        globals.Set("_Reflections", Ambient.Reflections);
        occlusion.Begin(casters, quick: quality.Draft);
        var sunShadow = SunShadow(sun, cameraPosition, surroundings.ShadowDistance, quality);
        globals.Set("_MainShadowMap", sunShadow);
        globals.Set("_MainShadowDepths", sunShadow.Depths);
        var pointLights = SetAdditionalLights(cameraPosition, surroundings.ShadowDistance, quality);
        SetOcclusion(sun);
        DepthDrawing.Finish();
        var toSun = block.Direction[0].AsVector3();
        block.AmbientKey = AmbientKey(camera.Transform, toSun, block.SkyLight[0].Y);
        block.DrawnKey = DrawnKey(camera.Transform, toSun, hasSun: block.Color[0].AsVector3() != default);
        var key = block.AmbientKey.AsVector3();
        globals.Set("_LightSide", new Vector2(Vector3.Dot(key, camera.Transform.Right), Vector3.Dot(key, camera.Transform.Up)));
        if (surroundings is { Sky: not null, Ambient: AmbientMode.Skybox or AmbientMode.Custom })
            block.AmbientSlope = new(0.25f * toSun.X, 0.15f, 0.25f * toSun.Z, 0);
        if (cookies.Texture != null) globals.Set("_Cookies", cookies.Texture);
        block.Count = new(1 + additionalLights.Count - pointLights, 1 + additionalLights.Count, ReflectionCube.Levels - 1,
            Ambient.ReflectionStrength);
        uniforms.Set(block);
        Shader.Lights = keywords | (additionalLights.Count > 0 ? LightKeywords.Lamps : 0);
    }

    void SetOcclusion(Light? sun)
    {
        Contact = null;
        occlusion.End(casters);
        var area = occlusion.Contact.Area;
        // Whoever turns off the main light's shadows wants a clean floor.
        if (area.IsEmpty || sun is { CastsShadow: false }) return;
        Contact = occlusion.Contact;
        block.ToContactMap = new(1 / area.Size.X, 1 / area.Size.Z, -area.Min.X / area.Size.X, -area.Min.Z / area.Size.Z);
    }

    // The direction from which characters get most of their ambient light: above the viewer, on the main light's side, so that it
    // continues that light's modelling into the shadow. Any direction fixed in the world would leave some views flat. It is
    // strongest against the light, where it has to do all the work, and gains in dim skies as an eye would.
    static Vector4 AmbientKey(Transform camera, Vector3 toSun, float ambient)
    {
        var side = Math.Clamp(4 * Vector3.Dot(toSun, camera.Right) - 1, -1, 1);
        var direction = Maths.Normal(0.68f * side * camera.Right + 0.5f * camera.Up - 0.5f * camera.Forward);
        var adaptation = Math.Clamp(MathF.Pow(0.3f / Math.Max(ambient, 0.01f), 0.7f), 1, 2.5f);
        return new(direction, adaptation * (3.4f + 1.6f * Vector3.Dot(toSun, camera.Forward)));
    }

    // Drawn characters have one border between light and shade: that of the sunlight, or of the ambient key if the sun is behind.
    Vector4 DrawnKey(Transform camera, Vector3 toSun, bool hasSun)
    {
        var sunShare = hasSun ? Maths.SmoothStep(-0.2f, 0.2f, -Vector3.Dot(toSun, camera.Forward)) : 0;
        return new(Maths.Normal(Vector3.Lerp(block.AmbientKey.AsVector3(), toSun, sunShare)), sunShare);
    }

    // Applies the effects that alter shading. The order of the values must match the constants in light.glsl.
    void SetLooks()
    {
        var volumes = Drawing.Volumes;
        var environment = volumes.Get<EnvironmentLook>();
        var tint = ColorSpace.ToLinear(environment.Tint.Value);
        for (var i = 0; i < 9; i++) block.SkyLight[i] = new(Ambient.Light.Coefficients[i] * tint, 0);
        block.SkyLight[0] += new Vector4(ColorSpace.ToLinear(environment.Add.Value), 0);

        var look = volumes.Get<CharacterLook>();
        var shadow = volumes.Get<ShadowLook>();
        var flatSkin = volumes.Get<ToonOutline>().FlatSkin.Value;
        if (!look.Active && !shadow.Active && flatSkin == 0) return;
        keywords |= LightKeywords.Looks;
        static Vector4 Of(Param<Vector4> color, float multiplier, float w = 0) => new(ColorSpace.ToLinear(color.Value) * multiplier, w);
        ReadOnlySpan<Vector4> values =
        [
            Of(look.BaseTint, look.BaseMultiply.Value, flatSkin),
            new(look.IndirectMultiply.Value),
            Of(look.IndirectMin, 1),
            Of(look.MainLightColor, look.MainLightMultiply.Value),
            Of(look.OtherLightsColor, look.OtherLightsMultiply.Value),
            Of(look.SpecularTint, look.SpecularMultiply.Value),
            Of(look.ShadowTint, 1, look.ShadowStrength.Value * shadow.Strength.Value)
                * new Vector4(ColorSpace.ToLinear(shadow.Tint.Value), 1),
            Of(look.RimTint, look.RimMultiply.Value, look.RimWidth.Value),
            Of(look.MulColor, look.MulIntensity.Value),
            Of(look.LerpColor, 1, look.LerpUsage.Value),
        ];
        values.CopyTo(block.CharacterLook);
    }

    public static Light? FindMainLight()
    {
        foreach (var light in Light.All)
            if (light is { Intensity: > 0, Kind: LightKind.Directional }) return light;
        return null;
    }

    // Returns the main light. Keeps the nearest of the others, sorted in the order of the shader's loops: directional, spot, point.
    Light? SelectLights(Vector3 cameraPosition)
    {
        additionalLights.Clear();
        var sun = FindMainLight();
        foreach (var light in Light.All)
            if (light.Intensity > 0 && light != sun) additionalLights.Add(light);
        var lights = CollectionsMarshal.AsSpan(additionalLights);
        if (sortKeys.Length < lights.Length) sortKeys = new (int, float)[lights.Length];
        var keys = sortKeys.AsSpan(0, lights.Length);
        for (var i = 0; i < lights.Length; i++) keys[i] = (0, Distance(lights[i], cameraPosition));
        keys.Sort(lights);
        var count = Math.Min(lights.Length, LightBlock.MaxLights - 1);
        for (var i = 0; i < count; i++) keys[i].Loop = lights[i].Kind switch { LightKind.Directional => 0, LightKind.Spot => 1, _ => 2 };
        keys[..count].Sort(lights[..count]);
        CollectionsMarshal.SetCount(additionalLights, count);
        return sun;
    }

    static float Distance(Light light, Vector3 position) =>
        light.Kind == LightKind.Directional ? -1 : Vector3.Distance(light.Transform.Position, position);

    BufferTexture SunShadow(Light? sun, Vector3 cameraPosition, float distance, Quality quality)
    {
        Sun = null;
        if (sun == null) return sunMaps.Unshadowed;
        Put(0, sun);
        if (!sun.CastsShadow || casters.Items.Count == 0) return sunMaps.Unshadowed;
        var map = sunMaps.Near(sun, casters, cameraPosition, distance, quality);
        Sun = (map.Shadowed, sun);
        shadowLights.Add((sun, map.Square.Side / map.Size));
        block.Cone[0].W = Math.Clamp(sun.ShadowStrength, 0, 1);
        block.ShadowParams[0] = new(map.Square.Side / map.Size, 1f / map.Size, TapSpacing(sun, quality),
            (map.Square.Far - map.Square.Near) / map.Square.Side);
        block.ToShadowMap[0] = ToMap(sun, map.Square);
        SetFarShadow(sun, map.Square, distance, quality);
        return map.Texture;
    }

    void SetFarShadow(Light sun, in ShadowSquare near, float distance, Quality quality)
    {
        wideCasters.GatherWide(casters, distance);
        if (wideCasters.Items.Count == 0) return;
        var map = sunMaps.Far(sun, wideCasters, quality);
        var (scale, offset) = near.To(map.Square);
        block.FarMapScale = new(scale, 0);
        block.FarMapOffset = new(offset, 0);
        block.FarShadowParams = new(map.Square.Side / map.Size, TapSpacing(sun, quality) / map.Size, 0, 0);
        Painter.Globals.Set("_FarShadowMap", map.Texture);
        keywords |= LightKeywords.Far;
    }

    static Matrix4x4 ToMap(Light sun, in ShadowSquare square) =>
        Matrix4x4.CreateFromQuaternion(Quaternion.Conjugate(sun.Transform.Rotation)) * square.LightToClip
            * Matrix4x4.CreateScale(0.5f) * Matrix4x4.CreateTranslation(0.5f, 0.5f, 0.5f);

    // The spacing of the filter taps, in texels. Hard shadows use 0 because they may share the soft shader variant.
    float TapSpacing(Light light, Quality quality)
    {
        if (light.Shadows != LightShadows.Soft || quality.ShadowTaps == 1) return 0;
        keywords |= LightKeywords.Soft;
        return 1.5f;
    }

    int SetAdditionalLights(Vector3 cameraPosition, float distance, Quality quality)
    {
        var pointLights = 0;
        var maps = 1;
        for (var i = 0; i < additionalLights.Count; i++)
        {
            var light = additionalLights[i];
            Put(i + 1, light);
            if (light.Kind == LightKind.Point) pointLights++;
            if (!light.CastsShadow || casters.Items.Count == 0 || maps == LightBlock.MaxShadows) continue;
            if (!lampMaps.TryGetValue(quality.ShadowMap, out var lamps)) lampMaps[quality.ShadowMap] = lamps = new(quality.ShadowMap);
            var layer = lamps.Get(light, casters, cameraPosition, distance, quality.AllAbove > 0, out var toMap, out var look);
            look.Z = TapSpacing(light, quality);
            block.ToShadowMap[maps] = toMap;
            block.ShadowParams[maps] = look;
            block.ShadowLayer[maps] = new(layer, LampMaps.Near, lamps.Widening, 0);
            block.Cone[i + 1].Z = maps++;
            block.Cone[i + 1].W = Math.Clamp(light.ShadowStrength, 0, 1);
            Painter.Globals.Set("_LampShadowMaps", lamps.Texture);
            keywords |= LightKeywords.LampShadows;
            shadowLights.Add((light, look.X));
        }
        return pointLights;
    }

    void Put(int index, Light light)
    {
        var directional = light.Kind == LightKind.Directional;
        block.Position[index] = new(light.Transform.Position, directional ? 0 : 1 / Math.Max(light.Range, 0.001f));
        block.Direction[index] = new(-light.Transform.Forward, light.Rim);
        var color = ColorSpace.ToLinear(new Vector3(light.Color.X, light.Color.Y, light.Color.Z)) * light.Intensity;
        var outer = MathF.Cos(Math.Clamp(light.OuterAngle, 0, 179) * Maths.Radians / 2);
        var inner = MathF.Cos(Math.Clamp(Math.Min(light.InnerAngle, light.OuterAngle), 0, 179) * Maths.Radians / 2);
        var factor = 1 / Math.Max(inner - outer, 0.001f);
        block.Cone[index] = new(factor, -outer * factor, 0, 0);
        var cookie = 0f;
        if (light.Cookie is { } picture && light.Kind != LightKind.Point)
        {
            cookies.Put(index, picture);
            keywords |= LightKeywords.Cookies;
            cookie = directional
                ? Math.Max(light.CookieSize, 0.01f)
                : 2 * MathF.Tan(Math.Clamp(light.OuterAngle, 1, 178) * Maths.Radians / 2);
        }
        block.Color[index] = new(color, cookie);
    }
}
