// The state of a repository's webhook, and the actions that it allows.
import type { CachedRepository } from '@corvantile/state/repository/repository-records.ts';
import type { WebhookStatusRecord } from '@/lib/repositories/repository-client.ts';

export type WebhookState = 'registered' | 'needsManualSetup' | 'notRegistered';

type Flags = Pick<WebhookStatusRecord, 'registered' | 'is_active' | 'needs_manual_setup'>;

export function webhookState({ registered, is_active, needs_manual_setup }: Flags): WebhookState {
  // Tested first, so it outweighs the other flags: registered, active and in need of manual setup
  // still gives 'needsManualSetup'.
  if (needs_manual_setup) return 'needsManualSetup';
  return registered && is_active ? 'registered' : 'notRegistered';
}

export interface WebhookChoices {
  register: 'register' | 'tryAgain' | 'reregister';
  markConfigured: boolean;
  delete: boolean;
}

/**
 * Deleting is also offered during manual setup, when registered may still be false.
 */
export function webhookChoices({ registered, is_active, needs_manual_setup }: Flags): WebhookChoices {
  // Depends on is_active alone: a webhook that is registered but inactive offers 'register', yet
  // can be deleted.
  const register = is_active ? 'reregister' : 'register';
  return {
    register: needs_manual_setup ? 'tryAgain' : register,
    markConfigured: needs_manual_setup,
    delete: registered || needs_manual_setup,
  };
}

const GITHUB = 'https://github.com';

const SETTINGS_PATHS: Readonly<Record<string, string>> = {
  github: '/settings/hooks',
  gitlab: '/-/hooks',
  gitee: '/hooks',
};

/** The page of the hosting service on which webhooks are set up by hand. */
export function getProviderWebhookSettingsUrl({
  provider_base_url,
  provider_type,
  slug,
}: Pick<CachedRepository, 'provider_base_url' | 'provider_type' | 'slug'>): string {
  // The own-property test keeps inherited names such as 'toString' from being taken for a path. An
  // unlisted service adds nothing, which leaves the repository's page.
  const path = Object.hasOwn(SETTINGS_PATHS, provider_type) ? SETTINGS_PATHS[provider_type] : '';
  return `${provider_base_url || GITHUB}/${slug}${path}`;
}
