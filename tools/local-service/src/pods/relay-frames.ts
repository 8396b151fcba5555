// The relay's binary frames: one byte for the type, then the payload.

import type { MsgType } from '@corvantile/schema/relay-message-types.ts';

export interface TerminalSize {
  cols: number;
  rows: number;
}

export function encodeFrame(type: MsgType, payload: Uint8Array): Buffer {
  const frame = Buffer.allocUnsafe(1 + payload.length);
  frame[0] = type;
  frame.set(payload, 1);
  return frame;
}

export function encodeJsonFrame(type: MsgType, payload: unknown): Buffer {
  return encodeFrame(type, Buffer.from(JSON.stringify(payload)));
}

/** Columns and rows; undefined when the payload is none or names a size that no terminal has. */
export function decodeSize(payload: Buffer): TerminalSize | undefined {
  if (payload.length < 4) return undefined;
  const size = { cols: payload.readUInt16BE(0), rows: payload.readUInt16BE(2) };
  return size.cols > 0 && size.rows > 0 ? size : undefined;
}
