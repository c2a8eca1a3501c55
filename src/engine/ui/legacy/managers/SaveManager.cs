namespace RuruzAdi;

/// <summary>Lets the loading go on when there is no user data. The program neither creates this manager nor writes such data.</summary>
public sealed class SaveManager : BaseManager
{
    public override void BindEvent() => this.Listen(SaveEvent.LOADING_SAVEDATA, ReadPlayerData);

    static void ReadPlayerData()
    {
        var path = PathTools.GetSavePath();
        if (File.Exists(path)) return;
        LogTools.Log(path);
        EventManager.Post(MainEvent.START_LOADING, LOADING_STEP.RESTORE);
    }
}
