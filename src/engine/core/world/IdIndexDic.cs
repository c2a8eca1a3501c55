namespace Tovix3;

/// <summary>Allocates small ids, separately for each category, always the lowest free one.</summary>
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

    /// <summary>Reserves an id that was assigned elsewhere, for example in a saved file.</summary>
    public void AddId(int id, int category = 0)
    {
        if (!TryAddId(id, category)) Tovix.Platform.Log.Info("已存在ID: " + id);
    }

    /// <summary>Returns false if the id is already in use.</summary>
    public bool TryAddId(int id, int category = 0) => Used(category).Add(id);

    public void RemoveId(int id, int category = 0) => Used(category).Remove(id);

    HashSet<int> Used(int category) => dic.TryGetValue(category, out var used) ? used : dic[category] = [];
}
