// Chooses the credential that new pods use for git.
import { Check } from 'lucide-react';
import { Card } from '@/components/ui/Card.tsx';
import { cn } from '@/components/ui/class-names.ts';
import { GradualList } from '@/components/ui/GradualList.tsx';
import { Spinner } from '@/components/ui/Spinner.tsx';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { CredentialTypeIcon } from './CredentialTypeIcon.tsx';
import { getCredentialTypeLabel } from './credential-types.ts';
import { type CredentialChoice, RUNNER_LOCAL, type SelectableCredential } from './git-settings-data.ts';

export interface DefaultCredentialSectionProps {
  credentials: readonly SelectableCredential[];
  /** The one that is being made the default. */
  choosing: CredentialChoice | undefined;
  /** Without an id for the runner's own configuration. */
  onSetDefault: (id?: number) => void;
  t: Translator;
}

export function DefaultCredentialSection({
  credentials,
  choosing,
  onSetDefault,
  t,
}: DefaultCredentialSectionProps) {
  const text = (key: string) => t(`settings.gitSettings.defaultCredential.${key}`);
  return (
    <Card title={text('title')} description={text('description')}>
      <GradualList
        // Room for the focus ring, which `content-visibility` would cut.
        className="-m-1 divide-y-0"
        items={credentials}
        row={({ id, name, type, isDefault }) => (
          <li key={id} className="p-1">
            <button
              type="button"
              aria-pressed={isDefault}
              onClick={() => onSetDefault(id === RUNNER_LOCAL ? undefined : id)}
              className={cn(
                'focus-ring flex min-h-13 w-full items-center gap-3 rounded-md border px-3 py-2 text-left hover:bg-accent',
                isDefault && 'border-primary bg-primary/5 hover:bg-primary/10',
              )}
            >
              <span
                className={cn(
                  'flex size-8 shrink-0 items-center justify-center rounded-full [&>svg]:size-4',
                  isDefault ? 'bg-primary text-primary-foreground' : 'bg-secondary text-muted-foreground',
                )}
              >
                <CredentialTypeIcon type={type} />
              </span>
              <span className="min-w-0 flex-1">
                <span className="block truncate font-medium" title={name}>
                  {name}
                </span>
                <span className="block text-muted-foreground text-xs">
                  {type === RUNNER_LOCAL ? text('runnerLocalHint') : getCredentialTypeLabel(type)}
                </span>
              </span>
              {choosing === id ? (
                <Spinner size="sm" />
              ) : (
                isDefault && <Check aria-hidden="true" className="size-4 shrink-0 text-primary" />
              )}
            </button>
          </li>
        )}
      />
    </Card>
  );
}
