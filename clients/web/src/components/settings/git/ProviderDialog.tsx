// The frame of the dialogs that add and edit a git connection. A press beside it doesn't close it, which could discard a
// token.
import type { FormEvent, ReactNode } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { Notice } from '@/components/ui/Notice.tsx';
import {
  ResponsiveDialog,
  ResponsiveDialogBody,
  ResponsiveDialogContent,
  ResponsiveDialogFooter,
  ResponsiveDialogHeader,
  ResponsiveDialogTitle,
} from '@/components/ui/ResponsiveDialog.tsx';
import type { DialogSave } from '@/components/ui/use-dialog-save.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';

export interface ProviderDialogProps {
  title: string;
  onClose: () => void;
  /** Without it there is no footer. */
  onSave?: (form: HTMLFormElement) => void;
  state: DialogSave;
  children: ReactNode;
  t: Translator;
}

const stays = () => {};

export function ProviderDialog({ title, onClose, onSave, state, children, t }: ProviderDialogProps) {
  const submit = (event: FormEvent<HTMLFormElement>) => {
    event.preventDefault();
    onSave?.(event.currentTarget);
  };
  return (
    <ResponsiveDialog open onOpenChange={stays}>
      <ResponsiveDialogContent>
        <ResponsiveDialogHeader onClose={onClose}>
          <ResponsiveDialogTitle>{title}</ResponsiveDialogTitle>
        </ResponsiveDialogHeader>
        <form noValidate onSubmit={submit}>
          <ResponsiveDialogBody className="flex flex-col gap-4">
            <Notice>{state.failure}</Notice>
            {children}
          </ResponsiveDialogBody>
          {onSave && (
            <ResponsiveDialogFooter>
              <Button type="button" variant="outline" onClick={onClose}>
                {t('common.cancel')}
              </Button>
              <Button type="submit" loading={state.saving}>
                {t(state.saving ? 'common.loading' : 'common.save')}
              </Button>
            </ResponsiveDialogFooter>
          )}
        </form>
      </ResponsiveDialogContent>
    </ResponsiveDialog>
  );
}
