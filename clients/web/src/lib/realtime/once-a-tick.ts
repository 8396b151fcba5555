// Memoizes values that hooks derive from the state caches: each is computed once for every tick of its store, however many
// components use it, and is the same object until the next tick.

export function onceATick<Value>(readTick: () => number, derive: () => Value): () => Value {
  let last: { tick: number; value: Value } | undefined;
  return () => {
    const tick = readTick();
    if (last?.tick !== tick) last = { tick, value: derive() };
    return last.value;
  };
}
