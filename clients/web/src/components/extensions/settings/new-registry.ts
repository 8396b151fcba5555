// The form for a new skill registry, and the request made from it.
import { cleanPrivateKey, cleanSecret } from '@/components/ui/pasted-secrets.ts';
import type { NewSkillRegistry } from '@/lib/extensions/skill-registry-client.ts';

/** In the order in which they are offered, each with its text in the catalog. */
export const AUTH_TYPES = [
  { value: 'none', text: 'authNone' },
  { value: 'github_pat', text: 'authGitHubPAT' },
  { value: 'gitlab_pat', text: 'authGitLabPAT' },
  { value: 'ssh_key', text: 'authSSHKey' },
] as const;

export interface RegistryForm {
  repositoryUrl: string;
  branch: string;
  sourceType: string;
  /** In the order in which they were chosen. */
  agents: readonly string[];
  authType: string;
  credential: string;
}

export const EMPTY_REGISTRY: RegistryForm = {
  repositoryUrl: '',
  branch: '',
  sourceType: '',
  agents: ['claude-code'],
  authType: 'none',
  credential: '',
};

export function toggleAgent(agents: readonly string[], slug: string): string[] {
  return agents.includes(slug) ? agents.filter((agent) => agent !== slug) : [...agents, slug];
}

/** Git refuses a private key without its line ends, so they are restored. Anything else is left to the service to check. */
function credentialToSend({ authType, credential }: RegistryForm): string | undefined {
  const key = authType === 'ssh_key' ? cleanPrivateKey(credential) : undefined;
  return key ?? (cleanSecret(credential) || undefined);
}

export function registryToCreate(form: RegistryForm): NewSkillRegistry {
  return {
    repositoryUrl: form.repositoryUrl.trim(),
    branch: form.branch.trim() || undefined,
    sourceType: form.sourceType.trim() || undefined,
    compatibleAgents: form.agents.length > 0 ? [...form.agents] : undefined,
    authType: form.authType === 'none' ? undefined : form.authType,
    authCredential: credentialToSend(form),
  };
}
