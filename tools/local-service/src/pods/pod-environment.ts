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
function commonEnvironment(folder: string): Record<string, string> {
  const passedOn = [
    'PATH',
    'LANG',
    'LC_ALL',
    'TZ',
    'TMPDIR',
    'SystemRoot',
    'ComSpec',
    'PATHEXT',
    'TEMP',
    'TMP',
  ];
  return {
    LANG: 'C.UTF-8',
    ...Object.fromEntries(passedOn.flatMap((name) => (process.env[name] ? [[name, process.env[name]]] : []))),
    HOME: folder,
    TERM: 'xterm-256color',
    COLORTERM: 'truecolor',
    CLICOLOR: '1',
    HISTFILE: '',
    PS1: '\\[\\e[32m\\]\\w\\[\\e[0m\\] $ ',
  };
}
