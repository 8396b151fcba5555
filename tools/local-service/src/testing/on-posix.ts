// For tests that type commands of a POSIX shell, send signals, or have a script in place of a program of the system.

import { it } from 'vitest';

/** On Windows the test is left out, and `npm test` says so. */
export const onPosix = it.skipIf(process.platform === 'win32');
