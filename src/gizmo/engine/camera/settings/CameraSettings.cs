/*
 * Holds one switch for camera input, which starts switched on.
 */
namespace Zarn;

public sealed class CameraSettings : Settings
{
    public bool CanProcessInput { get; set; } = true;
}
