// Environment bundles and git credentials, as the programs of a pod find them.
import { EnvBundleService } from '@corvantile/schema/env_bundle';
import { PodService } from '@corvantile/schema/pod';
import { UserGitCredentialService } from '@corvantile/schema/user_credential';
import { afterAll, beforeAll, expect } from 'vitest';
import { type LocalService, startLocalService } from './local-service.ts';
import { onPosix } from './testing/on-posix.ts';
import { TestClient } from './testing/test-client.ts';

/**
 * Checks which environment variables and git credentials programs in a pod get, by starting pods
 * and looking at what commands in them print. One service and one signed-in client serve all the
 * tests, and the client is disposed of before the service stops. The shell checks go through
 * `printed`, which makes a pod with `newPod`, types a command and reads the screen once an end
 * mark shows.
 */
const orgSlug = 'harbor-labs';
let service: LocalService;
let client: TestClient;
beforeAll(async () => {
  service = await startLocalService();
  client = await TestClient.signIn(service);
});
afterAll(async () => {
  client.dispose();
  await service.stop();
});

async function newPod(agentSlug: string, agentfileLayer: string): Promise<string> {
  // Listening starts before the pod is created, so that a status change that comes at once is not
  // missed.
  const events = await client.events(orgSlug);
  const { pod } = await client.calls(PodService).createPod({ orgSlug, agentSlug, agentfileLayer });
  await events.next(({ type, data }) => type === 'pod:status_changed' && data.pod_key === pod!.podKey);
  return pod!.podKey;
}

/** What a shell in a new pod prints. */
async function printed(agentSlug: string, agentfileLayer: string, command: string, until: string) {
  const relay = await client.relay(orgSlug, await newPod(agentSlug, agentfileLayer));
  relay.type(`${command}\r`);
  await relay.shows(until);
  return relay.screen();
}

onPosix('a pod gets the bundle of its own agent, where two agents have one of the same name', async () => {
  const layer = 'USE_ENV_BUNDLE "Team key"';
  // The typed line shows on the screen as well. Writing the mark as `""end` keeps ` end` out of
  // that echo, so the wait ends with the output.
  const command = 'echo "a=$ANTHROPIC_API_KEY o=$OPENAI_API_KEY ""end"';
  expect(await printed('codex-cli', layer, command, ' end')).toContain('a= o=demo-key end');
  expect(await printed('claude-code', layer, command, ' end')).toContain('a=demo-key o= end');
  // Two agents may each have a bundle of this name, but a second one for the same agent is
  // refused.
  await expect(
    client
      .calls(EnvBundleService)
      .createEnvBundle({ agentSlug: 'codex-cli', name: 'Team key', kind: 'runtime' }),
  ).rejects.toThrow('already');
});

onPosix('what an agent runs finds the same variables as a shell', async () => {
  // With `bypassPermissions` the command runs without a permission request, which nobody here
  // would answer.
  const layer = 'MODE acp\nUSE_ENV_BUNDLE "Team key"\nCONFIG permission_mode = "bypassPermissions"';
  const agent = service.backend.pods.session(await newPod('codex-cli', layer));
  expect((await agent?.prompt('run `echo "key: $OPENAI_API_KEY"`'))?.reply).toContain('key: demo-key');
});

onPosix('a variable without a value is not set, and a removed one is gone', async () => {
  const bundles = client.calls(EnvBundleService);
  const fields = { agentSlug: 'quenby', name: 'Debug', kind: 'runtime' };
  const { id } = await bundles.createEnvBundle({ ...fields, data: { EMPTY: '', KEPT: '1', GONE: '1' } });
  // The new data replaces the old as a whole: GONE is left out, KEPT goes from 1 to 2. `grep -c`
  // prints 0 when no line matches, hence `0 2 end`.
  await bundles.updateEnvBundle({ id, hasData: true, data: { EMPTY: '', KEPT: '2' } });
  const command = 'echo "$(env | grep -cE "^(EMPTY|GONE)=") $KEPT ""end"';
  expect(await printed('quenby', 'USE_ENV_BUNDLE "Debug"', command, ' end')).toContain('0 2 end');
});

onPosix('git in a pod signs in with the default credential, at its hosts alone', async () => {
  const credentials = client.calls(UserGitCredentialService);
  // The token has spaces round it that must not reach the password, and the host asked for below
  // is the second in the list.
  const token = await credentials.createGitCredential({
    name: 'Work',
    credentialType: 'pat',
    pat: ' glpat-1 ',
    hostPattern: 'github.com, git.harbor.example',
  });
  await credentials.setDefaultGitCredential({ credentialId: token.id });
  const ask = (host: string) =>
    `printf 'protocol=https\\nhost=${host}\\n\\n' | git credential fill 2>&1; echo "do""ne"`;
  // For a host without a credential git would ask at the terminal and the end mark would not come;
  // with this it gives up.
  const environment = 'export GIT_TERMINAL_PROMPT=0;';
  expect(await printed('quenby', '', `${environment} ${ask('git.harbor.example')}`, 'done\r\n')).toContain(
    'password=glpat-1\r\n',
  );
  expect(await printed('quenby', '', `${environment} ${ask('elsewhere.example')}`, 'done\r\n')).not.toContain(
    'password=',
  );

  const { items } = await credentials.listGitCredentials({});
  const key = items.find(({ credentialType }) => credentialType === 'ssh_key')!;
  await credentials.setDefaultGitCredential({ credentialId: key.id });
  // `ssh -G` prints the settings it would use without connecting, so the key file can be checked
  // without a server.
  const command =
    'eval "$GIT_SSH_COMMAND -G git.example" | grep -c "^identityfile .*git-keys"; echo "do""ne"';
  expect(await printed('quenby', '', command, 'done\r\n')).toContain('1\r\ndone');
});
