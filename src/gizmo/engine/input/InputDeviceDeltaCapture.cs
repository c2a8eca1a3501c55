namespace Zarn;

/// <summary>The offset of a device's pointer from a fixed origin, in pixels.</summary>
public sealed class InputDeviceDeltaCapture(int id, Vector3 origin)
{
    public int Id => id;
    public Vector3 Origin => origin;
    public Vector3 Delta { get; private set; }

    public void Update(Vector3 devicePosition) => Delta = devicePosition - origin;
}
