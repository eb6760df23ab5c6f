/** A port for a server that restarts at the same address. The system gives ports of this range to nobody else meanwhile. */
export const ownPort = (): number => 20_000 + (process.pid % 10_000);
