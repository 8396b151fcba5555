import { create } from '@bufbuild/protobuf';
import { GitCredentialSchema } from '@corvantile/schema/user_credential';
import { expect, test } from 'vitest';
import { fromProtoGitCredential } from '@/lib/account/git-credential-client.ts';
import {
  buildRunnerLocal,
  type GitSettingsData,
  getAllSelectableCredentials,
  withoutCredential,
} from './git-settings-data.ts';
import { credentialToCreate, EMPTY_CREDENTIAL, isSecretBroken, missingField } from './new-credential.ts';

const credential = (id: number, credentialType: string) =>
  fromProtoGitCredential(create(GitCredentialSchema, { id: BigInt(id), name: `${id}`, credentialType }));
const data: GitSettingsData = {
  providers: [],
  credentials: [
    credential(1, 'ssh_key'),
    credential(2, 'oauth'),
    credential(3, 'pat'),
    credential(4, 'other'),
  ],
  runnerLocal: buildRunnerLocal(false),
  defaultCredentialId: 3,
};

test('offers the runner first, then accounts, then the user’s own, with one default', () => {
  const offered = (settings: GitSettingsData) =>
    getAllSelectableCredentials(settings).map(({ id, isDefault }) => (isDefault ? `${id} default` : `${id}`));
  expect(offered(data)).toEqual(['runner_local', '2', '1', '3 default']);
  expect(offered(withoutCredential(data, 3))).toEqual(['runner_local default', '2', '1']);
});

const KEY = '-----BEGIN OPENSSH PRIVATE KEY-----\nb3BlbnNzaA==\n-----END OPENSSH PRIVATE KEY-----\n';
const ENCRYPTED =
  '-----BEGIN RSA PRIVATE KEY-----\nProc-Type: 4,ENCRYPTED\n\nb3Bl\n-----END RSA PRIVATE KEY-----\n';

test.each([
  ['with blanks around it', `  ${KEY}  `, KEY],
  ['with the line ends of Windows', KEY.replaceAll('\n', '\r\n'), KEY],
  ['on one line', KEY.trim().replaceAll('\n', ' '), KEY],
  ['encrypted in the older way', ENCRYPTED.replaceAll('\n', '\r\n'), ENCRYPTED],
  ['without its end', KEY.slice(0, 40), undefined],
  ['that is the public one', 'ssh-ed25519 AAAA me@home', undefined],
])('a private key %s', (_what, privateKey, sent) => {
  const form = { ...EMPTY_CREDENTIAL, type: 'ssh_key' as const, name: 'Key', privateKey, token: 'not sent' };
  expect(isSecretBroken(form)).toBe(sent === undefined);
  expect(credentialToCreate(form)).toEqual({ name: 'Key', credential_type: 'ssh_key', private_key: sent });
});

test('a token loses surrounding blanks and invisible characters; a blank in its middle is an error', () => {
  const form = { ...EMPTY_CREDENTIAL, name: 'Token', token: ' \u200bghp\u200b_1\n' };
  expect(credentialToCreate(form).pat).toBe('ghp_1');
  expect(isSecretBroken({ ...form, token: 'ghp _1' })).toBe(true);
  expect([missingField({ ...form, name: '' }), missingField({ ...form, token: ' ' })]).toEqual([
    'nameRequired',
    'patRequired',
  ]);
});
