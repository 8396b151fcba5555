// Hands a user's default git credential to the git of a pod, through environment variables alone. The hosts for which
// it is meant are the only ones that see it.
import { mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Store } from '../frame/store.ts';
import { defaultGitCredential, hostsOf } from '../records/git-credentials.ts';

/** Git runs it as a shell command; the token itself stands in a variable, not in the command. */
const TOKEN_HELPER =
  '!f() { test "$1" = get && printf "username=x-access-token\\npassword=%s\\n" "$CORVANTILE_GIT_TOKEN"; }; f';

/** Nothing when the runner machine's own git configuration is the default. `keyFolder` is there for an SSH key alone. */
export function gitAccess(store: Store, userId: bigint, keyFolder: string): Record<string, string> {
  const credential = defaultGitCredential(store, userId);
  if (!credential) return {};
  const hosts = hostsOf(credential.hostPattern) ?? [];
  if (credential.credentialType === 'ssh_key') return keyAccess(credential.secret, hosts, keyFolder);
  return tokenAccess(credential.secret, hosts);
}

function tokenAccess(token: string, hosts: readonly string[]): Record<string, string> {
  const names =
    hosts.length > 0 ? hosts.map((host) => `credential.https://${host}.helper`) : ['credential.helper'];
  // The empty one lets git forget the helpers that the machine has.
  const settings = names.flatMap((name) => [[name, ''] as const, [name, TOKEN_HELPER] as const]);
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
  return { GIT_SSH_COMMAND: `ssh -F '${configFile.replaceAll("'", "'\\''")}'` };
}

export function forgetGitKey(keyFolder: string): void {
  rmSync(keyFolder, { recursive: true, force: true });
}
