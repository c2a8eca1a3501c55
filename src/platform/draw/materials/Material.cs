using System.Numerics;

namespace Tovix.Platform;

/// <summary>A shader with values for its properties. Materials are shared: see <see cref="Renderer.Own"/>.</summary>
public sealed class Material
{
    const string Place = "_MainPlace";

    Shader? shader;
    long shaderVersion = Changes.Next();

    public Material(Shader? shader = null, string name = "") => (this.shader, Name) = (shader, name);

    /// <summary>By the shader's name; see <see cref="Shader.Find"/>.</summary>
    public Material(string shader, string name = "") : this(Shader.Find(shader), name) { }

    public string Name { get; set; }

    /// <summary>Without one it draws magenta.</summary>
    public Shader? Shader
    {
        get => shader;
        set { if (shader != value) (shader, shaderVersion) = (value, Changes.Next()); }
    }

    public Properties Properties { get; private init; } = new();

    /// <summary>How often the main picture goes over the surface.</summary>
    public Vector2 MainScale
    {
        get => Properties.Has(Place) ? new(Get<Vector4>(Place).X, Get<Vector4>(Place).Y) : Vector2.One;
        set => Set(Place, new Vector4(value, MainOffset.X, MainOffset.Y));
    }

    public Vector2 MainOffset
    {
        get => new(Get<Vector4>(Place).Z, Get<Vector4>(Place).W);
        set => Set(Place, new Vector4(MainScale, value.X, value.Y));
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

    /// <summary>What is not set reads as the shader's default.</summary>
    public T? Get<T>(string name)
    {
        var id = Properties.Id(name);
        var entry = Properties.Find(id) ?? shader?.Default(id);
        return entry is { } found ? Properties.Read<T>(found) : default;
    }

    public Material Copy() => new(shader, Name) { Properties = Properties.Copy() };

    public override string ToString() => $"{Name} ({shader?.Name ?? "no shader"})";
}
