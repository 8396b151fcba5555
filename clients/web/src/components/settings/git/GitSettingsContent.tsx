// The git settings of the user: the default credential of new pods, connections to hosting services, and credentials.
import type { RepositoryProvider } from '@corvantile/schema/user_credential';
import { Plus } from 'lucide-react';
import { useRef, useState } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { Card } from '@/components/ui/Card.tsx';
import { ConfirmDialog } from '@/components/ui/ConfirmDialog.tsx';
import { ErrorState } from '@/components/ui/ErrorState.tsx';
import { GradualList, type GradualListProps } from '@/components/ui/GradualList.tsx';
import { CenteredSpinner } from '@/components/ui/Spinner.tsx';
import { useConfirmDialog } from '@/components/ui/use-confirm-dialog.ts';
import { useKeptFocus } from '@/components/ui/use-kept-focus.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { OutcomeMessages } from '../OutcomeMessages.tsx';
import { AddCredentialDialog } from './AddCredentialDialog.tsx';
import { AddProviderDialog } from './AddProviderDialog.tsx';
import { DefaultCredentialSection } from './DefaultCredentialSection.tsx';
import { EditProviderDialog } from './EditProviderDialog.tsx';
import { GitCredentialCard } from './GitCredentialCard.tsx';
import { GitProviderCard } from './GitProviderCard.tsx';
import { getAllSelectableCredentials, ownCredentials } from './git-settings-data.ts';
import { useGitSettings } from './use-git-settings.ts';

type OpenDialog = 'provider' | 'credential' | RepositoryProvider;

export default function GitSettingsContent() {
  const t = useTranslations();
  const settings = useGitSettings(t);
  const { data, error, outcome } = settings;
  const { confirm, dialogProps } = useConfirmDialog();
  const [dialog, setDialog] = useState<OpenDialog>();
  const text = (key: string) => t(`settings.gitSettings.${key}`);

  const askAndDelete = async (
    what: 'providers' | 'credentials',
    name: string,
    remove: () => Promise<boolean>,
  ) => {
    const confirmed = await confirm({
      variant: 'destructive',
      title: text(`${what}.deleteDialog.title`),
      subject: name,
      description: text(`${what}.deleteDialog.description`),
      confirmText: t('common.delete'),
      cancelText: t('common.cancel'),
    });
    if (confirmed) await remove();
  };

  if (!data) {
    if (!error) return <CenteredSpinner className="h-60" />;
    return (
      <Card>
        <ErrorState size="compact" title={text('failedToLoad')} onRetry={() => void settings.refetch()} />
      </Card>
    );
  }
  const credentials = ownCredentials(data);
  const close = () => setDialog(undefined);
  return (
    <div className="flex flex-col gap-4">
      <OutcomeMessages {...outcome} />
      <DefaultCredentialSection
        credentials={getAllSelectableCredentials(data)}
        choosing={settings.choosing}
        onSetDefault={(id) => void settings.handleSetDefault(id)}
        t={t}
      />
      <ListCard
        title={text('providers.title')}
        description={text('providers.description')}
        addText={text('providers.add')}
        onAdd={() => setDialog('provider')}
        empty={text('providers.empty')}
        items={data.providers}
        row={(provider) => {
          const id = Number(provider.id);
          return (
            <GitProviderCard
              key={id}
              provider={provider}
              testing={settings.testing.has(id)}
              deleting={settings.deletingProviders.has(id)}
              onEdit={() => setDialog(provider)}
              onDelete={() =>
                void askAndDelete('providers', provider.name, () => settings.handleDeleteProvider(id))
              }
              onTestConnection={() => void settings.handleTestConnection(id)}
              t={t}
            />
          );
        }}
      />
      <ListCard
        title={text('credentials.title')}
        description={text('credentials.description')}
        addText={text('credentials.add')}
        onAdd={() => setDialog('credential')}
        empty={text('credentials.empty')}
        items={credentials}
        row={(credential) => (
          <GitCredentialCard
            key={credential.id}
            credential={credential}
            deleting={settings.deletingCredentials.has(credential.id)}
            onDelete={() =>
              void askAndDelete('credentials', credential.name, () =>
                settings.handleDeleteCredential(credential.id),
              )
            }
            t={t}
          />
        )}
      />
      <ConfirmDialog {...dialogProps} />
      {dialog === 'provider' && <AddProviderDialog onClose={close} onSuccess={settings.providerSaved} />}
      {typeof dialog === 'object' && (
        <EditProviderDialog provider={dialog} onClose={close} onSuccess={settings.providerSaved} />
      )}
      <AddCredentialDialog
        open={dialog === 'credential'}
        onOpenChange={close}
        onSuccess={settings.credentialSaved}
      />
    </div>
  );
}

interface ListCardProps<Item> extends Pick<GradualListProps<Item>, 'items' | 'row'> {
  title: string;
  description: string;
  addText: string;
  onAdd: () => void;
  /** The text without any rows. */
  empty: string;
}

function ListCard<Item>({ title, description, addText, onAdd, empty, ...list }: ListCardProps<Item>) {
  const rows = useRef<HTMLDivElement>(null);
  const add = useRef<HTMLButtonElement>(null);
  useKeptFocus(rows, () => add.current);
  return (
    <Card
      flush
      title={title}
      description={description}
      actions={
        <Button ref={add} type="button" variant="outline" size="sm" onClick={onAdd}>
          <Plus />
          {addText}
        </Button>
      }
    >
      <div ref={rows}>
        {list.items.length > 0 ? (
          <GradualList {...list} />
        ) : (
          <p className="px-4 py-4 text-muted-foreground">{empty}</p>
        )}
      </div>
    </Card>
  );
}
