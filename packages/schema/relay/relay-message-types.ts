// The first byte of every frame on the relay's connection. README.md says what each carries.

export const MsgType = {
  Snapshot: 1,
  Output: 2,
  Input: 3,
  Resize: 4,
  Ping: 5,
  Pong: 6,
  Control: 7,
  RunnerDisconnected: 8,
  RunnerReconnected: 9,
  Resync: 10,
  AcpEvent: 11,
  AcpCommand: 12,
  AcpSnapshot: 13,
} as const;
export type MsgType = (typeof MsgType)[keyof typeof MsgType];
