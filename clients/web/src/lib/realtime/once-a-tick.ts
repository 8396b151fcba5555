// Hooks read the state caches through this: whatever is derived from a cache is derived once for every tick of its
// store, however many components ask, and stays the same object until then.

export function onceATick<Value>(readTick: () => number, derive: () => Value): () => Value {
  let last: { tick: number; value: Value } | undefined;
  return () => {
    const tick = readTick();
    if (last?.tick !== tick) last = { tick, value: derive() };
    return last.value;
  };
}
