/*
 * Checks `machineFault` against a table of folders and machines, comparing a part of the message
 * or expecting none. "&" counts as a fault on Windows only.
 */
import { expect, it } from 'vitest';
import { machineFault } from './machine-faults.mjs';

it.each([
  { root: 'C:\\Users\\John Doe\\corvantile\\', platform: 'win32', arch: 'x64', fault: undefined },
  { root: 'C:\\R&D\\corvantile\\', platform: 'win32', arch: 'x64', fault: 'because of the "&"' },
  { root: 'C:\\corvantile\\', platform: 'win32', arch: 'arm64', fault: 'install the x64 one' },
  { root: '/Users/john/R&D/corvantile/', platform: 'darwin', arch: 'arm64', fault: undefined },
  { root: '/Users/john/C#/corvantile/', platform: 'darwin', arch: 'arm64', fault: 'because of the "#"' },
])(
  'says why the project in $root can or cannot be used on $platform $arch',
  ({ root, fault, ...machine }) => {
    // `machine` holds the row's platform and processor, which replace the default, `process`.
    const told = machineFault(root, machine);
    if (fault === undefined) expect(told).toBe(undefined);
    else expect(told).toContain(fault);
  },
);
