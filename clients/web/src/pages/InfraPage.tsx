// The runners and repositories of an organisation; the address says which section, and which item of it.
import { useEffect } from 'react';
import { InfraRunnerSection } from '@/components/infra/InfraRunnerSection.tsx';
import { RepoSection } from '@/components/infra/RepoSection.tsx';
import type { InfraSectionProps } from '@/components/infra/section-props.ts';
import { useParams, useRouter, useSearchParams } from '@/lib/navigation/navigation.ts';

export default function InfraPage() {
  const router = useRouter();
  const { org = '' } = useParams();
  const query = useSearchParams();
  const tab = query.get('tab') || undefined;
  const id = query.get('id');

  useEffect(() => {
    if (!tab) router.replace(`/${org}/infra?tab=runners`);
  }, [tab, org, router]);

  const section: InfraSectionProps = {
    orgSlug: org,
    selectedId: id ? Number(id) : Number.NaN,
    idMissing: !id,
    onBack: () => router.push(`/${org}/infra?tab=${tab ?? 'runners'}`),
  };
  if (!tab) return null;
  return (
    <div className="mx-auto w-full max-w-[1400px] p-6">
      {tab === 'runners' ? <InfraRunnerSection {...section} /> : <RepoSection {...section} />}
    </div>
  );
}
