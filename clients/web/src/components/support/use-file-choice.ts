// Takes in the files that a user chooses for a support ticket or a reply: all of a choice, or none when one is too large.
import { toast } from 'sonner';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { type KeptFile, keepFile } from '@/lib/saved-text/kept-files.ts';

export const MAX_FILE_SIZE = 10 * 1024 * 1024;

export function useFileChoice(
  onChoose: (files: readonly KeptFile[]) => void,
): (chosen: readonly File[]) => void {
  const t = useTranslations();
  return (chosen) => {
    if (chosen.some(({ size }) => size > MAX_FILE_SIZE))
      toast.error(t('support.fileTooLarge', { max: '10MB' }));
    else if (chosen.length > 0) onChoose(chosen.map(keepFile));
  };
}
