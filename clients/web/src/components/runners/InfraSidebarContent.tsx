// The side panel of the infrastructure page: the runners or the repositories, depending on the address.
import RepositoriesSidebarContent from '@/components/repositories/RepositoriesSidebarContent.tsx';
import { cn } from '@/components/ui/class-names.ts';
import { Tabs, TabsContent, TabsList, TabsTrigger } from '@/components/ui/Tabs.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useParams, useRouter, useSearchParams } from '@/lib/navigation/navigation.ts';
import { useCurrentOrg } from '@/lib/session/auth-store.ts';
import RunnersSidebarContent from './RunnersSidebarContent.tsx';

/**
 * Each entry is at once the tab parameter in the address, the value of its trigger and the end of
 * the key 'infra.tabs.…'. Their order is the order on screen.
 */
const INFRA_TABS = ['runners', 'repositories'] as const;

export interface InfraSidebarContentProps {
  className?: string;
  onAddRunner?: () => void;
  onImportRepo?: () => void;
}

/**
 * Keeps no state for the chosen tab: a press pushes a new address, and the tab is read back from
 * it on the next render. Back and forward in the browser therefore switch tabs too.
 */
export default function InfraSidebarContent({
  className,
  onAddRunner,
  onImportRepo,
}: InfraSidebarContentProps) {
  const t = useTranslations();
  const router = useRouter();
  const { org } = useParams();
  // Stands in for the organization when the route doesn't name one.
  const currentOrg = useCurrentOrg();
  // A missing or blank parameter means the runners. An unknown value shows them as well, since
  // their content takes the tab's own value and so still matches.
  const tab = useSearchParams().get('tab') || 'runners';
  return (
    <Tabs
      value={tab}
      onValueChange={(next) => router.push(`/${org ?? currentOrg?.slug}/infra?tab=${next}`)}
      className={cn('flex h-full flex-col', className)}
    >
      <TabsList className="mx-2 mt-2 flex shrink-0">
        {INFRA_TABS.map((each) => (
          <TabsTrigger key={each} value={each} className="flex-1">
            {t(`infra.tabs.${each}`)}
          </TabsTrigger>
        ))}
      </TabsList>
      {tab === 'repositories' ? (
        <TabsContent value="repositories" className="mt-0 min-h-0 flex-1">
          <RepositoriesSidebarContent onImportRepo={onImportRepo} />
        </TabsContent>
      ) : (
        <TabsContent value={tab} className="mt-0 min-h-0 flex-1">
          <RunnersSidebarContent onAddRunner={onAddRunner} />
        </TabsContent>
      )}
    </Tabs>
  );
}
