namespace Zarn;

/// <summary>Flying with the keyboard.</summary>
public sealed class CameraMoveSettings : Settings
{
    /// <summary>In units per second.</summary>
    public float MoveSpeed { get; set => Set(ref field, value, least: 0.1f); } = 6;
    public float AccelerationRate { get; set => Set(ref field, value, least: 0); } = 15;
}
