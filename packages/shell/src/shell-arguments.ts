// The start arguments that the shell itself understands; everything else, and all behind "--", is the application's.

import { resolve } from 'node:path';

export interface ShellArguments {
  /** A folder of its own for everything that the application keeps: another instance beside the usual one. */
  readonly userDataFolder: string | undefined;
  readonly headless: boolean;
  /** Lets tools on this machine drive the application; 0 takes a free port. */
  readonly developerPort: number | undefined;
  readonly rest: readonly string[];
}

export function readShellArguments(args: readonly string[]): ShellArguments {
  let userDataFolder: string | undefined;
  let headless = false;
  let developerPort: number | undefined;
  const rest: string[] = [];
  for (let i = 0; i < args.length; i++) {
    if (args[i] === '--') {
      rest.push(...args.slice(i + 1));
      break;
    }
    const [name, inline] = split(args[i] as string);
    const value = () => {
      const given = inline ?? args[++i];
      if (given === undefined || given === '') throw new Error(`${name} needs a value after it.`);
      return given;
    };
    if (name === '--headless') headless = true;
    else if (name === '--user-data-dir') userDataFolder = resolve(value());
    else if (name === '--devtools-port') {
      const port = Number(value());
      if (!Number.isInteger(port) || port < 0 || port > 65_535) {
        throw new Error('--devtools-port needs a port number after it, or 0 for a free one.');
      }
      developerPort = port;
    } else rest.push(args[i] as string);
  }
  return { userDataFolder, headless, developerPort, rest };
}

/** Starts the application once more in the same folder. What else it was given, such as a link, is done with. */
export function argumentsToStartAgain({ userDataFolder, headless }: ShellArguments): string[] {
  return [
    ...(userDataFolder === undefined ? [] : ['--user-data-dir', userDataFolder]),
    ...(headless ? ['--headless'] : []),
  ];
}

function split(argument: string): [name: string, value: string | undefined] {
  const equals = argument.startsWith('--') ? argument.indexOf('=') : -1;
  return equals === -1 ? [argument, undefined] : [argument.slice(0, equals), argument.slice(equals + 1)];
}
