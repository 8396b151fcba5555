// The header of a loop's page: its name, its schedule and its actions.
import type { CachedLoop } from '@corvantile/state/loop/loop-records.ts';
import { Ellipsis, Pencil, Play, Power, Trash2 } from 'lucide-react';
import { Button } from '@/components/ui/Button.tsx';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from '@/components/ui/DropdownMenu.tsx';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { PageHeader } from '@/components/ui/PageHeader.tsx';
import { StateTag } from '@/components/ui/StateTag.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { LoopDot } from '../LoopDot.tsx';
import { canRunNow } from '../loop-looks.ts';

/**
 * Renders the top of a loop's page: dot, name and state tags, a line of facts, and the buttons. It
 * keeps no state: whether a start is under way and what each button does come in as props, and the
 * tag and the power button follow the status in the record, so they change once the parent passes
 * a new one. LoopFacts fills the description line with the slug and those of the other facts that
 * the loop has. Choosing deletion in the menu only calls `onDelete`, and the question before it is
 * up to the caller.
 */
export interface LoopHeaderProps {
  loop: CachedLoop;
  triggering: boolean;
  onTrigger: () => void;
  onEdit: () => void;
  onEnable: () => void;
  onDisable: () => void;
  onDelete: () => void;
}

export function LoopHeader({
  loop,
  triggering,
  onTrigger,
  onEdit,
  onEnable,
  onDisable,
  onDelete,
}: LoopHeaderProps) {
  const t = useTranslations();
  // Any status other than 'enabled' counts as disabled, for the tag as well as for the button. The
  // button offers the opposite of the present state: `onDisable` for an enabled loop, `onEnable`
  // for the rest.
  const isEnabled = loop.status === 'enabled';
  // The Play icon is left out while `triggering` is set, so that it doesn't stand beside the
  // button's own loading state. Whether the loop can be started at all is a separate matter, which
  // canRunNow decides from the record.
  return (
    <PageHeader
      before={<LoopDot loop={loop} />}
      title={loop.name}
      after={
        <>
          <StateTag tone={isEnabled ? 'success' : 'neutral'}>
            {t(isEnabled ? 'loops.statusEnabled' : 'loops.statusDisabled')}
          </StateTag>
          {loop.execution_mode === 'autopilot' && <StateTag tone="info">{t('loops.autopilot')}</StateTag>}
        </>
      }
      description={<LoopFacts loop={loop} />}
      actions={
        // Two rows in a wide window, so that a toast in the corner covers only the upper one.
        <div className="flex flex-wrap gap-2 lg:flex-col">
          <Button size="sm" loading={triggering} disabled={!canRunNow(loop)} onClick={onTrigger}>
            {!triggering && <Play />}
            {t('loops.runNow')}
          </Button>
          <div className="flex gap-2">
            <Button variant="outline" size="sm" onClick={isEnabled ? onDisable : onEnable}>
              <Power />
              {t(isEnabled ? 'loops.disable' : 'loops.enable')}
            </Button>
            <Button variant="outline" size="sm" onClick={onEdit}>
              <Pencil />
              {t('common.edit')}
            </Button>
            <DropdownMenu>
              <DropdownMenuTrigger asChild>
                <IconButton size="lg" label={t('mobile.more')}>
                  <Ellipsis />
                </IconButton>
              </DropdownMenuTrigger>
              <DropdownMenuContent align="end">
                <DropdownMenuItem variant="destructive" onSelect={onDelete}>
                  <Trash2 />
                  {t('common.delete')}
                </DropdownMenuItem>
              </DropdownMenuContent>
            </DropdownMenu>
          </div>
        </div>
      }
    />
  );
}

function LoopFacts({ loop }: { loop: CachedLoop }) {
  const t = useTranslations('loops');
  const { slug, cron_expression, agent_slug, description } = loop;
  // An empty fact is left out together with its label, so a loop may show just its slug. The
  // description takes the space that is left in the row, moves to the next row when that is less
  // than 10rem (`basis-40`), and is cut to one line with the full text in its `title`.
  return (
    <span className="flex select-text flex-wrap items-baseline gap-x-4 gap-y-1 text-xs">
      <code className="font-mono">{slug}</code>
      {cron_expression && (
        <span>
          {t('schedule')} <code className="font-mono text-foreground">{cron_expression}</code>
        </span>
      )}
      {agent_slug && (
        <span>
          {t('agent')} <code className="font-mono text-foreground">{agent_slug}</code>
        </span>
      )}
      {description && (
        <span className="min-w-0 flex-1 basis-40 truncate" title={description}>
          {description}
        </span>
      )}
    </span>
  );
}
