// The choice between terminal and conversation, for agents that offer both, with an explanation.
import { MessagesSquare, SquareTerminal } from 'lucide-react';
import { Label } from '@/components/ui/Label.tsx';
import { SegmentedControl } from '@/components/ui/SegmentedControl.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { POD_MODE_ACP, POD_MODE_PTY } from './interaction-modes.ts';

/**
 * The order here is the order of the segments, whatever the order in `supportedModes`. A supported
 * mode without an entry here isn't offered.
 */
const MODES = [
  {
    mode: POD_MODE_PTY,
    textKey: 'ide.createPod.modePty',
    hintKey: 'ide.createPod.modePtyHint',
    icon: SquareTerminal,
  },
  {
    mode: POD_MODE_ACP,
    textKey: 'ide.createPod.modeAcp',
    hintKey: 'ide.createPod.modeAcpHint',
    icon: MessagesSquare,
  },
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
  // With one mode or none there is nothing to choose. The current mode isn't changed or reported
  // in that case, so the caller must set it to a supported one itself.
  if (supportedModes.length < 2) return null;
  const label = t('ide.createPod.interactionMode');
  // Undefined if the current mode has no entry in the table; the explanation below the control is
  // then left out.
  const chosen = MODES.find(({ mode }) => mode === interactionMode);
  // The visible label is hidden from assistive technology because the control gets the same text
  // as its own label, and it would otherwise be read twice.
  return (
    <div className="flex flex-col gap-2">
      <Label aria-hidden="true">{label}</Label>
      <SegmentedControl
        label={label}
        value={interactionMode}
        onValueChange={onModeChange}
        options={MODES.filter(({ mode }) => supportedModes.includes(mode)).map(
          ({ mode, textKey, hintKey, icon: Icon }) => ({
            value: mode,
            label: t(textKey),
            icon: <Icon />,
            title: t(hintKey),
          }),
        )}
      />
      {chosen && <p className="text-muted-foreground text-xs">{t(chosen.hintKey)}</p>}
    </div>
  );
}
