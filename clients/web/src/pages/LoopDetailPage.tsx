import { LoopDetailPane } from '@/components/loops/detail/LoopDetailPane.tsx';
import { useParams } from '@/lib/navigation/navigation.ts';

export default function LoopDetailPage() {
  const { org = '', slug = '' } = useParams();
  return <LoopDetailPane slug={slug} orgSlug={org} />;
}
