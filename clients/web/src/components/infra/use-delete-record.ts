// Deletes the record of a detail view after a confirmation, and goes back to the list.
import { useEffect, useRef, useState } from 'react';
import { toast } from 'sonner';
import type { ConfirmDialogProps } from '@/components/ui/ConfirmDialog.tsx';
import { useConfirmDialog } from '@/components/ui/use-confirm-dialog.ts';
import { getLocalizedErrorMessage } from '@/lib/errors/api-error.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { useParams, useRouter } from '@/lib/navigation/navigation.ts';

export interface DeleteRecordOptions {
  t: Translator;
  /** The catalog group of the confirmation's texts. */
  texts: string;
  tab: 'runners' | 'repositories';
  /** Must also remove the record from the store's list, or it would be chosen from there again. */
  deleteRecord: () => Promise<void>;
}

export function useDeleteRecord({ t, texts, tab, deleteRecord }: DeleteRecordOptions): {
  handleDelete: () => Promise<void>;
  /** True until the view is gone. An event may remove the record before the reply comes: that is no "not found". */
  deleting: boolean;
  deleteDialog: ConfirmDialogProps;
} {
  const { org = '' } = useParams();
  const router = useRouter();
  const { confirm, dialogProps } = useConfirmDialog();
  const [deleting, setDeleting] = useState(false);
  const isShown = useRef(false);
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);

  const handleDelete = async () => {
    const confirmed = await confirm({
      variant: 'destructive',
      title: t(`${texts}.title`),
      description: t(`${texts}.description`),
      confirmText: t('common.delete'),
      cancelText: t('common.cancel'),
    });
    if (!confirmed) return;
    setDeleting(true);
    try {
      await deleteRecord();
      // The user may have opened something else meanwhile.
      if (isShown.current) router.push(`/${org}/infra?tab=${tab}`);
    } catch (error) {
      console.error('Failed to delete:', error);
      toast.error(getLocalizedErrorMessage(error, t, t('common.error')));
      setDeleting(false);
    }
  };
  return { handleDelete, deleting, deleteDialog: dialogProps };
}
