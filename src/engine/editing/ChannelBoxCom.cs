using Tovix.Platform;
using VuVOD;

namespace Tovix3;

/// <summary>Numbers of the selected object, and their limits.</summary>
public sealed class ChannelBoxCom : ComSingleton<ChannelBoxCom>
{
    /// <summary>Takes over what a restored record says of a node and of the objects below it.</summary>
    public void AddOriginTranInfoToDic(Transform tran, TranInfo info) { }
}
