// Hands a user's default git credential to the git of a pod, through environment variables. The hosts for which it is
// meant are the only ones that see it.
import { mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { delimiter, join } from 'node:path';
import type { Store } from '../frame/store.ts';
import { defaultGitCredential, hostsOf } from '../records/git-credentials.ts';
import type { PodRecord } from '../records/pods.ts';
import { repositories } from '../records/repositories.ts';
import { repositoryProviders } from '../records/repository-providers.ts';

/** Git runs it as a shell command; the token itself stands in a variable, not in the command. */
const TOKEN_HELPER =
  '!f() { test "$1" = get && printf "username=x-access-token\\npassword=%s\\n" "$CORVANTILE_GIT_TOKEN"; }; f';

/** `keyFolder` is for what git needs as a file. */
export function gitAccess(store: Store, pod: PodRecord, keyFolder: string): Record<string, string> {
  const credential = defaultGitCredential(store, pod.createdById);
  if (!credential) return machineAccess(keyFolder);
  const hosts = hostsOf(credential.hostPattern) ?? [];
  if (credential.credentialType === 'ssh_key') return keyAccess(credential.secret, hosts, keyFolder);
  return tokenAccess(credential.secret, hosts.length > 0 ? hosts : trustedHosts(store, credential.userId));
}

/** What git finds its configuration, keys and passwords by. */
const MACHINE_VARIABLES = ['XDG_CONFIG_HOME', 'XDG_RUNTIME_DIR', 'DBUS_SESSION_BUS_ADDRESS', 'SSH_AUTH_SOCK'];

/** Git alone uses the machine's configuration: other programs of the pod keep to the pod's folder. */
function machineAccess(folder: string): Record<string, string> {
  if (process.platform === 'win32') return { HOME: homedir() };
  const { PATH = '' } = process.env;
  const variables = Object.entries({
    PATH,
    HOME: homedir(),
    ...Object.fromEntries(MACHINE_VARIABLES.map((name) => [name, process.env[name]])),
  }).flatMap(([name, value]) => (value ? [`${name}=${shellText(value)}`] : []));
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  writeFileSync(join(folder, 'git'), `#!/bin/sh\n${variables.join(' ')} exec git "$@"\n`, { mode: 0o700 });
  return { PATH: folder + delimiter + PATH };
}

/**
 * Where a token that names no hosts is sent: to the https hosts of the repositories that its owner has entered, and
 * of the hosting services that they have connected.
 */
function trustedHosts(store: Store, userId: bigint): string[] {
  const entered = repositories(store).filter(({ addressEnteredBy }) => addressEnteredBy === userId);
  const connected = repositoryProviders(store).filter((provider) => provider.userId === userId);
  return [...entered.map(({ httpCloneUrl }) => httpCloneUrl), ...connected.map(({ baseUrl }) => baseUrl)]
    .map((address) => URL.parse(address))
    .flatMap((address) => (address?.protocol === 'https:' ? [address.host] : []));
}

function tokenAccess(token: string, hosts: readonly string[]): Record<string, string> {
  if (hosts.length === 0) return {};
  // The empty one lets git forget the helpers that the machine has.
  const settings = [...new Set(hosts)]
    .map((host) => `credential.https://${host}.helper`)
    .flatMap((name) => [[name, ''] as const, [name, TOKEN_HELPER] as const]);
  return {
    CORVANTILE_GIT_TOKEN: token,
    GIT_CONFIG_COUNT: String(settings.length),
    ...Object.fromEntries(
      settings.flatMap(([name, value], index) => [
        [`GIT_CONFIG_KEY_${index}`, name],
        [`GIT_CONFIG_VALUE_${index}`, value],
      ]),
    ),
  };
}

function keyAccess(key: string, hosts: readonly string[], folder: string): Record<string, string> {
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  const [keyFile, configFile] = [join(folder, 'key'), join(folder, 'config')];
  const names = hosts.map((host) => host.replace(/:\d+$/, ''));
  const config = `Host ${names.join(' ') || '*'}\n  IdentityFile "${keyFile}"\n  IdentitiesOnly yes\n`;
  writeFileSync(keyFile, `${key}\n`, { mode: 0o600 });
  writeFileSync(configFile, config, { mode: 0o600 });
  return { GIT_SSH_COMMAND: `ssh -F ${shellText(configFile)}` };
}

const shellText = (text: string) => `'${text.replaceAll("'", "'\\''")}'`;

export function forgetGitKey(keyFolder: string): void {
  rmSync(keyFolder, { recursive: true, force: true });
}
