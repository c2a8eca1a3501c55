namespace Tovix3;

/// <summary>Small running numbers, counted apart for each category; the lowest free one is given out first.</summary>
public sealed class IdIndexDic
{
    readonly Dictionary<int, HashSet<int>> dic = [];

    public int GetId(int category = 0)
    {
        var used = Used(category);
        var id = 0;
        while (!used.Add(id)) id++;
        return id;
    }

    /// <summary>For things that bring their number along.</summary>
    public void AddId(int id, int category = 0)
    {
        if (!TryAddId(id, category)) Tovix.Platform.Log.Info("已存在ID: " + id);
    }

    /// <summary>False when it is taken.</summary>
    public bool TryAddId(int id, int category = 0) => Used(category).Add(id);

    public void RemoveId(int id, int category = 0) => Used(category).Remove(id);

    HashSet<int> Used(int category) => dic.TryGetValue(category, out var used) ? used : dic[category] = [];
}
