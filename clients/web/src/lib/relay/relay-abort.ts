// Giving up on a relay subscription that is still under way.

export function relayAbortError(): DOMException {
  return new DOMException('Relay subscription aborted', 'AbortError');
}

/** The outcome of `pending`, or a rejection as soon as the signal aborts; the work itself goes on. */
export async function waitForRelayWithAbort<Value>(
  pending: Promise<Value>,
  signal?: AbortSignal,
): Promise<Value> {
  if (!signal) return pending;
  const aborted = Promise.withResolvers<never>();
  const giveUp = () => aborted.reject(relayAbortError());
  if (signal.aborted) giveUp();
  else signal.addEventListener('abort', giveUp, { once: true });
  try {
    return await Promise.race([aborted.promise, pending]);
  } finally {
    signal.removeEventListener('abort', giveUp);
  }
}
