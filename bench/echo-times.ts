// How long a key takes from its press to its echo on the screen. Runs inside of any page.

/**
 * Presses a key so many times in the terminal that has the focus, and gives the milliseconds of each. Pages get its
 * source text, so it can use nothing outside itself.
 */
export async function echoTimes(count: number): Promise<number[]> {
  const input = document.activeElement as HTMLTextAreaElement;
  const rows = input.closest('.xterm')!.querySelector('.xterm-rows')!;
  const echoes = () => rows.textContent!.split('%').length - 1;
  const times: number[] = [];
  for (let press = 0; press < count; press++) {
    // At any moment between two frames, like a real key.
    await new Promise((resolve) => setTimeout(resolve, 40 + Math.random() * 34));
    const before = echoes();
    const start = performance.now();
    input.dispatchEvent(new KeyboardEvent('keypress', { charCode: 37, keyCode: 37, bubbles: true }));
    await new Promise<void>((resolve) => {
      // The emulator changes its rows while a frame is made, which is painted right after that.
      const observer = new MutationObserver(() => {
        if (echoes() <= before) return;
        observer.disconnect();
        resolve();
      });
      observer.observe(rows, { childList: true, characterData: true, subtree: true });
    });
    times.push(performance.now() - start);
  }
  return times;
}
