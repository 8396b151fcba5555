// The detail view of a repository: its address, its webhook, and the extensions that agents get with it.
import { FolderGit2 } from 'lucide-react';
import { useState } from 'react';
import { CapabilitiesTab } from '@/components/extensions/CapabilitiesTab.tsx';
import { ConfirmDialog } from '@/components/ui/ConfirmDialog.tsx';
import { ErrorState } from '@/components/ui/ErrorState.tsx';
import { MissingRecord } from '@/components/ui/MissingRecord.tsx';
import { CenteredSpinner } from '@/components/ui/Spinner.tsx';
import { Tabs, TabsContent, TabsList, TabsTrigger } from '@/components/ui/Tabs.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { WebhookSettingsCard } from '../webhook/WebhookSettingsCard.tsx';
import { EditRepositoryModal } from './EditRepositoryModal.tsx';
import { RepositoryHeader } from './RepositoryHeader.tsx';
import { RepositoryGitProviderCard, RepositoryInfoCard } from './RepositoryInfoCard.tsx';
import { useRepositoryDetail } from './use-repository-detail.ts';

/**
 * Loads one repository and shows, depending on the kind of state, a spinner, an error, a note that
 * the record is missing, or the full view. useRepositoryDetail provides the state along with
 * loading, saving and deleting; the component itself adds only whether the edit dialog is open.
 * Edits go to saveChange, and a change of the webhook's status loads the record again.
 */
export interface InfraRepositoryDetailProps {
  repositoryId: number;
  onBack: () => void;
}

/** Give it the repository's id as its key: its state belongs to one repository. */
export function InfraRepositoryDetail({ repositoryId, onBack }: InfraRepositoryDetailProps) {
  const t = useTranslations();
  const { state, loadRepository, saveChange, handleDelete, deleting, deleteDialog } = useRepositoryDetail(
    t,
    repositoryId,
  );
  // The edit dialog has no open prop, so this flag mounts and unmounts it.
  const [isEditing, setEditing] = useState(false);

  // The record can turn missing while its deletion is still running. The spinner then stays,
  // instead of the "not found" note flashing up for something the user has just deleted.
  if (state.kind === 'loading' || (state.kind === 'missing' && deleting))
    return <CenteredSpinner className="h-60" />;
  // Loading again may help here, so a retry is offered; a missing record below offers only the way
  // back.
  if (state.kind === 'failed') {
    return <ErrorState size="full" what="repository" description={state.reason} onRetry={loadRepository} />;
  }
  if (state.kind === 'missing') {
    return (
      <MissingRecord
        icon={FolderGit2}
        title={t('repositories.detail.notFound')}
        backText={t('repositories.detail.backToList')}
        onBack={onBack}
      />
    );
  }
  // Relies on the returns above having ruled out the kinds that carry no repository. A new kind
  // without one needs its own return before this line.
  const { repository } = state;
  // The header's delete button only calls handleDelete. The question it leads to is drawn by the
  // ConfirmDialog at the end, which gets its props from the same hook and so has to stay in this
  // tree.
  return (
    <>
      <RepositoryHeader
        repository={repository}
        onEdit={() => setEditing(true)}
        onDelete={handleDelete}
        deleting={deleting}
      />
      <Tabs defaultValue="info" className="mt-4">
        <TabsList>
          <TabsTrigger value="info">{t('repositories.detail.information')}</TabsTrigger>
          <TabsTrigger value="extensions">{t('repositories.detail.extensions')}</TabsTrigger>
        </TabsList>
        <TabsContent value="info" className="@container mt-4">
          <div className="grid gap-4 @2xl:grid-cols-2">
            <RepositoryInfoCard repository={repository} />
            <RepositoryGitProviderCard repository={repository} />
            <WebhookSettingsCard
              repository={repository}
              onStatusChange={() => void loadRepository()}
              className="@2xl:col-span-2"
            />
          </div>
        </TabsContent>
        <TabsContent value="extensions" className="mt-4">
          <CapabilitiesTab repositoryId={repositoryId} />
        </TabsContent>
      </Tabs>
      {isEditing && (
        <EditRepositoryModal repository={repository} onClose={() => setEditing(false)} onSave={saveChange} />
      )}
      <ConfirmDialog {...deleteDialog} />
    </>
  );
}
