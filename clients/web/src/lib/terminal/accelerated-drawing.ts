// Lets the graphics processor draw a terminal, where there is one.

import { WebglAddon } from '@xterm/addon-webgl';
import type { Terminal } from '@xterm/xterm';

/** Browsers draw in software where there is no graphics processor: many times slower than the emulator by itself. */
const SOFTWARE = /swiftshader|llvmpipe|softpipe|software|basic render/i;

let hasGraphicsProcessor: boolean | undefined;

function findGraphicsProcessor(): boolean {
  const context = document
    .createElement('canvas')
    .getContext('webgl2', { failIfMajorPerformanceCaveat: true });
  if (!context) return false;
  const details = context.getExtension('WEBGL_debug_renderer_info');
  const name = details ? String(context.getParameter(details.UNMASKED_RENDERER_WEBGL)) : '';
  context.getExtension('WEBGL_lose_context')?.loseContext();
  return !SOFTWARE.test(name);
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
