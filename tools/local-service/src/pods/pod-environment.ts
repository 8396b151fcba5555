// The environment in which a pod's programs run: the machine's variables, the user's bundles for the agent, and the
// access to git.
import type { Store } from '../frame/store.ts';
import { envBundlesOf } from '../records/env-bundles.ts';
import type { PodRecord } from '../records/pods.ts';
import { gitAccess } from './git-access.ts';

export function podEnvironment(
  store: Store,
  pod: PodRecord,
  folder: string,
  keyFolder: string,
): Record<string, string> {
  return {
    ...commonEnvironment(folder),
    ...gitAccess(store, pod, keyFolder),
    ...bundledVariables(store, pod),
  };
}

/**
 * Two agents may have bundles of the same name. Of the same variable, the later bundle's value counts, and one without a
 * value is not set at all.
 */
function bundledVariables(store: Store, { createdById, agent, envBundles: names = [] }: PodRecord) {
  const own = envBundlesOf(store, createdById).filter(
    ({ agentSlug, isActive }) => isActive && (!agentSlug || agentSlug === agent?.slug),
  );
  const variables = names.flatMap((name) =>
    Object.entries(own.find((bundle) => bundle.name === name)?.data ?? {}),
  );
  return Object.fromEntries(variables.filter(([, value]) => value !== ''));
}

/** Enough to work with; what else this process was given stays with it. */
const PASSED_ON = [
  'PATH',
  'LANG',
  'LC_ALL',
  'TZ',
  'TMPDIR',
  // By these, programs on Windows find the system, each other and their own settings.
  'SystemDrive',
  'SystemRoot',
  'windir',
  'ComSpec',
  'PATHEXT',
  'TEMP',
  'TMP',
  'OS',
  'PROCESSOR_ARCHITECTURE',
  'NUMBER_OF_PROCESSORS',
  'USERDOMAIN',
  'USERNAME',
  'USERPROFILE',
  'HOMEDRIVE',
  'HOMEPATH',
  'APPDATA',
  'LOCALAPPDATA',
  'ProgramData',
  'ProgramFiles',
  'ProgramFiles(x86)',
  'ProgramW6432',
  'CommonProgramFiles',
  'CommonProgramFiles(x86)',
  'CommonProgramW6432',
];

function commonEnvironment(folder: string): Record<string, string> {
  return {
    // Not every Mac knows the other one.
    LANG: process.platform === 'darwin' ? 'en_US.UTF-8' : 'C.UTF-8',
    ...Object.fromEntries(
      PASSED_ON.flatMap((name) => (process.env[name] ? [[name, process.env[name]]] : [])),
    ),
    HOME: folder,
    TERM: 'xterm-256color',
    COLORTERM: 'truecolor',
    CLICOLOR: '1',
    HISTFILE: '',
    // On a Mac bash would begin with a notice that there is a newer shell.
    BASH_SILENCE_DEPRECATION_WARNING: '1',
    PS1: '\\[\\e[32m\\]\\w\\[\\e[0m\\] $ ',
  };
}
