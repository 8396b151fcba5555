// One agent's groups of runtime variables.
import { Plus, SlidersHorizontal } from 'lucide-react';
import { useRef, useState } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { GradualList } from '@/components/ui/GradualList.tsx';
import { useKeptFocus } from '@/components/ui/use-kept-focus.ts';
import type { EnvProfile } from '@/lib/agents/env-profiles.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { ProfileRow } from './ProfileRow.tsx';
import { RuntimeBundleDialog } from './RuntimeBundleDialog.tsx';
import { previewOf } from './runtime-variables.ts';
import type { EnvProfiles } from './use-env-profiles.ts';

/**
 * Lists an agent's groups of runtime variables and lets the user add, edit, delete and choose a
 * default among them. The groups come from the owner, and every change goes out through `actions`;
 * only the choice of what the dialog edits is kept here. Having no default is allowed too, and is
 * reached by a button below the list that shows only while some group is the default.
 */
export interface RuntimeBundlesSectionProps {
  agentSlug: string;
  bundles: readonly EnvProfile[];
  actions: EnvProfiles;
  t: Translator;
}

/**
 * Saving differs from the other actions: its promise goes back to the dialog, which waits for it
 * and shows a failure. The others are started with `void`, and `actions.removing` marks the rows
 * being deleted by id.
 */
export function RuntimeBundlesSection({ agentSlug, bundles, actions, t }: RuntimeBundlesSectionProps) {
  // Undefined means closed, 'new' an empty form, and a group the one to edit. The dialog gets
  // undefined as its group in the first two cases, so `open` must be told from this state and not
  // from the group.
  const [editing, setEditing] = useState<EnvProfile | 'new'>();
  const box = useRef<HTMLDivElement>(null);
  const add = useRef<HTMLButtonElement>(null);
  // The add button is rendered with an empty list as well, so it is there to take the focus after
  // the last group is deleted.
  useKeptFocus(box, () => add.current);
  const text = (key: string) => t(`settings.agentConfig.runtimeBundles.${key}`);
  // The preview is cut to one line by its style, which is why the full text is also the `title`.
  // An empty preview shows the text for a group without variables, while its `title` stays empty.
  // The row of a default group has no button to undo that, because ProfileRow only offers to set a
  // default.
  return (
    <div ref={box}>
      {bundles.length === 0 ? (
        <p className="px-4 py-4 text-muted-foreground">{text('empty')}</p>
      ) : (
        <GradualList
          items={bundles}
          row={(bundle) => (
            <ProfileRow
              key={bundle.id}
              icon={<SlidersHorizontal />}
              name={bundle.name}
              isDefault={bundle.is_default}
              onSetDefault={() => void actions.setDefault(bundle)}
              onEdit={() => setEditing(bundle)}
              onDelete={() => void actions.remove(bundle)}
              deleting={actions.removing.has(bundle.id)}
              t={t}
            >
              {bundle.description && (
                <p className="break-words text-muted-foreground text-xs">{bundle.description}</p>
              )}
              <p
                className="truncate whitespace-pre font-mono text-muted-foreground text-xs"
                title={previewOf(bundle)}
              >
                {previewOf(bundle) || text('noEnv')}
              </p>
            </ProfileRow>
          )}
        />
      )}
      <div className="flex gap-2 border-t px-4 py-3">
        <Button ref={add} type="button" variant="outline" size="sm" onClick={() => setEditing('new')}>
          <Plus />
          {text('add')}
        </Button>
        {bundles.some(({ is_default }) => is_default) && (
          <Button
            type="button"
            variant="ghost"
            size="sm"
            onClick={() => void actions.clearDefault(agentSlug)}
          >
            {text('clearDefault')}
          </Button>
        )}
      </div>
      <RuntimeBundleDialog
        open={editing !== undefined}
        onOpenChange={() => setEditing(undefined)}
        agentSlug={agentSlug}
        editingBundle={editing === 'new' ? undefined : editing}
        onSubmit={(input, bundle) => actions.save(agentSlug, input, bundle)}
        t={t}
      />
    </div>
  );
}
