// The page's end of its own connection for the byte channels. A worker holds it: the page's thread has to draw.

import { LAYER_CALL } from './page-start.ts';

/**
 * The worker's messages: that the line is open, what came over it, that it broke after so many deliveries, or that a
 * file of this request can't be read.
 */
type Heard = 'open' | ArrayBuffer | number | { readonly unread: number; readonly why: string };

interface Request {
  readonly id: number;
  readonly packet: Blob;
}

export interface ByteLine {
  readonly isOpen: boolean;
  send(id: number, packet: Blob): void;
}

interface Listeners {
  onPackets(packets: Uint8Array): void;
  /** The request was not sent. */
  onUnread(id: number, why: string): void;
  onBroken(): void;
}

export function openByteLine(
  address: string,
  sendToLayer: (kind: string, text: string) => void,
  { onPackets, onUnread, onBroken }: Listeners,
): ByteLine {
  let isOpen = false;
  const source = URL.createObjectURL(new Blob([`(${listen})(${JSON.stringify(address)})`]));
  const worker = new Worker(source);
  worker.onmessage = ({ data }: MessageEvent<Heard>) => {
    if (data instanceof ArrayBuffer) onPackets(new Uint8Array(data));
    else if (data === 'open') {
      isOpen = true;
      sendToLayer(LAYER_CALL.byteLineOpen, '');
    } else if (typeof data === 'object') onUnread(data.unread, data.why);
    else {
      isOpen = false;
      sendToLayer(LAYER_CALL.byteLineBroken, String(data));
      onBroken();
    }
  };
  return {
    get isOpen() {
      return isOpen;
    },
    send: (id, packet) => worker.postMessage({ id, packet } satisfies Request),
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

  const pieceBytes = 256 * 1024;
  const sendInPieces = async ({ id, packet }: Request) => {
    // As a whole first: half a packet would spoil the next one.
    const bytes = await packet
      .arrayBuffer()
      .catch((failure: Error) => say({ unread: id, why: failure.message }));
    if (!bytes) return;
    for (let start = 0; start < bytes.byteLength; start += pieceBytes) {
      // What came meanwhile is confirmed in between.
      while (line.bufferedAmount > 4 * pieceBytes && line.readyState === WebSocket.OPEN) {
        await new Promise((resolve) => setTimeout(resolve, 1));
      }
      line.send(new Uint8Array(bytes, start, Math.min(pieceBytes, bytes.byteLength - start)));
    }
  };
  let sent = Promise.resolve();
  self.onmessage = ({ data }: MessageEvent<Request>) => {
    sent = sent.then(() => sendInPieces(data));
  };
}
