/*
 * Opens a row of scene tools in row 2 of the bottom bar and saves the scene through SelfMadeStore.
 * Names entered under valueKey are only remembered in fields; a later click under subEventKey
 * sends the remembered name in a SceneOperation. A name therefore has to arrive before the click
 * that uses it.
 */
using Tovix3;
using static Tovix3.SceneOperation.Types;

namespace RuruzAdi;

/// <summary>
/// Stores the whole scene as a self-made scene. It also turns requests for named scenes into commands, but no row offers those yet.
/// </summary>
public sealed class BottomMenuSceneMakerInfo : Menu
{
    public static readonly ClickKey<string> evtKey = new("BOTTOMMENU_SCENE_MAKER_EVENT");
    public static readonly ClickKey<string> subEventKey = new("BOTTOMMENU_SCENE_MAKER_SUB_EVENT");
    static readonly TextKey<string> valueKey = new("BOTTOMMENU_SCENE_MAKER_VALUE");

    string newSceneName = "";
    string loadSceneName = "";
    string saveSceneName = "";

    public BottomMenuSceneMakerInfo()
    {
        On(evtKey, "场景工具", static isOn => Bottom.Open(2, isOn, ToolRow));
        On(evtKey, "保存自制", static _ => SaveSelfMade());
        On(subEventKey, OnSubBtnClick);
        On(valueKey, "新建场景", name => newSceneName = name);
        On(valueKey, "保存场景", name => saveSceneName = name);
    }

    static ButtonParams[] ToolRow() => Row(evtKey, Toggle("加载场景").Disabled(), Push("保存场景").Disabled(), Push("保存自制").Enabled());

    static void SaveSelfMade() =>
        SelfMadeStore.Save(SaveTovixPose.Types.OperTarget.Scene, static succeeded => ShowFeedback(succeeded ? "保存场景 已完成！" : "保存场景 失败！"));

    void OnSubBtnClick(bool isOn, string path)
    {
        // The first part of the path picks the case. Switching on "scene/Room" remembers "Room",
        // and a later "加载" sends LoadScene with it; switching a scene off clears the name, after
        // which "加载" matches no case and sends nothing.
        switch (path.Split('/'))
        {
            case ["scene", var name, ..]: loadSceneName = isOn ? name : ""; break;
            case ["新建", ..]: SendOperation(OperType.NewScene, newSceneName); break;
            case ["加载", ..] when loadSceneName != "": SendOperation(OperType.LoadScene, loadSceneName); break;
            case ["保存", ..]: SendOperation(OperType.SaveScene, saveSceneName); break;
        }
    }

    static void SendOperation(OperType operation, string name) =>
        Send(Method.SceneOperation, new SceneOperation { OperType = operation, SceneName = name });
}
