namespace Zarn;

/// <summary>The axes into which a rotation turns the world's axes.</summary>
static class RotationAxes
{
    extension(Quaternion rotation)
    {
        public Vector3 Right => Vector3.Transform(Vector3.UnitX, rotation);
        public Vector3 Up => Vector3.Transform(Vector3.UnitY, rotation);
        public Vector3 Look => Vector3.Transform(Vector3.UnitZ, rotation);

        public Vector3 GetAxis(int index) => index switch { 0 => rotation.Right, 1 => rotation.Up, _ => rotation.Look };
    }

    /// <summary>A counterclockwise rotation in the screen plane.</summary>
    public static Quaternion OnScreen(float degrees) => Maths.AngleAxis(degrees, Vector3.UnitZ);
}
