// The page's end of the channels. Runs beside the page's own code, but only the bridge script gets hold of it; the way
// to the host leads through the shell's layer, which the page can't see.

import { joinPieces, type Message, pack, packWithFiles, unpack } from '../packets.ts';
import type { BridgeScript, EndSubscription, PageChannels } from '../page-channels.ts';
import { openByteLine } from './byte-line.ts';
import { type BridgeStart, HELLO, isOurPage, LAYER_CALL } from './page-start.ts';

interface Waiting {
  resolve(value: unknown): void;
  reject(failure: Error): void;
}

export function runBridge(start: BridgeStart, bridge: BridgeScript): void {
  if (!isOurPage(start)) return;
  document.currentScript?.remove();
  const sendToLayer = connectToLayer(start);
  // A page of ours opens no windows by itself: the host decides what becomes of the address.
  window.open = (url) => {
    if (url) sendToLayer(LAYER_CALL.newWindow, new URL(url, location.href).href);
    return null;
  };
  bridge(openChannels(start, sendToLayer));
}

/** At the very first page of a window the layer may come after the bridge: what is sent until then waits. */
function connectToLayer(start: BridgeStart): (kind: string, text: string) => void {
  const dispatch = (detail: string) => document.dispatchEvent(new CustomEvent(start.toLayer, { detail }));
  let waiting: string[] | undefined = [];
  document.addEventListener(start.toBridge, (event) => {
    if ((event as CustomEvent<string>).detail !== HELLO) return;
    const texts = waiting ?? [];
    waiting = undefined;
    for (const text of texts) dispatch(text);
  });
  dispatch(HELLO);
  return (kind, text) => {
    if (waiting) waiting.push(kind + text);
    else dispatch(kind + text);
  };
}

function openChannels(start: BridgeStart, sendToLayer: (kind: string, text: string) => void): PageChannels {
  const waiting = new Map<number, Waiting>();
  const listeners = new Map<string, Set<(payload: unknown) => void>>();
  const answers = new Map(Object.entries(start.reads));
  let lastRequest = 0;
  let unsent: Uint8Array[] = [];
  /** Went over the byte line and have no answer yet. */
  const onLine = new Set<number>();

  const sendUnsent = () => {
    const pieces = unsent;
    unsent = [];
    sendToLayer(LAYER_CALL.packets, joinPieces(pieces).toBase64());
  };

  const receive = (message: Message) => {
    if (message[0] === 'push') {
      const [, channel, payload] = message;
      for (const listener of [...(listeners.get(channel) ?? [])]) callListener(listener, payload);
      return;
    }
    const [kind, id, outcome] = message;
    const request = waiting.get(id);
    waiting.delete(id);
    onLine.delete(id);
    if (kind === 'result') request?.resolve(outcome);
    else request?.reject(new Error(outcome as string));
  };

  const receiveAll = (packets: Uint8Array) => {
    for (const message of unpack(packets)) receive(message);
  };

  document.addEventListener(start.toBridge, (event) => {
    const text = (event as CustomEvent<string>).detail;
    if (text !== HELLO) receiveAll(Uint8Array.fromBase64(text));
  });
  const byteLine = start.byteLine
    ? openByteLine(start.byteLine, sendToLayer, {
        onPackets: receiveAll,
        onUnread: (id, why) => receive(['failure', id, why]),
        // The host may have received them: sending them again could run them twice.
        onBroken: () => {
          for (const id of onLine)
            receive(['failure', id, 'The connection broke on the way. Please try again.']);
        },
      })
    : undefined;

  /** Files are read in a worker, off the page's thread. */
  const sendInBulk = async (id: number, packet: Blob) => {
    if (byteLine?.isOpen) {
      onLine.add(id);
      byteLine.send(id, packet);
      return;
    }
    try {
      sendToLayer(LAYER_CALL.packets, new Uint8Array(await packet.arrayBuffer()).toBase64());
    } catch (failure) {
      receive(['failure', id, (failure as Error).message]);
    }
  };

  return {
    platform: start.platform,
    startArguments: start.startArguments,

    request: (channel, ...args) =>
      new Promise((resolve, reject) => {
        const id = ++lastRequest;
        if (start.byteChannels.includes(channel)) {
          const packet = new Blob(packWithFiles(['request', id, channel, args]));
          waiting.set(id, { resolve, reject });
          void sendInBulk(id, packet);
          return;
        }
        const pieces = pack(['request', id, channel, args]);
        waiting.set(id, { resolve, reject });
        // Everything that one turn of the page asks for goes out together.
        if (unsent.length === 0) queueMicrotask(sendUnsent);
        unsent.push(...pieces);
      }),

    onPush: (channel, listener): EndSubscription => {
      // A wrapper of its own lets the same function subscribe twice and end each subscription alone.
      const own = (payload: unknown) => listener(payload);
      const ofChannel = listeners.get(channel) ?? new Set();
      listeners.set(channel, ofChannel.add(own));
      return () => void ofChannel.delete(own);
    },

    readSync: (channel) => {
      const known = answers.get(channel);
      // Later the answer may be another one.
      if (answers.delete(channel)) return readAnswer(known);
      const request = new XMLHttpRequest();
      request.open('GET', start.syncAddress + encodeURIComponent(channel), false);
      request.send();
      if (request.status !== 200)
        throw new Error(`${channel}: ${request.responseText || 'the host gave no answer'}`);
      return readAnswer(request.responseText);
    },

    expose: (name, value) => {
      Object.defineProperty(window, name, { value, enumerable: true, writable: false, configurable: false });
    },
  };
}

/** A listener that throws must not keep the other listeners, or later messages, from being called. */
function callListener(listener: (payload: unknown) => void, payload: unknown): void {
  try {
    listener(payload);
  } catch (failure) {
    reportError(failure);
  }
}

function readAnswer(json: string | undefined): unknown {
  return json ? JSON.parse(json) : undefined;
}
