namespace RuruzAdi;

/// <summary>Tells the user which numbers a field takes. Every field shows it when it refuses or limits a typed number.</summary>
static class RangeTip
{
    public static void Show(float min, float max) => EventManager.Tips((min, max) switch
    {
        (float.NegativeInfinity, _) => $"最大可输入 {max:0.##}",
        (_, float.PositiveInfinity) => $"最小可输入 {min:0.##}",
        _ => $"可输入 {min:0.##} 到 {max:0.##} 之间的数值",
    });
}
