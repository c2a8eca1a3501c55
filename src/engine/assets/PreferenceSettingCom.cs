using Tovix.Platform;
using Tovix3.Tools;
using VuVOD;
using static Tovix3.EditCreateSettings.Types;

namespace Tovix3;

/// <summary>Persistent preferences for new objects: whether they are placed with the pointer, selected and framed.</summary>
public sealed class PreferenceSettingCom : ComSingleton<PreferenceSettingCom>
{
    const string Key = "newSetType_ByPreferenceSetting";

    static int newSetType;

    /// <summary>A bit mask in which bit n is the <see cref="CreateSetType"/> with value n.</summary>
    public static int NewSetType => newSetType;

    public static bool isSkewing { get; set; }
    public static bool isAutoBox { get; set; }
    public static bool isAutoSelect { get; set; }
    /// <summary>Whether a new object follows the pointer over the grid until it is dropped.</summary>
    public static bool isAlignGrid { get; set; }

    protected override void Created()
    {
        On<EditCreateSettings>(Method.EditCreateSettings, Edit);
        Apply(Prefs.Get(Key, 0));
    }

    static void Edit(EditCreateSettings request)
    {
        switch (request.OperType)
        {
            case OperType.GetData:
                request.OptValue = newSetType;
                ProtocalTools.SendProtocal(Method.EditCreateSettings, request);
                break;
            case OperType.SetData:
                Apply(request.OptValue);
                Prefs.Set(Key, newSetType);   // saved at once, so that it survives a crash
                break;
        }
    }

    static void Apply(int settings)
    {
        newSetType = settings;
        isSkewing = Has(CreateSetType.Skewing);
        isAutoBox = Has(CreateSetType.AutoBox);
        isAutoSelect = Has(CreateSetType.AutoSelect);
        isAlignGrid = Has(CreateSetType.AlignGrid);
    }

    static bool Has(CreateSetType setting) => TovixUtils.IsComBit(newSetType, (int)setting);
}
