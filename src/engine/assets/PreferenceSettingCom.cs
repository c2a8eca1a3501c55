using Tovix.Platform;
using Tovix3.Tools;
using VuVOD;
using static Tovix3.EditCreateSettings.Types;

namespace Tovix3;

/// <summary>What happens to new objects: dragged to their place, selected, brought into the picture. Kept between runs.</summary>
public sealed class PreferenceSettingCom : ComSingleton<PreferenceSettingCom>
{
    const string Key = "newSetType_ByPreferenceSetting";

    static int newSetType;

    /// <summary>Bit n is the setting n of <see cref="CreateSetType"/>.</summary>
    public static int NewSetType => newSetType;

    public static bool isSkewing { get; set; }
    public static bool isAutoBox { get; set; }
    public static bool isAutoSelect { get; set; }
    /// <summary>A new object follows the pointer over the grid until it is put down.</summary>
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
                Prefs.Set(Key, newSetType);   // now, not at the end: a program that is killed has none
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
