// Takes the files that the user chooses for a support ticket or a reply. If one of them is too large, none is taken.
import { toast } from 'sonner';
import { addPendingFile, type PendingFile } from '@/lib/drafts/pending-files.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';

export const MAX_FILE_SIZE = 10 * 1024 * 1024;

export function useFileChoice(
  onChoose: (files: readonly PendingFile[]) => void,
): (chosen: readonly File[]) => void {
  const t = useTranslations();
  return (chosen) => {
    if (chosen.some(({ size }) => size > MAX_FILE_SIZE))
      toast.error(t('support.fileTooLarge', { max: '10MB' }));
    else if (chosen.length > 0) onChoose(chosen.map(addPendingFile));
  };
}
