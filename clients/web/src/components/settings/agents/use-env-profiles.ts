// The user's credential profiles or runtime groups, of one agent or of all, and the actions on them. What was accepted
// shows at once; then the list is fetched again, behind whatever is open.
import { useRef } from 'react';
import type { ConfirmOptions } from '@/components/ui/ConfirmDialog.tsx';
import { useAsyncData } from '@/components/ui/use-async-data.ts';
import { useBusyItems } from '@/components/ui/use-busy-items.ts';
import { useInTurn } from '@/components/ui/use-in-turn.ts';
import {
  deleteEnvBundle,
  type EnvBundleKind,
  listEnvBundles,
  setPrimaryEnvBundle,
  updateEnvBundle,
} from '@/lib/agents/env-bundle-client.ts';
import {
  bundleToProfile,
  type EnvProfile,
  type ProfileInput,
  saveEnvProfile,
} from '@/lib/agents/env-profiles.ts';
import { isAlreadyGone } from '@/lib/errors/api-error.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import type { Outcome } from '../use-outcome.ts';

/** The catalog keys of the messages for each kind. */
const TEXTS = {
  credential: {
    group: 'settings.agentCredentials',
    created: 'profileCreated',
    updated: 'profileUpdated',
    deleted: 'profileDeleted',
  },
  runtime: {
    group: 'settings.agentConfig.runtimeBundles',
    created: 'created',
    updated: 'updated',
    deleted: 'deleted',
  },
} as const;

export interface EnvProfilesOptions {
  kind: EnvBundleKind;
  /** By default the profiles of all agents. */
  agentSlug?: string;
  outcome: Pick<Outcome, 'setError' | 'setSuccess'>;
  /** `fallbackKey` is a key of the catalog. */
  reportError: (failure: unknown, fallbackKey: string) => void;
  confirm: (options: ConfirmOptions) => Promise<boolean>;
  t: Translator;
}

export interface EnvProfiles {
  /** Undefined until they were loaded once. */
  profiles: readonly EnvProfile[] | undefined;
  /** They could not be loaded. */
  hasFailed: boolean;
  reload: () => Promise<unknown>;
  setDefault: (profile: EnvProfile) => Promise<void>;
  /** Leaves an agent without a default. */
  clearDefault: (agentSlug: string) => Promise<void>;
  /** After a confirmation. */
  remove: (profile: EnvProfile) => Promise<void>;
  /** The ids of those that are being removed. */
  removing: ReadonlySet<number>;
  /** Rejects when the service refuses. */
  save: (agentSlug: string, input: ProfileInput, editing: EnvProfile | undefined) => Promise<void>;
}

/** At most one profile of an agent and kind is the default. */
function withDefault(
  profiles: readonly EnvProfile[],
  agentSlug: string,
  id: number | undefined,
): EnvProfile[] {
  return profiles.map((profile) =>
    profile.agent_slug === agentSlug ? { ...profile, is_default: profile.id === id } : profile,
  );
}

export function useEnvProfiles({
  kind,
  agentSlug,
  outcome,
  reportError,
  confirm,
  t,
}: EnvProfilesOptions): EnvProfiles {
  const texts = TEXTS[kind];
  const removing = useBusyItems<number>();
  const { data, error, refetch, setData } = useAsyncData(
    async () => {
      const { items } = await listEnvBundles({ kind, agentSlug });
      return items.map((bundle) => bundleToProfile(bundle, agentSlug));
    },
    [kind, agentSlug],
    {
      keepPreviousData: true,
      // An edit of an old state could undo what was changed in another window.
      renewal: { onReturn: true },
      onError: (failure) => console.error('Failed to load env bundles:', failure),
    },
  );

  const inTurn = useInTurn();
  /** Also before the next render. */
  const newest = useRef(data);
  newest.current = data;

  const succeed = (textKey: string, apply: (profiles: EnvProfile[]) => EnvProfile[]) => {
    newest.current = newest.current && apply(newest.current);
    setData((profiles) => profiles && apply(profiles));
    outcome.setSuccess(t(`${texts.group}.${textKey}`));
    void refetch();
  };

  /** `work` gives nothing when there is nothing to change. */
  const changeDefault = (slug: string, id: number | undefined, work: () => Promise<unknown> | undefined) =>
    inTurn(async () => {
      const request = work();
      if (!request) return;
      outcome.setError(undefined);
      try {
        await request;
        succeed('defaultSet', (profiles) => withDefault(profiles, slug, id));
      } catch (failure) {
        reportError(failure, `${texts.group}.failedToSetDefault`);
        void refetch();
      }
    });

  return {
    profiles: data,
    hasFailed: data === undefined && error !== undefined,
    reload: refetch,
    setDefault: ({ id, agent_slug }) => changeDefault(agent_slug, id, () => setPrimaryEnvBundle(BigInt(id))),
    clearDefault: (slug) =>
      changeDefault(slug, undefined, () => {
        const current = newest.current?.find((profile) => profile.agent_slug === slug && profile.is_default);
        return current && updateEnvBundle(BigInt(current.id), { kindPrimary: false });
      }),
    removing: removing.ids,
    async remove({ id, name }) {
      const confirmed = await confirm({
        variant: 'destructive',
        title: t('common.confirmDelete'),
        subject: name,
        description: t(`${texts.group}.confirmDelete`),
        confirmText: t('common.delete'),
        cancelText: t('common.cancel'),
      });
      if (!confirmed) return;
      outcome.setError(undefined);
      try {
        await removing.during(id, () => deleteEnvBundle(BigInt(id)));
      } catch (failure) {
        // It may have been deleted in another window.
        if (!isAlreadyGone(failure)) {
          reportError(failure, `${texts.group}.failedToDelete`);
          void refetch();
          return;
        }
      }
      succeed(texts.deleted, (profiles) => profiles.filter((profile) => profile.id !== id));
    },
    async save(slug, input, editing) {
      const saved = await saveEnvProfile(kind, slug, input, editing);
      succeed(editing ? texts.updated : texts.created, (profiles) =>
        editing
          ? profiles.map((profile) => (profile.id === saved.id ? saved : profile))
          : [...profiles, saved],
      );
    },
  };
}
