using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// A shader together with values for its properties. Materials are shared between renderers; see <see cref="Renderer.Own"/>.
/// </summary>
public sealed class Material
{
    const string MainTransform = "_MainTransform";

    Shader? shader;
    long shaderVersion = Changes.Next();

    public Material(Shader? shader = null, string name = "")
    {
        this.shader = shader;
        Name = name;
    }

    /// <summary>Looks the shader up by name; see <see cref="Shader.Find(string)"/>.</summary>
    public Material(string shader, string name = "") : this(Shader.Find(shader), name) { }

    public string Name { get; set; }

    /// <summary>A material without a shader renders magenta.</summary>
    public Shader? Shader
    {
        get => shader;
        set
        {
            if (shader != value)
            {
                shader = value;
                shaderVersion = Changes.Next();
            }
        }
    }

    public Properties Properties { get; private init; } = new();

    /// <summary>The tiling of the main texture.</summary>
    public Vector2 MainScale
    {
        get => Properties.Has(MainTransform) ? new(Get<Vector4>(MainTransform).X, Get<Vector4>(MainTransform).Y) : Vector2.One;
        set => Set(MainTransform, new Vector4(value, MainOffset.X, MainOffset.Y));
    }

    public Vector2 MainOffset
    {
        get => new(Get<Vector4>(MainTransform).Z, Get<Vector4>(MainTransform).W);
        set => Set(MainTransform, new Vector4(MainScale, value.X, value.Y));
    }

    public long Version => Math.Max(shaderVersion, Properties.Version);

    public void Set(string name, float value) => Properties.Set(name, value);
    public void Set(string name, int value) => Properties.Set(name, value);
    public void Set(string name, bool value) => Properties.Set(name, value);
    public void Set(string name, Vector2 value) => Properties.Set(name, value);
    public void Set(string name, Vector3 value) => Properties.Set(name, value);
    public void Set(string name, Vector4 value) => Properties.Set(name, value);
    public void Set(string name, Matrix4x4 value) => Properties.Set(name, value);
    public void Set(string name, Texture? value) => Properties.Set(name, value);

    /// <summary>Returns the property's value, or the shader's default if it is not set.</summary>
    public T? Get<T>(string name)
    {
        var id = Properties.Id(name);
        var entry = Properties.Find(id) ?? shader?.Default(id);
        return entry is { } found ? Properties.Read<T>(found) : default;
    }

    public Material Copy() => new(shader, Name) { Properties = Properties.Copy() };

    public override string ToString() => $"{Name} ({shader?.Name ?? "no shader"})";
}
