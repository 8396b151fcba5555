// Terminal or conversation, where an agent offers both.
import { MessagesSquare, SquareTerminal } from 'lucide-react';
import { Label } from '@/components/ui/Label.tsx';
import { SegmentedControl } from '@/components/ui/SegmentedControl.tsx';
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
  if (supportedModes.length < 2) return null;
  const label = t('ide.createPod.interactionMode');
  return (
    <div className="flex flex-col gap-2">
      <Label aria-hidden="true">{label}</Label>
      <SegmentedControl
        label={label}
        value={interactionMode}
        onValueChange={onModeChange}
        options={MODES.filter(({ mode }) => supportedModes.includes(mode)).map(
          ({ mode, textKey, icon: Icon }) => ({ value: mode, label: t(textKey), icon: <Icon /> }),
        )}
      />
    </div>
  );
}
