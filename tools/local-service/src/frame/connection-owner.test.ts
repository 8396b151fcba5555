/*
 * Checks both decisions on hand-made text in the form of the system's connection tables, so no
 * socket is opened. `end` builds one row, and each case joins the header with rows and passes port
 * numbers and user 1000. The header matches no port, since its column names parse to NaN.
 */
import { expect, test } from 'vitest';
import { hasOtherListener, isOwnersEnd } from './connection-owner.ts';

const HEAD =
  '  sl  local_address rem_address   st tx_queue rx_queue tr tm->when retrnsmt   uid  timeout inode';
const end = (from: string, to: string, user: number, inode: number) =>
  `   7: 0100007F:${from} 0100007F:${to} 01 00000000:00000000 00:00000000 00000000  ${user}        0 ${inode} 1 0 20 4`;
// The service's own end of the connection, which says nothing about the other one.
const ownEnd = end('24B8', 'C001', 1000, 41);

// The query runs from C001 to 24B8, so `ownEnd`, which runs the other way, must not count. The
// closed case has user 0 but inode 0, which makes its owner undefined and not root.
test.each([
  ['its own user', end('C001', '24B8', 1000, 42), true],
  ['root', end('C001', '24B8', 0, 42), true],
  ['another user', end('C001', '24B8', 1001, 42), false],
  ['another user who has closed it, so that no owner is listed', end('C001', '24B8', 0, 0), false],
  [
    'another user with the same port at another address',
    `${end('C001', '24B8', 1000, 42)}\n${end('C001', '24B8', 1001, 43)}`,
    false,
  ],
  ['an unknown owner', '', false],
])('a connection of %s', (_who, line, isAllowed) => {
  expect(isOwnersEnd([HEAD, ownEnd, line].join('\n'), { from: 0xc001, to: 0x24b8 }, 1000)).toBe(isAllowed);
});

test.each([
  ['its own user', end('24B8', '0000', 1000, 42), false],
  ['root', end('24B8', '0000', 0, 42), false],
  ['another user', end('24B8', '0000', 1001, 42), true],
  ['another user at another port', end('24B9', '0000', 1001, 42), false],
  ['another user only as a client', end('24B8', 'C001', 1001, 42), false],
])('a port at which %s listens', (_who, line, isOther) => {
  expect(hasOtherListener([HEAD, line].join('\n'), 0x24b8, 1000)).toBe(isOther);
});
