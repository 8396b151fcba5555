// The panel's empty state: says why there is nothing to show.
import { SquareTerminal } from 'lucide-react';
import type { ReactNode } from 'react';
import type { Translator } from '@/lib/i18n/translations.tsx';

export interface PanelHintProps {
  icon?: ReactNode;
  text: string;
  /** A second, smaller line. */
  detail?: string;
}

export function PanelHint({ icon, text, detail }: PanelHintProps) {
  return (
    <div className="flex h-full min-h-16 flex-col items-center justify-center gap-1 px-4 text-center text-muted-foreground [&>svg]:size-5">
      {icon}
      <p>{text}</p>
      {detail && <p className="text-xs">{detail}</p>}
    </div>
  );
}

export function SelectPodFirst({ t }: { t: Translator }) {
  return <PanelHint icon={<SquareTerminal />} text={t('ide.bottomPanel.selectPodFirst')} />;
}
