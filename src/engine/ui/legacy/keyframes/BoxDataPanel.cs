using System.Globalization;
using System.Numerics;
using Tovix.Platform;
using Tovix3;
using Tovix3.Native;

namespace RuruzAdi;

/// <summary>A row of the channel panel: the channel's value, a lock that holds it, and a button that keys it.</summary>
public sealed class BoxDataPanel : BaseSimpleView
{
    const int Decimals = 4;

    /// <summary>The channel's value when it was last shown; null while the field shows something else.</summary>
    float? shown;
    float? held;

    /// <summary>0 to 2 for the position, 3 to 5 for the angles and 6 to 8 for the scale.</summary>
    public int property { get; set; }
    public string caption { get; set; } = "";
    public string propertyName { get; private set; } = "";
    public AnimationNode? node { get; private set; }
    public TextInput filed { get; private set; } = null!;
    public Toggle toggle { get; private set; } = null!;

    int Axis => property % 3;
    bool IsAngle => property / 3 == 1;

    protected override void Init()
    {
        rect.Line(caption, cells: 1);
        filed = rect.Field("", cells: 2).Slim();
        filed.Content = TextContent.Decimal;
        filed.Ended += _ => SetPropertyValue();
        toggle = rect.Toggle("锁定").Slim();
        toggle.Changed += isOn => held = isOn && AnimModel.Instance.animTarget is { } target ? Read(target)[Axis] : null;
        rect.Button("K").Slim().Clicked += OnClickKey;
    }

    public void InitData(AnimationNode? n, string key)
    {
        node = n;
        propertyName = key;
    }

    public void ClearData()
    {
        toggle.IsOn = false;
        Show(null);
    }

    public void OnClickKey()
    {
        if (node != null) EventManager.Post<Component>(AnimateEvent.ADD_CURVE, this);
    }

    /// <summary>Writes the typed value to the target, unless the channel is locked or the value is not a finite number.</summary>
    public void SetPropertyValue()
    {
        shown = null;
        if (held != null || AnimModel.Instance.animTarget is not { } target || Text.Number(filed.Text) is not { } value) return;
        EngineChangeCom.Get.Report();
        if (target.Get<IKCtrl>() is { } handle) handle.ikCore.OnTransform(target, (ChannelAxis)property);
        Write(target, value);
    }

    /// <summary>Enforces the lock and shows the current value.</summary>
    public void UpdateProperty(Transform? target)
    {
        if (filed.IsEdited) return;
        if (target != null && held is { } value && !IsAt(target, value)) Write(target, value);
        var current = target == null ? (float?)null : Read(target)[Axis];
        if (current != shown) Show(current);
    }

    // Angles do not read back exactly, and rewriting them in every frame would keep the view redrawing.
    bool IsAt(Transform target, float value) =>
        IsAngle ? Math.Abs(MathF.IEEERemainder(Read(target)[Axis] - value, 360)) < 1e-3f : Read(target)[Axis] == value;

    void Show(float? value)
    {
        shown = value;
        // Adding zero turns a negative zero into a positive one.
        filed.SetSilently(value is { } number ? (MathF.Round(number, Decimals) + 0).ToString("0.####", CultureInfo.InvariantCulture) : "");
    }

    Vector3 Read(Transform target) => property < 3 ? target.LocalPosition : IsAngle ? target.LocalEuler : target.LocalScale;

    void Write(Transform target, float value)
    {
        ObjSelectCom.Get.stopOpt = true;
        var vector = IsAngle ? ExtTransform.GetInspectorRotationValue(target) : Read(target);
        vector[Axis] = value;
        if (property < 3) target.LocalPosition = vector;
        else if (IsAngle) target.LocalEuler = vector;
        else target.LocalScale = vector;
    }
}
