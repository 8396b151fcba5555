// Terminal or conversation, where an agent offers both.
import { MessagesSquare, SquareTerminal } from 'lucide-react';
import { useId } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { cn } from '@/components/ui/class-names.ts';
import { Label } from '@/components/ui/Label.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { POD_MODE_ACP, POD_MODE_PTY } from './interaction-modes.ts';

const MODES = [
  { mode: POD_MODE_PTY, textKey: 'ide.createPod.modePty', icon: SquareTerminal },
  { mode: POD_MODE_ACP, textKey: 'ide.createPod.modeAcp', icon: MessagesSquare },
];

export interface InteractionModeToggleProps {
  supportedModes: readonly string[];
  interactionMode: string;
  onModeChange: (mode: string) => void;
}

export function InteractionModeToggle({
  supportedModes,
  interactionMode,
  onModeChange,
}: InteractionModeToggleProps) {
  const t = useTranslations();
  const labelId = useId();
  if (supportedModes.length < 2) return null;
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset's legend can't be laid out like the other labels
    <div role="group" aria-labelledby={labelId} className="flex flex-col gap-2">
      <Label id={labelId}>{t('ide.createPod.interactionMode')}</Label>
      <div className="flex gap-2">
        {MODES.filter(({ mode }) => supportedModes.includes(mode)).map(({ mode, textKey, icon: Icon }) => (
          <Button
            key={mode}
            type="button"
            variant="outline"
            aria-pressed={mode === interactionMode}
            onClick={() => onModeChange(mode)}
            className={cn(
              'min-w-0 flex-1 px-2',
              mode === interactionMode
                ? 'border-primary text-primary hover:text-primary'
                : 'text-muted-foreground',
            )}
          >
            <Icon />
            <span className="truncate">{t(textKey)}</span>
          </Button>
        ))}
      </div>
    </div>
  );
}
