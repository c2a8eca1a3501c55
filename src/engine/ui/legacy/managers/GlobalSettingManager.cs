namespace RuruzAdi;

/// <summary>Steps through the older gizmo types. The program does not create it.</summary>
public sealed class GlobalSettingManager : BaseManager
{
    const int LastGizmoType = 3;

    public override void BindEvent() => this.Listen(SettingEvent.CHANGE_GIDZMO, OnChangeGidzmo);

    static void OnChangeGidzmo()
    {
        var settings = GlobalSettingModel.Instance;
        settings.gidzmoType = settings.gidzmoType >= LastGizmoType ? 1 : settings.gidzmoType + 1;
    }
}
