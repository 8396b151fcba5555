// The head of a repository's detail view: its name, the way back to the list, and its actions.
import type { CachedRepository } from '@corvantile/state/repository/repository-records.ts';
import { Pencil, Share2, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { ShareDialog } from '@/components/pods/ShareDialog.tsx';
import { Button } from '@/components/ui/Button.tsx';
import { PageHeader } from '@/components/ui/PageHeader.tsx';
import { StateTag } from '@/components/ui/StateTag.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { Link } from '@/lib/navigation/Link.tsx';
import { useParams } from '@/lib/navigation/navigation.ts';
import { GitProviderIcon } from '../GitProviderIcon.tsx';

/**
 * Draws the head of the detail view: provider icon, name, state tags, actions and a path back to
 * the list. Editing and deleting go up through callbacks, and the progress of a deletion comes
 * back as a prop. Sharing is handled here: a local flag opens the ShareDialog, and its button
 * exists only for private repositories.
 */
export interface RepositoryHeaderProps {
  repository: CachedRepository;
  onEdit: () => void;
  onDelete: () => void;
  /**
   * While true, the delete button is in its loading state and the bin icon is left out.
   */
  deleting: boolean;
}

export function RepositoryHeader({ repository, onEdit, onDelete, deleting }: RepositoryHeaderProps) {
  const t = useTranslations();
  // Taken from the route, so the link back stays within the organisation on display: "acme" gives
  // "/acme/infra?tab=repositories".
  const { org } = useParams();
  // ShareDialog stays mounted and gets this flag as open; it also gets the setter, so it can close
  // itself.
  const [isSharing, setSharing] = useState(false);
  const { name, slug, provider_type, visibility, is_active } = repository;
  // Decides both the tag and the share button. Any other visibility gets neither.
  const isPrivate = visibility === 'private';
  // Only exceptions are tagged: an active repository that isn't private shows no tag at all.
  return (
    <>
      <PageHeader
        before={<GitProviderIcon provider={provider_type} className="size-5 text-muted-foreground" />}
        title={name}
        after={
          <>
            {!is_active && <StateTag>{t('repositories.inactive')}</StateTag>}
            {isPrivate && <StateTag tone="info">{t('repositories.repository.private')}</StateTag>}
          </>
        }
        description={<span className="break-words">{slug}</span>}
        actions={
          <>
            {isPrivate && (
              <Button variant="outline" size="sm" onClick={() => setSharing(true)}>
                <Share2 />
                {t('share.share')}
              </Button>
            )}
            <Button variant="outline" size="sm" onClick={onEdit}>
              <Pencil />
              {t('common.edit')}
            </Button>
            <Button variant="destructive" size="sm" loading={deleting} onClick={onDelete}>
              {!deleting && <Trash2 />}
              {t('common.delete')}
            </Button>
          </>
        }
      />
      <nav aria-label={t('repositories.title')} className="mt-2 flex gap-1.5 text-muted-foreground text-xs">
        <Link
          href={`/${org}/infra?tab=repositories`}
          className="focus-ring shrink-0 rounded-sm hover:text-foreground hover:underline"
        >
          {t('repositories.title')}
        </Link>
        <span>/</span>
        <span aria-current="page" className="min-w-0 truncate text-foreground">
          {name}
        </span>
      </nav>
      <ShareDialog
        open={isSharing}
        onOpenChange={setSharing}
        resourceType="repository"
        resourceId={String(repository.id)}
      />
    </>
  );
}
