// One git credential of the user's own.
import { DeleteButton } from '@/components/ui/DeleteButton.tsx';
import { StateTag } from '@/components/ui/StateTag.tsx';
import type { GitCredentialRecord } from '@/lib/account/git-credential-client.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { CredentialTypeIcon } from './CredentialTypeIcon.tsx';
import { getCredentialTypeLabel } from './credential-types.ts';

export interface GitCredentialCardProps {
  credential: GitCredentialRecord;
  deleting: boolean;
  onDelete: () => void;
  t: Translator;
}

export function GitCredentialCard({ credential, deleting, onDelete, t }: GitCredentialCardProps) {
  const { name, credential_type, fingerprint, host_pattern } = credential;
  return (
    <li aria-label={name} className="flex items-center gap-3 px-4 py-3">
      <CredentialTypeIcon type={credential_type} className="size-5 shrink-0 text-muted-foreground" />
      <div className="min-w-0 flex-1">
        <p className="flex flex-wrap items-center gap-x-2 gap-y-1">
          <span className="min-w-0 break-words font-medium">{name}</span>
          <StateTag>{getCredentialTypeLabel(credential_type)}</StateTag>
        </p>
        {fingerprint && (
          <p className="truncate font-mono text-muted-foreground text-xs" title={fingerprint}>
            {fingerprint}
          </p>
        )}
        {host_pattern && (
          <p className="break-words text-muted-foreground text-xs">
            {t('settings.gitSettings.credentials.hostPattern')}: {host_pattern}
          </p>
        )}
      </div>
      <DeleteButton busy={deleting} onClick={onDelete} />
    </li>
  );
}
