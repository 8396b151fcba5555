// The delete button of a row. The caller asks for confirmation.
import { Trash2 } from 'lucide-react';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { IconButton, type IconButtonProps } from './IconButton.tsx';

export function DeleteButton(props: Pick<IconButtonProps, 'busy' | 'onClick'>) {
  const t = useTranslations('common');
  return (
    <IconButton {...props} label={t('delete')} className="text-destructive hover:text-destructive">
      <Trash2 />
    </IconButton>
  );
}
