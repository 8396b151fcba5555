// Tests whose pods run the commands of a POSIX shell. Windows has none: it leaves them out, and `npm test` names them.
import { test } from 'vitest';

export const shellTest = test.skipIf(process.platform === 'win32');
