// Files that are chosen and not yet sent.
import { useState } from 'react';
import { toast } from 'sonner';
import { useTranslations } from '@/lib/i18n/translations.tsx';

export const MAX_FILE_SIZE = 10 * 1024 * 1024;

export interface PendingFiles {
  files: readonly File[];
  /** All of a choice, or none when one is too large. */
  add: (chosen: readonly File[]) => void;
  /** Without those that were sent, or taken out again. */
  remove: (gone: readonly File[]) => void;
}

export function usePendingFiles(): PendingFiles {
  const t = useTranslations();
  const [files, setFiles] = useState<readonly File[]>([]);
  return {
    files,
    add(chosen) {
      if (chosen.some(({ size }) => size > MAX_FILE_SIZE)) {
        toast.error(t('support.fileTooLarge', { max: '10MB' }));
      } else {
        setFiles((current) => [...current, ...chosen]);
      }
    },
    remove: (gone) => setFiles((current) => current.filter((file) => !gone.includes(file))),
  };
}
