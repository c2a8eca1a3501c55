using System.Globalization;

namespace RuruzAdi;

/// <summary>Reads the configuration tables of <see cref="DataModel"/>: JSON arrays of records. Failures are only logged.</summary>
public static class DataManager
{
    /// <summary>The records by their field "part_id". After an error the result holds the records before it.</summary>
    public static Dictionary<int, T> GetDataDict<T>(string table) =>
        GetDataDict<int, T>(table, "part_id", static text => int.Parse(text, CultureInfo.InvariantCulture));

    /// <summary>The records by the text of a field. After an error the result holds the records before it.</summary>
    public static Dictionary<string, T> GetDataDict<T>(string table, string keyField) =>
        GetDataDict<string, T>(table, keyField, static text => text);

    public static List<T> GetDataList<T>(string table) => GetDataListWithData<T>(DataModel.Instance.GetConfigWithName(table));

    public static List<T> GetDataListWithData<T>(string json)
    {
        try { return JsonTools.JsonToClass<List<T>>(json) ?? []; }
        catch (Exception e)
        {
            LogTools.LogError(e, e.Message);
            return [];
        }
    }

    static Dictionary<TKey, T> GetDataDict<TKey, T>(string table, string keyField, Func<string, TKey> parseKey) where TKey : notnull
    {
        Dictionary<TKey, T> map = [];
        try
        {
            var records = JsonTools.JsonToClass<List<T>>(DataModel.Instance.GetConfigWithName(table))
                ?? throw new FormatException("The table is no list of records");
            var key = typeof(T).GetField(keyField) ?? throw new FormatException($"The records have no field {keyField}");
            foreach (var record in records)
            {
                var value = (record == null ? null : key.GetValue(record)) ?? throw new FormatException($"A record has no {keyField}");
                map.Add(parseKey(Convert.ToString(value, CultureInfo.InvariantCulture)!), record);
            }
        }
        catch (Exception e)
        {
            LogTools.LogError(e, "配置表加载出错:" + table);
        }
        return map;
    }
}
