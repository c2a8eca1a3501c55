namespace Zarn;

/// <summary>A process-wide service, created at its first use.</summary>
public abstract class Singleton<T> where T : Singleton<T>, new()
{
    public static T Get { get; } = new();
}
