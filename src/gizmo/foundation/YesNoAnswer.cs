namespace Zarn;

/// <summary>Collects the votes of an event's listeners. A single no is a veto.</summary>
public sealed class YesNoAnswer
{
    public bool HasYes { get; private set; }
    public bool HasNo { get; private set; }
    public bool HasOnlyYes => HasYes && !HasNo;

    public void Yes() => HasYes = true;
    public void No() => HasNo = true;

    /// <summary>Forgets all votes, so that a question which is asked in every frame can reuse its answer.</summary>
    internal YesNoAnswer Reset()
    {
        HasYes = HasNo = false;
        return this;
    }
}
