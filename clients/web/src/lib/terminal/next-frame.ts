// The window's next frame, or soon when it is hidden and draws none.

/** Calls back once, unless the function that it gives was called before. */
export function onNextFrame(callback: () => void): () => void {
  const hiddenTask = new AbortController();
  const cancel = () => {
    cancelAnimationFrame(frame);
    hiddenTask.abort();
    document.removeEventListener('visibilitychange', goOnWhileHidden);
  };
  const run = () => {
    cancel();
    callback();
  };
  const goOnWhileHidden = () => {
    if (!document.hidden) return;
    const { signal } = hiddenTask;
    // An aborted task rejects, which is what was wanted.
    scheduler.postTask(run, { priority: 'background', signal }).catch(() => {});
  };
  const frame = requestAnimationFrame(run);
  document.addEventListener('visibilitychange', goOnWhileHidden);
  goOnWhileHidden();
  return cancel;
}
