// Adds a repository to the organisation: one that a git connection offers, or one described by hand.

import type { CachedRepository } from '@corvantile/state/repository/repository-records.ts';
import { X } from 'lucide-react';
import type { FormEvent } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import {
  Dialog,
  DialogBody,
  DialogContent,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '@/components/ui/Dialog.tsx';
import { focusFirstEmpty } from '@/components/ui/focus-first-empty.ts';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { Notice } from '@/components/ui/Notice.tsx';
import { focusDialogItself } from '@/components/ui/return-focus.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { BrowseStep } from './BrowseStep.tsx';
import { ConfirmStep } from './ConfirmStep.tsx';
import { ManualStep } from './ManualStep.tsx';
import { SourceStep } from './SourceStep.tsx';
import { useImportWizard } from './use-import-wizard.ts';

/**
 * Holds the import wizard in a dialog and draws one step of it at a time. The wizard's state
 * decides which step component is shown, which notice stands above it and which button the footer
 * has. One form wraps all the steps, so Enter and the submit buttons pass through a single handler
 * that acts by step. The wizard gets the close and import callbacks and calls them itself after an
 * import.
 */
export interface ImportRepositoryModalProps {
  open: boolean;
  onClose: () => void;
  /** The store fetches its list again in any case. */
  onImported?: () => void;
  existingRepositories?: readonly CachedRepository[];
}

/** Only its buttons close it. */
export function ImportRepositoryModal({ open, ...rest }: ImportRepositoryModalProps) {
  // The content is rendered only when open, so the wizard's hooks, and with them the loading of
  // connections, do not run for a closed dialog.
  return (
    <Dialog open={open}>
      {open && (
        <DialogContent
          aria-describedby={undefined}
          // The first button would close the dialog, and the connections are not loaded yet.
          onOpenAutoFocus={focusDialogItself}
          className="max-w-xl"
        >
          <ImportRepositoryModalContent {...rest} />
        </DialogContent>
      )}
    </Dialog>
  );
}

/**
 * The keys are the values of WizardStep; a new step needs an entry here, and a branch in submit if
 * it can be submitted.
 */
const STEPS = { source: SourceStep, browse: BrowseStep, manual: ManualStep, confirm: ConfirmStep };

/**
 * One shared array, so that the default is the same object on every render.
 */
const NONE: readonly CachedRepository[] = [];

/** Mounted only while the dialog is open. */
function ImportRepositoryModalContent({
  onClose,
  onImported,
  existingRepositories = NONE,
}: Omit<ImportRepositoryModalProps, 'open'>) {
  const t = useTranslations();
  const wizard = useImportWizard({ onClose, onImported, existingRepositories, t });
  const { step, errors, importing } = wizard.state;
  // The step is also the element's key below, so a change of step mounts a new component and its
  // autoFocus field takes the focus.
  const Step = STEPS[step];

  const submit = (event: FormEvent<HTMLFormElement>) => {
    // Without this the browser would send the form itself and load the page anew.
    event.preventDefault();
    // A new search starts at page 1, as the page on show may not exist among its results.
    if (step === 'browse') wizard.loadRepositories(1);
    // handleManualContinue returns false when a required field is empty; only then is the focus
    // moved, to a field of this form.
    if (step === 'manual' && !wizard.handleManualContinue()) focusFirstEmpty(event.currentTarget);
    if (step === 'confirm') void wizard.handleImport();
  };

  return (
    <form noValidate onSubmit={submit}>
      <DialogHeader className="flex items-center justify-between">
        <DialogTitle>{t('repositories.modal.title')}</DialogTitle>
        <IconButton label={t('common.close')} onClick={onClose}>
          <X />
        </IconButton>
      </DialogHeader>
      <DialogBody className="flex flex-col gap-4">
        <Notice>{errors[step]}</Notice>
        <Step key={step} wizard={wizard} t={t} />
      </DialogBody>
      <DialogFooter>
        <Button type="button" variant="outline" onClick={onClose}>
          {t('common.cancel')}
        </Button>
        {step === 'manual' && <Button type="submit">{t('repositories.modal.continue')}</Button>}
        {step === 'confirm' && (
          <Button type="submit" loading={importing}>
            {importing ? '...' : t('repositories.modal.importRepository')}
          </Button>
        )}
      </DialogFooter>
    </form>
  );
}
