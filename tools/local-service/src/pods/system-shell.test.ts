/*
 * Checks where the Windows shell is looked up and how it is started, and which terminal titles
 * count as the bare path of a program.
 */
import { expect, test } from 'vitest';
import { PROGRAM_PATH, systemShell } from './system-shell.ts';

test('on Windows it is the one of the system, wherever that lies, and scripts run in it', () => {
  // Platform and environment are handed in, so this holds on other systems too.
  expect(systemShell('win32', { SystemRoot: 'D:\\WINDOWS' })).toEqual({
    command: 'D:\\WINDOWS\\System32\\WindowsPowerShell\\v1.0\\powershell.exe',
    args: expect.arrayContaining(['-ExecutionPolicy', 'RemoteSigned']),
  });
});

test.each([
  ['C:\\WINDOWS\\System32\\WindowsPowerShell\\v1.0\\powershell.exe', true],
  ['Administrator: C:\\Windows\\system32\\cmd.exe', true],
  ['npm test', false],
  ['notes.txt - C:\\work', false],
])('%s as the title of a terminal: the path of a program is %s', (title, expected) => {
  expect(PROGRAM_PATH.test(title)).toBe(expected);
});
