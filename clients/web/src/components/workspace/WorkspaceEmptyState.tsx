// The workspace without an open pod: what a pod is, how to create one, and examples of its use.
import { Plus, X } from 'lucide-react';
import { useEffect, useState } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { Kbd } from '@/components/ui/Kbd.tsx';
import { takesText } from '@/components/ui/takes-text.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { RecipeCard } from './RecipeCard.tsx';
import { RegisterLocalRunnerCard } from './RegisterLocalRunnerCard.tsx';

/**
 * Each key completes the catalog paths of one card, so `tests` leads to
 * `workspace.recipes.tests.title`, `.description` and `.duration`; a new entry needs those three
 * texts as well. `as const` keeps the keys as literal types, so the composed paths are known
 * strings for the type checker. The emoji and the agents are passed on untranslated.
 */
const RECIPES = [
  { key: 'explain', emoji: '🔍', agents: 'claude-code' },
  { key: 'tests', emoji: '🧪', agents: 'claude-code' },
  { key: 'bug', emoji: '🐛', agents: 'codex · acp' },
] as const;

/**
 * Command and Control both count on every platform. The key is compared in lower case because
 * Shift or Caps Lock turns it into `N`. A press whose target takes text is left to that target, so
 * the shortcut doesn't interrupt typing.
 */
function isCreateKey(event: KeyboardEvent): boolean {
  return (event.metaKey || event.ctrlKey) && event.key.toLowerCase() === 'n' && !takesText(event.target);
}

/**
 * The button, the recipe cards and the key all end in the same onCreatePod, which takes no
 * argument: a card starts the same creation as the button.
 */
export function WorkspaceEmptyState({ onCreatePod }: { onCreatePod: () => void }) {
  const t = useTranslations();
  // Kept in this component alone, so a dismissed banner is back once the view is mounted anew.
  const [hasBanner, setHasBanner] = useState(true);

  // Depends on onCreatePod so that the key runs the current callback and not one from an earlier
  // render. A caller that passes a new function on each render has the listener swapped each time.
  useEffect(() => {
    const createByKey = (event: KeyboardEvent) => {
      if (!isCreateKey(event)) return;
      // A keydown bubbles from the document to the window, so the event is already marked as
      // prevented when bubbling listeners on the window see it.
      event.preventDefault();
      onCreatePod();
    };
    // Not on the window: the application menu listens there for the same key.
    document.addEventListener('keydown', createByKey);
    // Removal needs the very function that was added. A listener left behind would call
    // onCreatePod a second time for one press.
    return () => document.removeEventListener('keydown', createByKey);
  }, [onCreatePod]);

  return (
    <div className="flex min-h-full flex-col items-center gap-8 px-6 py-5">
      <div className="flex w-full max-w-[520px] flex-col gap-3">
        {hasBanner && (
          <div className="flex items-center gap-2 rounded-md bg-muted py-1 pr-1 pl-3 text-xs">
            <span aria-hidden>👋</span>
            <p className="flex-1">
              {t('workspace.banner.newUser')}{' '}
              {/* biome-ignore lint/a11y/useValidAnchor: the intro has no address yet */}
              <a
                href="#"
                onClick={(event) => event.preventDefault()}
                className="focus-ring rounded-sm text-primary"
              >
                {t('workspace.banner.watchIntro')}
              </a>
            </p>
            <IconButton label={t('reminders.dismiss')} onClick={() => setHasBanner(false)}>
              <X />
            </IconButton>
          </div>
        )}
        <RegisterLocalRunnerCard />
      </div>

      <div className="flex max-w-md flex-col items-center gap-3 text-center">
        <span className="flex size-14 items-center justify-center rounded-md bg-muted font-mono text-lg text-muted-foreground">
          &gt;_
        </span>
        <h2 className="font-semibold text-lg">{t('workspace.emptyHeroTitle')}</h2>
        <p className="text-muted-foreground text-sm">{t('workspace.emptyHeroDescription')}</p>
        <Button type="button" className="mt-1" onClick={onCreatePod}>
          <Plus />
          {t('workspace.createNewPod')}
        </Button>
      </div>

      <div className="@container w-full max-w-3xl">
        <h3 className="mb-3 text-center text-muted-foreground text-xs">{t('workspace.recipesHeading')}</h3>
        <div className="flex flex-col gap-3 @lg:flex-row">
          {RECIPES.map(({ key, emoji, agents }) => (
            <RecipeCard
              key={key}
              emoji={emoji}
              agents={agents}
              title={t(`workspace.recipes.${key}.title`)}
              description={t(`workspace.recipes.${key}.description`)}
              duration={t(`workspace.recipes.${key}.duration`)}
              onClick={onCreatePod}
            />
          ))}
        </div>
      </div>

      <footer className="mt-auto flex gap-6 whitespace-pre font-mono text-muted-foreground text-xs">
        <span>
          <Kbd shortcut="mod+k" className="font-mono" />
          {'  '}
          {t('workspace.hints.search')}
        </span>
        <span>
          <Kbd shortcut="mod+n" className="font-mono" />
          {'  '}
          {t('workspace.hints.createPod')}
        </span>
      </footer>
    </div>
  );
}
