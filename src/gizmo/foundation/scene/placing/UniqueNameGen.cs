namespace Zarn;

public static class UniqueNameGen
{
    /// <summary>Returns the desired name or, if it is taken, that name with the first free number from 0 appended.</summary>
    public static string Generate(string desiredName, IEnumerable<string> existingNames)
    {
        var taken = existingNames.ToHashSet();
        var name = desiredName;
        for (var number = 0; taken.Contains(name); number++) name = desiredName + number;
        return name;
    }
}
