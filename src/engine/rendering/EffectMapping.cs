using System.Numerics;
using Google.Protobuf;
using Google.Protobuf.Reflection;
using Google.Protobuf.WellKnownTypes;
using Tovix.Platform;
using Type = System.Type;

namespace Tovix3.Tools;

/// <summary>
/// Maps the fields of one message type to the parameters of one effect. A slider position from 0 to 100 spans the parameter's range; if
/// the range has no maximum, the position is the value itself.
/// </summary>
sealed class EffectMapping
{
    const string IsOnField = "isOn";

    readonly record struct Row(IFieldAccessor Field, Func<VolumeEffect, Param> Param);

    readonly Func<Any, IMessage> unpack;
    readonly Func<IMessage> create;
    readonly IFieldAccessor isOn;
    readonly Row[] rows;
    readonly Action<VolumeEffect, IMessage>? read;
    readonly Action<VolumeEffect, IMessage>? write;

    EffectMapping(Type effect, Func<Any, IMessage> unpack, Func<IMessage> create, Row[] rows, Action<VolumeEffect, IMessage>? read,
        Action<VolumeEffect, IMessage>? write)
    {
        Effect = effect;
        this.unpack = unpack;
        this.create = create;
        this.rows = rows;
        this.read = read;
        this.write = write;
        isOn = create().Descriptor.FindFieldByName(IsOnField).Accessor;
    }

    public Type Effect { get; }

    public static EffectMapping Of<TEffect, TMessage>((string Field, Func<TEffect, Param> Param)[] rows)
        where TEffect : VolumeEffect where TMessage : IMessage<TMessage>, new() => Of<TEffect, TMessage>(rows, static (_, _) => { });

    /// <summary>
    /// <paramref name="read"/> and <paramref name="write"/> handle the fields that do not fit into a row. The effect is write-only when
    /// <paramref name="read"/> is null.
    /// </summary>
    public static EffectMapping Of<TEffect, TMessage>((string Field, Func<TEffect, Param> Param)[] rows, Action<TEffect, TMessage>? read,
        Action<TEffect, TMessage>? write = null)
        where TEffect : VolumeEffect where TMessage : IMessage<TMessage>, new()
    {
        var fields = new TMessage().Descriptor;
        return new(typeof(TEffect), static any => any.Unpack<TMessage>(), static () => new TMessage(),
            Array.ConvertAll(rows, r => new Row(fields.FindFieldByName(r.Field).Accessor, e => r.Param((TEffect)e))),
            read == null ? null : (e, m) => read((TEffect)e, (TMessage)m),
            write == null ? null : (e, m) => write((TEffect)e, (TMessage)m));
    }

    public IMessage Unpack(Any message) => unpack(message);

    public void Write(IMessage message, VolumeEffect effect)
    {
        effect.Active = (bool)isOn.GetValue(message);
        foreach (var row in rows) Write(row.Field.GetValue(message), row.Param(effect));
        write?.Invoke(effect, message);
    }

    /// <summary>Writes the message, taking the values of <paramref name="exact"/> for the fields that agree with it.</summary>
    public void Restore(IMessage message, VolumeEffect effect, VolumeEffect exact)
    {
        // Written in full first: only the message has the values of parameters that are switched off.
        Write(message, effect);
        if (ToMessage(exact) is not { } unedited) return;
        effect.MergeFrom(exact);
        if (message.Equals(unedited)) return;
        foreach (var row in rows)
            if (Equals(row.Field.GetValue(message), row.Field.GetValue(unedited))) row.Field.Clear(message);
        Write(message, effect);
    }

    public Any? Read(VolumeEffect effect) => ToMessage(effect) is { } message ? Any.Pack(message) : null;

    IMessage? ToMessage(VolumeEffect effect)
    {
        if (read == null) return null;
        var message = create();
        isOn.SetValue(message, effect.Active);
        foreach (var row in rows) row.Field.SetValue(message, Read(row.Param(effect)));
        read(effect, message);
        return message;
    }

    // A field that is missing from the message leaves its parameter unchanged.
    static void Write(object? record, Param param)
    {
        switch (record, param)
        {
            case (CameraVolumeSlider slider, Param<float> number):
                number.Override = slider.IsOn;
                number.Value = number.Max == float.MaxValue ? slider.SValue : TovixUtils.ToLerp(slider.SValue, number.Min, number.Max);
                break;
            case (CameraVolumeSlider slider, Param<int> count):
                count.Override = slider.IsOn;
                count.Value = (int)MathF.Round(TovixUtils.ToLerp(slider.SValue, count.Min, count.Max));
                break;
            case (CameraVolumeColor color, Param<Vector4> colorParam):
                colorParam.Override = color.IsOn;
                if (color.SColor != null) colorParam.Value = ProtocalTools.Color256ToColor(color.SColor);
                break;
        }
    }

    static IMessage Read(Param param) => param switch
    {
        Param<float> { Max: float.MaxValue } number =>
            new CameraVolumeSlider { IsOn = number.Override, SValue = TovixUtils.ToOneHundredInt(number.Value, 0, 100) },
        Param<float> number =>
            new CameraVolumeSlider { IsOn = number.Override, SValue = TovixUtils.ToOneHundredInt(number.Value, number.Min, number.Max) },
        Param<int> count =>
            new CameraVolumeSlider { IsOn = count.Override, SValue = TovixUtils.ToOneHundred(count.Value, count.Min, count.Max) },
        Param<Vector4> color => new CameraVolumeColor { IsOn = color.Override, SColor = ProtocalTools.Color32ToColor256(color.Value) },
        _ => throw new NotSupportedException($"No record carries a {param.GetType()}"),
    };
}
