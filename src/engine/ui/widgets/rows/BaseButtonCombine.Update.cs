using Tovix.Platform;

namespace RuruzAdi;

// Updating a combiner in place. Combiners of one class come from one template, so their parts correspond by position.
public abstract partial class BaseButtonCombine
{
    public CommonButton[] GetButtons() => [.. Object.AllBelow<CommonButton>(hidden: true)];

    /// <summary>The texts that the combiner shows outside its buttons, such as its title.</summary>
    public string[] GetTexts() => [.. PartsOutsideButtons<Label>().Select(static label => label.Text)];

    internal virtual bool Matches(BaseButtonCombine other)
    {
        var buttons = GetButtons();
        var others = other.GetButtons();
        return GetType() == other.GetType()
            && buttons.Length == others.Length
            && buttons.Zip(others).All(static pair => pair.First.Matches(pair.Second.Record));
    }

    /// <summary>Takes over the texts and button states of a matching combiner.</summary>
    internal void CopyContent(BaseButtonCombine source, Action<CommonButton, ButtonParams> update)
    {
        foreach (var (button, fresh) in GetButtons().Zip(source.GetButtons()))
            if (fresh.button != null) update(button, fresh.Record with { buttonViews = fresh.button.buttonViews });

        var inputs = PartsOutsideButtons<TextInput>();
        foreach (var (label, fresh) in PartsOutsideButtons<Label>().Zip(source.PartsOutsideButtons<Label>()))
            if (!inputs.Exists(input => input.View == label)) label.Text = fresh.Text;

        foreach (var (input, fresh) in inputs.Zip(source.PartsOutsideButtons<TextInput>()))
        {
            input.Follow(fresh.Text);
            input.Enabled = fresh.Enabled;
        }
    }

    List<T> PartsOutsideButtons<T>() where T : Component =>
        [.. Object.AllBelow<T>(hidden: true).Where(static part => part.Object.Above<CommonButton>() == null)];
}
