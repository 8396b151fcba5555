// One connection to a git hosting service.
import type { RepositoryProvider } from '@corvantile/schema/user_credential';
import { FlaskConical, Settings } from 'lucide-react';
import { GitProviderIcon } from '@/components/repositories/GitProviderIcon.tsx';
import { cn } from '@/components/ui/class-names.ts';
import { DeleteButton } from '@/components/ui/DeleteButton.tsx';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { StateTag } from '@/components/ui/StateTag.tsx';
import type { Translator } from '@/lib/i18n/translations.tsx';

export interface GitProviderCardProps {
  provider: RepositoryProvider;
  testing: boolean;
  deleting: boolean;
  onEdit: () => void;
  onDelete: () => void;
  onTestConnection: () => void;
  t: Translator;
}

export function GitProviderCard({
  provider,
  testing,
  deleting,
  onEdit,
  onDelete,
  onTestConnection,
  t,
}: GitProviderCardProps) {
  const { name, baseUrl, providerType, isActive, isDefault } = provider;
  const text = (key: string) => t(`settings.gitSettings.providers.${key}`);
  return (
    <li aria-label={name} className="flex items-center gap-3 px-4 py-3">
      <div className={cn('flex min-w-0 flex-1 items-center gap-3', !isActive && 'opacity-60')}>
        <GitProviderIcon provider={providerType} className="size-5" />
        <div className="min-w-0">
          <p className="flex flex-wrap items-center gap-x-2 gap-y-1">
            <span className="min-w-0 break-words font-medium">{name}</span>
            {isDefault && <StateTag tone="info">{text('default')}</StateTag>}
            {!isActive && <StateTag>{text('disabled')}</StateTag>}
          </p>
          <p className="break-words text-muted-foreground text-xs">{baseUrl}</p>
        </div>
      </div>
      <div className="flex shrink-0 items-center gap-1">
        <IconButton label={text('test')} busy={testing} onClick={onTestConnection}>
          <FlaskConical />
        </IconButton>
        <IconButton label={t('common.edit')} onClick={onEdit}>
          <Settings />
        </IconButton>
        <DeleteButton busy={deleting} onClick={onDelete} />
      </div>
    </li>
  );
}
