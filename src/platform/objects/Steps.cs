namespace Tovix.Platform;

// A component takes part in a step of the frame by implementing its interface; Loop.Step shows their order.

public interface IFixedUpdate { void FixedUpdate(float seconds); }
public interface IUpdate { void Update(in Frame frame); }
public interface IAnimate { void Animate(in Frame frame); }
public interface ILateUpdate { void LateUpdate(in Frame frame); }
public interface ISolve { void Solve(in Frame frame); }
public interface ISettle { void Settle(in Frame frame); }
