using Tovix3;
using static Tovix3.EditCameraNode.Types;

namespace RuruzAdi;

/// <summary>
/// The row that edits a camera's clip planes, both as slider positions from 0 to 100. The camera menu and the assist tools each have one.
/// </summary>
sealed class ClipPlaneRow : Menu
{
    const float Min = 0;
    const float Max = 100;

    readonly int row;
    readonly NumberKey<string> inputKey;
    readonly ClickKey<string> crossKey;
    readonly CameraType role;
    readonly Func<ArchiveCamera?> camera;

    /// <param name="role">The role by which commands name the camera.</param>
    public ClipPlaneRow(int row, NumberKey<string> inputKey, ClickKey<string> crossKey, CameraType role, Func<ArchiveCamera?> camera)
    {
        this.row = row;
        this.inputKey = inputKey;
        this.crossKey = crossKey;
        this.role = role;
        this.camera = camera;
        // The planes never cross: the one that is edited pushes the other.
        On(inputKey, "近截面", near => Change(node => (near, Math.Max(node.Far, near))));
        On(inputKey, "远截面", far => Change(node => (Math.Min(node.Near, far), far)));
        On(crossKey, "重置", _ => Change(static _ => (Min, Max)));
    }

    public bool HasReset { get; init; }

    public void Open(bool isOn) => Bottom.Open(row, isOn, Planes);

    BaseButtonCombine[]? Planes()
    {
        if (camera()?.cameraNode is not { } node) return null;
        BaseButtonCombine[] planes = [Plane("近截面", node.Near), Plane("远截面", node.Far)];
        return HasReset ? [.. planes, Many(Push("重置").Posts(crossKey))] : planes;
    }

    BaseButtonCombine Plane(string label, float position) =>
        Triple(label, Unavailable("开关"), Number(position, Min, Max, inputKey, label), Unavailable("key"));

    ButtonParams Unavailable(string label) => Toggle(label).Disabled() with { newEvent = crossKey.Event };

    void Change(Func<CameraNode, (float Near, float Far)> planesOf)
    {
        if (camera()?.cameraNode is not { } node) return;
        var (near, far) = planesOf(node);
        if (near != node.Near) SetPlane(OperType.SetNearPlan, near);
        if (far != node.Far) SetPlane(OperType.SetFarPlan, far);
        BMCameraInfo.TellWhereToSee(node.CameraIndex);
    }

    void SetPlane(OperType plane, float position) => BMCameraInfo.Edit(camera(), role, new() { OperType = plane, OptValue = position });
}
