// The page's end of its own connection for the byte channels. A worker holds it: the page's thread has to draw.

import { LAYER_CALL } from './page-start.ts';

/** What the worker says: that the line is open, what came over it, or that it broke after so many deliveries. */
type Heard = 'open' | ArrayBuffer | number;

export function openByteLine(
  address: string,
  sendToLayer: (kind: string, text: string) => void,
  onPackets: (packets: Uint8Array) => void,
): void {
  const source = URL.createObjectURL(new Blob([`(${listen})(${JSON.stringify(address)})`]));
  const worker = new Worker(source);
  worker.onmessage = ({ data }: MessageEvent<Heard>) => {
    if (data instanceof ArrayBuffer) onPackets(new Uint8Array(data));
    else if (data === 'open') sendToLayer(LAYER_CALL.byteLineOpen, '');
    else sendToLayer(LAYER_CALL.byteLineBroken, String(data));
  };
}

/** Runs in the worker, to which its text is handed: it stands alone. */
function listen(address: string): void {
  const say = (heard: Heard, transfer: Transferable[] = []) => self.postMessage(heard, { transfer });
  const line = new WebSocket(address);
  line.binaryType = 'arraybuffer';
  let received = 0;
  line.onopen = () => {
    say('open');
    line.onclose = () => say(received);
  };
  line.onmessage = ({ data }: MessageEvent<ArrayBuffer>) => {
    received++;
    line.send('');
    say(data, [data]);
  };
}
