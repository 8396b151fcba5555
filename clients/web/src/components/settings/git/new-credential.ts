// The form for a new git credential, and the request made from it.

import { cleanPrivateKey, cleanToken } from '@/components/ui/pasted-secrets.ts';
import type { CreateGitCredentialInput } from '@/lib/account/git-credential-client.ts';

export interface CredentialForm {
  type: 'pat' | 'ssh_key';
  name: string;
  /** Both secrets are kept when the user switches between the types. */
  token: string;
  privateKey: string;
  hostPattern: string;
}

export const EMPTY_CREDENTIAL: CredentialForm = {
  type: 'pat',
  name: '',
  token: '',
  privateKey: '',
  hostPattern: '',
};

/** The first missing field, as a key of the dialog's texts. */
export function missingField({ type, name, token, privateKey }: CredentialForm): string | undefined {
  if (!name) return 'nameRequired';
  if (type === 'pat') return token.trim() ? undefined : 'patRequired';
  return privateKey.trim() ? undefined : 'sshRequired';
}

/** Whether the secret can't be one of the chosen type. */
export function isSecretBroken({ type, token, privateKey }: CredentialForm): boolean {
  if (type === 'pat') return cleanToken(token) === undefined;
  return privateKey.trim() !== '' && cleanPrivateKey(privateKey) === undefined;
}

export function credentialToCreate(form: CredentialForm): CreateGitCredentialInput {
  const { type, name, token, privateKey, hostPattern } = form;
  return {
    name,
    credential_type: type,
    ...(type === 'pat' ? { pat: cleanToken(token) } : { private_key: cleanPrivateKey(privateKey) }),
    ...(hostPattern ? { host_pattern: hostPattern } : {}),
  };
}
