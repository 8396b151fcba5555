// Makes the application the system's handler of its own scheme, for this user alone.

import { mkdir, readFile, rm, writeFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { dirname, join } from 'node:path';
import { run } from './system-open.ts';

export interface SchemeHandler {
  readonly appName: string;
  readonly scheme: string;
  /** The program and its arguments; the address is added as the last one. */
  readonly command: readonly string[];
}

export async function registerUrlScheme(handler: SchemeHandler): Promise<void> {
  if (process.platform === 'linux') await registerOnLinux(handler);
  else if (process.platform === 'darwin') await registerOnMac(handler);
  else if (process.platform === 'win32') await registerOnWindows(handler);
}

async function registerOnLinux(handler: SchemeHandler): Promise<void> {
  const folder = join(process.env.XDG_DATA_HOME || join(homedir(), '.local', 'share'), 'applications');
  const name = `${handler.scheme}-link.desktop`;
  await tellOnce(join(folder, name), desktopEntry(handler), () =>
    run('xdg-mime', ['default', name, `x-scheme-handler/${handler.scheme}`]),
  );
}

function desktopEntry({ appName, scheme, command }: SchemeHandler): string {
  return `${[
    '[Desktop Entry]',
    'Type=Application',
    `Name=${appName}`,
    `Exec=${command.map(quoteForDesktopEntry).join(' ')} %u`,
    'NoDisplay=true',
    `MimeType=x-scheme-handler/${scheme};`,
  ].join('\n')}\n`;
}

/**
 * Two readers take the value apart: the one of the file, then the one of the command. Without a desktop environment,
 * xdg-open does it itself and takes quotes for part of the program's name: only a part that needs quotes has them.
 */
function quoteForDesktopEntry(part: string): string {
  if (part && !/[\s"'\\<>~|&;$*?#()`%]/.test(part)) return part;
  const forCommand = part.replace(/["`$\\]/g, '\\$&').replaceAll('%', '%%');
  return `"${forCommand.replaceAll('\\', '\\\\')}"`;
}

/** macOS sends addresses only to application bundles: a small one passes them on as a start argument. */
async function registerOnMac({ appName, scheme, command }: SchemeHandler): Promise<void> {
  const bundle = join(homedir(), 'Applications', `${appName} Links.app`);
  const script = `on open location theAddress
  do shell script ${appleText(command.map(shellText).join(' '))} & " " & quoted form of theAddress & " > /dev/null 2>&1 &"
end open location
`;
  const source = join(homedir(), 'Library', 'Application Support', appName, 'links.applescript');
  await tellOnce(source, script, async () => {
    await mkdir(dirname(bundle), { recursive: true });
    await run('osacompile', ['-o', bundle, source]);
    const list = join(bundle, 'Contents', 'Info.plist');
    const types = JSON.stringify([{ CFBundleURLName: appName, CFBundleURLSchemes: [scheme] }]);
    // Without a name of its own the system may not remember it as the scheme's handler.
    await run('plutil', ['-replace', 'CFBundleIdentifier', '-string', `com.${scheme}.links`, list]);
    await run('plutil', ['-replace', 'CFBundleURLTypes', '-json', types, list]);
    await run('plutil', ['-replace', 'LSUIElement', '-bool', 'true', list]);
    // Changing the list of a signed bundle breaks its signature.
    await run('codesign', ['--force', '--sign', '-', bundle]);
    await run('open', ['-g', '-j', bundle]);
  });
}

const appleText = (text: string) => `"${text.replace(/["\\]/g, '\\$&')}"`;
const shellText = (text: string) => `'${text.replaceAll("'", "'\\''")}'`;

async function registerOnWindows({ appName, scheme, command }: SchemeHandler): Promise<void> {
  const key = `HKCU\\Software\\Classes\\${scheme}`;
  const set = (subKey: string, value: string, name?: string) =>
    run('reg.exe', ['add', key + subKey, ...(name ? ['/v', name] : ['/ve']), '/d', value, '/f']);
  await set('', `URL:${appName}`);
  await set('', '', 'URL Protocol');
  await set('\\shell\\open\\command', [...command, '%1'].map((part) => `"${part}"`).join(' '));
}

/**
 * Registers only when the file's content changes: otherwise an earlier start has done it. A failure is retried at the
 * next start.
 */
async function tellOnce(path: string, content: string, tellSystem: () => Promise<void>): Promise<void> {
  if ((await readFile(path, 'utf8').catch(() => undefined)) === content) return;
  await mkdir(dirname(path), { recursive: true });
  await writeFile(path, content);
  try {
    await tellSystem();
  } catch (failure) {
    await rm(path, { force: true });
    throw failure;
  }
}
