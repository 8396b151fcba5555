// The relay's frames: one byte that names the type, then the payload. Readers never trust what they are given.

import { MsgType } from '@corvantile/schema/relay-message-types.ts';

export function frame(type: number, payload: Uint8Array | string = ''): Uint8Array {
  if (typeof payload === 'string') {
    const bytes = Buffer.allocUnsafe(1 + Buffer.byteLength(payload));
    bytes[0] = type;
    bytes.write(payload, 1);
    return bytes;
  }
  const bytes = Buffer.allocUnsafe(1 + payload.byteLength);
  bytes[0] = type;
  bytes.set(payload, 1);
  return bytes;
}

export function resizeFrame(cols: number, rows: number): Uint8Array {
  return Uint8Array.of(MsgType.Resize, cols >> 8, cols & 0xff, rows >> 8, rows & 0xff);
}

/** What the relay says about the connection itself. */
export type ControlMessage =
  | {
      type: 'attached';
      /** Identifies the output stream whose bytes are counted; with another name the count began at 0 again. */
      stream: string;
      position: number;
      /** The output goes on where the last connection broke off; otherwise a snapshot follows. */
      resumed: boolean;
      /**
       * How many Input and AcpCommand frames of this client the program has received; absent when the relay doesn't
       * count them.
       */
      taken: number | undefined;
      cols: number;
      rows: number;
    }
  | { type: 'size'; cols: number; rows: number }
  | { type: 'ended' };

/** The message, or undefined when it is of an unknown type or malformed. */
export function readControl(payload: Buffer): ControlMessage | undefined {
  const value = jsonObject(payload.toString('utf8'));
  if (!value) return undefined;
  const { cols, rows } = value;
  const sized = isSize(cols) && isSize(rows);
  switch (value.type) {
    case 'attached': {
      const { stream, position, resumed, taken } = value;
      if (typeof stream !== 'string' || !Number.isSafeInteger(position) || (position as number) < 0)
        return undefined;
      if (!sized) return undefined;
      return {
        type: 'attached',
        stream,
        position: position as number,
        resumed: resumed === true,
        taken: Number.isSafeInteger(taken) ? (taken as number) : undefined,
        cols,
        rows,
      };
    }
    case 'size':
      return sized ? { type: 'size', cols, rows } : undefined;
    case 'ended':
      return { type: 'ended' };
    default:
      return undefined;
  }
}

/** Whether a terminal can have this many columns or rows. */
export function isSize(value: unknown): value is number {
  return Number.isInteger(value) && (value as number) > 0 && (value as number) <= 0xffff;
}

export function jsonObject(text: string): Record<string, unknown> | undefined {
  try {
    const value: unknown = JSON.parse(text);
    return typeof value === 'object' && value !== null && !Array.isArray(value)
      ? (value as Record<string, unknown>)
      : undefined;
  } catch {
    return undefined;
  }
}
