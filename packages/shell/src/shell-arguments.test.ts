/*
 * Checks how a start's arguments are divided between shell and application, and that a renewed
 * start keeps the folder but drops the link.
 */
import { resolve } from 'node:path';
import { expect, it } from 'vitest';
import { argumentsToStartAgain, readShellArguments } from './shell-arguments.ts';

it('takes its own arguments out, and none that stands behind "--", where addresses from outside do', () => {
  expect(readShellArguments(['--headless', 'a', '--', 'app://x', '--user-data-dir=/elsewhere'])).toEqual({
    userDataFolder: undefined,
    headless: true,
    developerPort: undefined,
    rest: ['a', 'app://x', '--user-data-dir=/elsewhere'],
  });
});

// The folder is made absolute when it is read, so the expectation resolves '/own' as well: on
// Windows that adds a drive.
it('starts again in the same folder, without the link that it was given', () => {
  const args = readShellArguments(['--user-data-dir=/own', 'app://x']);
  expect(argumentsToStartAgain(args)).toEqual(['--user-data-dir', resolve('/own')]);
});
