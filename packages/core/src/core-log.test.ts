import * as fs from 'node:fs';
import * as os from 'node:os';
import * as path from 'node:path';
import { afterAll, expect, it, vi } from 'vitest';
import { initLogger, logEvent } from './core-log.ts';

const folder = fs.mkdtempSync(path.join(os.tmpdir(), 'core-log-'));
afterAll(() => fs.rmSync(folder, { recursive: true }));
const current = () => fs.readFileSync(path.join(folder, 'corvantile.log'), 'utf8');

it('writes one line an entry, from its level on', () => {
  initLogger(folder, 'info');
  logEvent('debug', 'net', 'too quiet');
  logEvent('warn', 'console', 'first\nsecond');
  expect(current()).toMatch(/^\S+Z WARN {2}console: first\\nsecond\n$/);
});

it('hides secrets in logged texts', () => {
  const quoted = [
    'Authorization: Bearer s3cr3t-1',
    'GET /callback?token=s3cr3t-2&refresh_token=s3cr3t-3',
    '{"token":"s3cr3t-4","password": "s3cr3t-5"}',
    String.raw`"{\"refresh_token\":\"s3cr3t-6\"}"`,
    'Starting, API: https://ada:s3cr3t-7@service.example:8443/x',
    'Cannot clone https://s3cr3t-8@git.example/site.git',
  ];
  for (const text of quoted) logEvent('error', 'console', text);
  expect(current()).not.toContain('s3cr3t');
  expect(current()).toContain('GET /callback?token=[hidden]&refresh_token=[hidden]');
  expect(current()).toContain('https://ada:[hidden]@service.example:8443/x');
});

it('starts a new file when the current one is full, and keeps a few', () => {
  const text = 'x'.repeat(7900);
  for (let i = 0; i < 4500; i++) logEvent('warn', 'fill', text);
  const files = fs.readdirSync(folder).sort();
  expect(files).toEqual([1, 2, 3, 4].map((age) => `corvantile.${age}.log`).concat('corvantile.log'));
  expect(fs.statSync(path.join(folder, 'corvantile.log')).size).toBeLessThan(5.1 * 1024 * 1024);
});

it('creates the file again after it was deleted', () => {
  fs.rmSync(folder, { recursive: true });
  logEvent('warn', 'net', 'afterwards');
  expect(current()).toContain('afterwards');
});

it('writes to no other file while its own can’t be opened', () => {
  fs.rmSync(folder, { recursive: true });
  fs.writeFileSync(folder, '');
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  logEvent('warn', 'net', 'lost');
  const other = fs.openSync(`${folder}.other`, 'w');
  logEvent('warn', 'net', 'lost');
  fs.writeSync(other, 'mine');
  fs.closeSync(other);
  expect(fs.readFileSync(`${folder}.other`, 'utf8')).toBe('mine');
  fs.rmSync(`${folder}.other`);
  vi.restoreAllMocks();
});
