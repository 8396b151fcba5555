// The head of an import step: a back button and a title.
import { ArrowLeft } from 'lucide-react';
import type { ReactNode } from 'react';
import { IconButton } from '@/components/ui/IconButton.tsx';
import type { Translator } from '@/lib/i18n/translations.tsx';
import type { ImportWizard } from './use-import-wizard.ts';

/** What every step gets. */
export interface StepProps {
  wizard: ImportWizard;
  t: Translator;
}

export function StepHead({ wizard, t, children }: StepProps & { children: ReactNode }) {
  return (
    <div className="flex items-center gap-2">
      <IconButton label={t('common.back')} onClick={wizard.goBack}>
        <ArrowLeft />
      </IconButton>
      <h3 className="min-w-0 truncate font-semibold text-base">{children}</h3>
    </div>
  );
}
