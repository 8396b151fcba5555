// Lets the graphics processor draw a terminal, where there is one.

import { WebglAddon } from '@xterm/addon-webgl';
import type { Terminal } from '@xterm/xterm';

/** Drawn in software, it would take many times what the emulator's own drawing takes. */
let hasGraphicsProcessor: boolean | undefined;

function findGraphicsProcessor(): boolean {
  const canvas = document.createElement('canvas');
  const context = canvas.getContext('webgl2', { failIfMajorPerformanceCaveat: true });
  context?.getExtension('WEBGL_lose_context')?.loseContext();
  return context !== null;
}

export function accelerateDrawing(emulator: Terminal): void {
  hasGraphicsProcessor ??= findGraphicsProcessor();
  if (!hasGraphicsProcessor) return;
  const addon = new WebglAddon();
  // The browser keeps a limited number of contexts and takes the oldest one away: that terminal draws by itself again.
  addon.onContextLoss(() => addon.dispose());
  try {
    emulator.loadAddon(addon);
  } catch (failure) {
    addon.dispose();
    console.warn('terminals are drawn without the graphics processor:', failure);
    hasGraphicsProcessor = false;
  }
}
