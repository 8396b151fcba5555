// The credentials with which pods reach git repositories; their secrets are never shown again.
import { createHash } from 'node:crypto';
import type { MessageInitShape } from '@bufbuild/protobuf';
import { type GitCredentialSchema, UserGitCredentialService } from '@corvantile/schema/user_credential';
import type { Service } from '../backend.ts';
import { checkedName, invalid, notFound } from '../frame/problem.ts';
import { users } from '../records/accounts.ts';
import {
  defaultGitCredential,
  type GitCredentialRecord,
  gitCredentials,
  hostsOf,
} from '../records/git-credentials.ts';
import { ownRepositoryProvider, repositoryProviders } from '../records/repository-providers.ts';

export const gitCredentialService: Service = {
  routes(router, { store, access }) {
    const ownCredential = (userId: bigint, id: bigint) => {
      const credential = gitCredentials(store).get(id);
      if (credential?.userId !== userId) throw notFound('Git credential');
      return credential;
    };
    const credentialMessage = ({
      secret: _secret,
      userId,
      ...credential
    }: GitCredentialRecord): MessageInitShape<typeof GitCredentialSchema> => ({
      ...credential,
      providerName:
        credential.repositoryProviderId === undefined
          ? ''
          : (repositoryProviders(store).get(credential.repositoryProviderId)?.name ?? ''),
      isDefault: users(store).get(userId)?.defaultGitCredentialId === credential.id,
    });
    const setDefault = (userId: bigint, defaultGitCredentialId: bigint | undefined) =>
      users(store).change(userId, { defaultGitCredentialId });

    router.service(UserGitCredentialService, {
      listGitCredentials(_request, context) {
        const user = access.user(context);
        const items = gitCredentials(store).filter(({ userId }) => userId === user.id);
        return {
          items: items.map(credentialMessage),
          total: items.length,
          runnerLocalIsDefault: user.defaultGitCredentialId === undefined,
        };
      },

      getGitCredential({ id }, context) {
        return credentialMessage(ownCredential(access.user(context).id, id));
      },

      createGitCredential(request, context) {
        const user = access.user(context);
        const { credentialType, repositoryProviderId } = request;
        if (repositoryProviderId !== undefined) ownRepositoryProvider(store, user.id, repositoryProviderId);
        const secret = credentialType === 'pat' ? request.pat : request.privateKey;
        if (credentialType !== 'pat' && credentialType !== 'ssh_key') {
          throw invalid('A git credential is a personal access token or an SSH key');
        }
        const now = new Date().toISOString();
        return credentialMessage(
          gitCredentials(store).add({
            userId: user.id,
            name: checkedName(request.name),
            credentialType,
            repositoryProviderId,
            hostPattern: checkedHosts(request.hostPattern ?? ''),
            ...keyFields(credentialType, secret),
            createdAt: now,
            updatedAt: now,
          }),
        );
      },

      updateGitCredential(request, context) {
        const credential = ownCredential(access.user(context).id, request.id);
        const secret = credential.credentialType === 'pat' ? request.pat : request.privateKey;
        return credentialMessage(
          gitCredentials(store).change(credential.id, {
            name: request.name === undefined ? credential.name : checkedName(request.name),
            hostPattern:
              request.hostPattern === undefined ? credential.hostPattern : checkedHosts(request.hostPattern),
            ...(secret === undefined ? {} : keyFields(credential.credentialType, secret)),
            updatedAt: new Date().toISOString(),
          }),
        );
      },

      deleteGitCredential({ id }, context) {
        const user = access.user(context);
        gitCredentials(store).remove(ownCredential(user.id, id).id);
        if (user.defaultGitCredentialId === id) setDefault(user.id, undefined);
        return {};
      },

      getDefaultGitCredential(_request, context) {
        const credential = defaultGitCredential(store, access.user(context).id);
        return credential ? { credential: credentialMessage(credential) } : { isRunnerLocal: true };
      },

      setDefaultGitCredential({ credentialId }, context) {
        const user = access.user(context);
        if (credentialId !== undefined) ownCredential(user.id, credentialId);
        setDefault(user.id, credentialId);
        return { isRunnerLocal: credentialId === undefined };
      },

      clearDefaultGitCredential(_request, context) {
        setDefault(access.user(context).id, undefined);
        return {};
      },
    });
  },

  seed({ store }, { owner, minutesAgo }) {
    const at = { createdAt: minutesAgo(90_000), updatedAt: minutesAgo(20_000) };
    gitCredentials(store).add({
      userId: owner.id,
      name: 'GitHub, read and write',
      credentialType: 'pat',
      repositoryProviderId: repositoryProviders(store).find(({ userId }) => userId === owner.id)?.id,
      hostPattern: 'github.com',
      ...keyFields('pat', 'demo-token'),
      ...at,
    });
    gitCredentials(store).add({
      userId: owner.id,
      name: 'GitHub account',
      credentialType: 'oauth',
      hostPattern: 'github.com',
      ...keyFields('oauth', 'demo-account-token'),
      ...at,
    });
    gitCredentials(store).add({
      userId: owner.id,
      name: 'Laptop key',
      credentialType: 'ssh_key',
      hostPattern: '',
      ...keyFields('ssh_key', '-----BEGIN OPENSSH PRIVATE KEY-----\ndemo\n-----END OPENSSH PRIVATE KEY-----'),
      ...at,
    });
  },
};

function checkedHosts(pattern: string): string {
  if (!hostsOf(pattern)) throw invalid(`"${pattern}" holds something that is no name of a host`);
  return pattern.trim();
}

function keyFields(
  credentialType: string,
  secret = '',
): Pick<GitCredentialRecord, 'secret' | 'publicKey' | 'fingerprint'> {
  const text = secret.trim();
  if (credentialType !== 'ssh_key') {
    if (!text) throw invalid('Enter the access token');
    return { secret: text, publicKey: '', fingerprint: '' };
  }
  if (!/^-----BEGIN [A-Z ]*PRIVATE KEY-----[\s\S]+-----END [A-Z ]*PRIVATE KEY-----$/.test(text)) {
    throw invalid('This is not an SSH private key');
  }
  const digest = createHash('sha256').update(text).digest('base64');
  return {
    secret: text,
    publicKey: `ssh-ed25519 ${digest}`,
    fingerprint: `SHA256:${digest.replace(/=+$/, '')}`,
  };
}
