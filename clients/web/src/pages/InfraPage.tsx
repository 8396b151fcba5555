// The runners and repositories of an organisation. The address contains the section and the selected item.
import { useEffect, useRef } from 'react';
import { InfraRunnerSection } from '@/components/infra/InfraRunnerSection.tsx';
import { RepoSection } from '@/components/infra/RepoSection.tsx';
import type { InfraSectionProps } from '@/components/infra/section-props.ts';
import { useKeptFocus } from '@/components/ui/use-kept-focus.ts';
import { useParams, useRouter, useSearchParams } from '@/lib/navigation/navigation.ts';

export default function InfraPage() {
  const router = useRouter();
  const { org = '' } = useParams();
  const query = useSearchParams();
  const tab = query.get('tab') || undefined;
  const id = query.get('id');
  const page = useRef<HTMLDivElement>(null);
  // The page changes when an item is deleted, or the first one is created.
  useKeptFocus(page);

  useEffect(() => {
    if (!tab) router.replace(`/${org}/infra?tab=runners`);
  }, [tab, org, router]);

  const section: InfraSectionProps = {
    orgSlug: org,
    selectedId: id ? Number(id) : Number.NaN,
    idMissing: !id,
    onBack: () => router.push(`/${org}/infra?tab=${tab ?? 'runners'}`),
  };
  return (
    <div ref={page} tabIndex={-1} className="mx-auto w-full max-w-[1400px] p-6 outline-none">
      {tab === 'runners' && <InfraRunnerSection {...section} />}
      {tab && tab !== 'runners' && <RepoSection {...section} />}
    </div>
  );
}
