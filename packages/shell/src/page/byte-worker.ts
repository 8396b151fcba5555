// Takes in the pushes with much data beside the page's own thread, which has to draw them.

import { deliveredText } from './delivered-text.ts';

/** The host finds the worker by this name, which nobody else knows. */
export function startByteWorker(
  name: string,
  onReady: () => void,
  onPackets: (packets: Uint8Array) => void,
): void {
  const source = `shellDeliver = (delivered) => {
    const packets = Uint8Array.fromBase64((${deliveredText})(delivered));
    postMessage(packets, [packets.buffer]);
  };
  postMessage(undefined);`;
  const address = URL.createObjectURL(new Blob([source]));
  const worker = new Worker(address, { name });
  worker.onmessage = ({ data }: MessageEvent<Uint8Array | undefined>) => {
    if (data) onPackets(data);
    else {
      URL.revokeObjectURL(address);
      onReady();
    }
  };
}
