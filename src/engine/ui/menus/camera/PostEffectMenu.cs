using Google.Protobuf;
using Google.Protobuf.Reflection;
using Tovix3;

namespace RuruzAdi;

/// <summary>
/// Base of the menus that edit post effects from a table. Row 3 lists the entries, and an entry shows its controls from row 4 on. A
/// control names the field of the effect's message that it edits.
/// </summary>
public abstract class PostEffectMenu : Menu
{
    const string MasterField = "isOn";

    protected enum Kind { Switch, Slider, Decimal, ColorEdit }

    /// <param name="Fields">A switch sets all of them together.</param>
    protected sealed record Control(Kind Kind, string Label, string Parameter, string[] Fields);

    /// <summary>The controls of one combiner.</summary>
    protected sealed record Group(Control[] Controls, int Row = 4, string? Title = null);

    /// <param name="Effect">Null for an entry that is not available.</param>
    protected sealed record Entry(string Label, PostEffect? Effect = null, params Group[] Groups)
    {
        public IEnumerable<Control> Controls => Groups.SelectMany(static group => group.Controls);
    }

    protected PostEffectMenu(ClickKey<string> evtKey, ClickKey<string> subEvtKey, Entry[] entries)
    {
        On(evtKey, (isOn, label) =>
        {
            if (isOn) ReportClick(label);
            Bottom.Open(3, isOn, () => Row(subEvtKey, entries.Select(static entry => Branch(entry.Label).Disabled(entry.Effect == null))));
        });
        var available = Array.FindAll(entries, static entry => entry.Effect != null);
        foreach (var entry in available) On(subEvtKey, entry.Label, isOn => Open(entry, isOn));

        // Entries that edit the same effect share its master switch, which needs only one handler.
        var handled = new HashSet<object>();
        foreach (var entry in available)
            foreach (var control in entry.Controls)
                if (handled.Add(Tuple.Create(entry.Effect, control))) Handle(entry, control);
    }

    protected static Control Master { get; } = Switch("总开关", "总开关", MasterField);

    protected static Control Switch(string label, string parameter, params string[] fields) => new(Kind.Switch, label, parameter, fields);
    protected static Control Slider(string parameter, string field) => new(Kind.Slider, "", parameter, [field]);
    /// <summary>A slider whose position may have decimals, which another field holds.</summary>
    protected static Control Decimal(string parameter, string field, string exactField) =>
        new(Kind.Decimal, "", parameter, [field, exactField]);
    protected static Control ColorEdit(string parameter, string field) => new(Kind.ColorEdit, "编辑", parameter, [field]);

    /// <summary>The usual pair for a number: its switch and its value.</summary>
    protected static Control[] Setting(string label, string field, string switchSuffix = "开关") =>
        [Switch(label, label + switchSuffix, field), Slider(label, field)];

    static void Open(Entry entry, bool isOn)
    {
        if (isOn) ReportClick(entry.Label);
        foreach (var row in entry.Groups.GroupBy(static group => group.Row))
            Bottom.Open(row.Key, isOn, () => Combiners(entry.Effect!, row));
    }

    static BaseButtonCombine[]? Combiners(PostEffect effect, IEnumerable<Group> groups) =>
        effect.Read() is { } settings ? [.. groups.Select(group => Combiner(group, effect, settings))] : null;

    static BaseButtonCombine Combiner(Group group, PostEffect effect, IMessage settings)
    {
        var buttons = Array.ConvertAll(group.Controls, control => control.Kind switch
        {
            Kind.Switch => Toggle(control.Label, IsOn(settings, control.Fields[0])).Posts(effect.SwitchKey, control.Parameter),
            Kind.Slider => Value(Get<CameraVolumeSlider>(settings, control.Fields[0]).SValue, effect.InputKey, control.Parameter),
            Kind.Decimal => Number(ExactPosition(settings, control.Fields), 0, 100, effect.DecimalKey, control.Parameter),
            _ => Toggle(control.Label).Posts(effect.SwitchKey, control.Parameter),
        });
        return group.Title == null ? Many(buttons) : Triple(group.Title, buttons);
    }

    static void Handle(Entry entry, Control control)
    {
        var effect = entry.Effect!;
        var field = control.Fields[0];
        switch (control.Kind)
        {
            case Kind.Switch:
                On(effect.SwitchKey, control.Parameter, isOn => effect.Change(settings =>
                {
                    if (isOn && control == Master && HasOnlyDefaults(settings)) EventManager.Tips("拖动数字即可调整效果");
                    SetOn(settings, control.Fields, isOn);
                }));
                break;
            case Kind.Slider:
                On(effect.InputKey, control.Parameter, value => Edit(entry, field, settings =>
                    Get<CameraVolumeSlider>(settings, field).SValue = value));
                break;
            case Kind.Decimal:
                On(effect.DecimalKey, control.Parameter, value => Edit(entry, field, settings =>
                {
                    Get<CameraVolumeSlider>(settings, field).SValue = (int)MathF.Round(value);
                    Accessor(settings, control.Fields[1]).SetValue(settings, value);
                }));
                goto case Kind.Slider;   // for those who post whole positions
            case Kind.ColorEdit:
                On(effect.SwitchKey, control.Parameter, isOn => ColorPick.Show(
                    isOn,
                    () => effect.Read() is { } settings ? Get<CameraVolumeColor>(settings, field).SColor : null,
                    picked => Edit(entry, field, settings => Get<CameraVolumeColor>(settings, field).SColor = picked)));
                break;
        }
    }

    /// <summary>Changes a value and turns on its switch and the master switch, without which the picture would not show it.</summary>
    static void Edit(Entry entry, string field, Action<IMessage> change) => entry.Effect!.Change(settings =>
    {
        change(settings);
        var ownSwitch = entry.Controls.First(control => control.Kind == Kind.Switch && control.Fields.Contains(field));
        SetOn(settings, [MasterField, .. ownSwitch.Fields], true);
    });

    static float ExactPosition(IMessage settings, string[] fields) =>
        Get<float>(settings, fields[1]) is not 0 and var exact ? exact : Get<CameraVolumeSlider>(settings, fields[0]).SValue;

    static IFieldAccessor Accessor(IMessage message, string field) => message.Descriptor.FindFieldByName(field).Accessor;

    static T Get<T>(IMessage message, string field) => (T)Accessor(message, field).GetValue(message);

    // A field is either a flag itself, or a slider or colour record whose flag has the same name as the master switch.
    static bool IsOn(IMessage settings, string field) =>
        Get<object>(settings, field) is IMessage record ? Get<bool>(record, MasterField) : Get<bool>(settings, field);

    /// <summary>Whether no value has been set. Most effects are invisible then.</summary>
    static bool HasOnlyDefaults(IMessage settings) => settings.Descriptor.Fields.InDeclarationOrder().All(
        field => field.Accessor.GetValue(settings) is not IMessage record || !Get<bool>(record, MasterField));

    static void SetOn(IMessage settings, string[] fields, bool isOn)
    {
        foreach (var field in fields)
        {
            if (Get<object>(settings, field) is IMessage record) Accessor(record, MasterField).SetValue(record, isOn);
            else Accessor(settings, field).SetValue(settings, isOn);
        }
    }
}
