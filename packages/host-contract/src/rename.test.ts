/*
 * Tests both renames against a mocked `renameSync` and a pretended platform, so that refusals come
 * on demand and no file is touched.
 */
import * as fs from 'node:fs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { rename, renameSync } from './rename.ts';

vi.mock('node:fs', () => ({ renameSync: vi.fn() }));

const system = process.platform;
/**
 * Assigning to `process.platform` has no effect, hence the redefinition.
 */
const runOn = (platform: string) => Object.defineProperty(process, 'platform', { value: platform });
beforeEach(() => {
  vi.mocked(fs.renameSync).mockReset();
});
afterEach(() => runOn(system));

const refuse = (code: string) => () => {
  throw Object.assign(new Error(code), { code });
};

it.each([
  ['waits', rename],
  ['stops the process', renameSync],
])('on Windows it %s until another program has read the file', async (_how, tried) => {
  runOn('win32');
  // Each refusal holds for one call. The third call reaches the bare mock, which succeeds, so
  // three equal calls are expected.
  vi.mocked(fs.renameSync).mockImplementationOnce(refuse('EPERM')).mockImplementationOnce(refuse('EBUSY'));
  await tried('draft', 'file');
  expect(vi.mocked(fs.renameSync).mock.calls).toEqual(Array(3).fill(['draft', 'file']));
});

it.each([
  ['win32', 'ENOENT'],
  ['linux', 'EACCES'],
])('on %s, %s is reported at once', async (platform, code) => {
  // Each case fails one condition for another attempt: the code or the platform.
  runOn(platform);
  vi.mocked(fs.renameSync).mockImplementation(refuse(code));
  await expect(rename('draft', 'file')).rejects.toThrow(code);
  expect(fs.renameSync).toHaveBeenCalledOnce();
});
