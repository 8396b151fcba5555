// The time left to answer a tripped circuit breaker.

/** As "28:30"; never below "0:00". */
export function timeLeft(startMs: number, timeoutMin: number, nowMs: number): string {
  const seconds = Math.max(0, Math.floor(timeoutMin * 60 - (nowMs - startMs) / 1000));
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;
}
