/*
 * Takes the organisation and the loop from the route's parameters, and shows that loop's pane
 * inside `LoopsScreen`.
 */
import { LoopDetailPane } from '@/components/loops/detail/LoopDetailPane.tsx';
import { LoopsScreen } from '@/components/loops/LoopsScreen.tsx';
import { useParams } from '@/lib/navigation/navigation.ts';

export default function LoopDetailPage() {
  const { org = '', slug = '' } = useParams();
  return (
    <LoopsScreen>
      <LoopDetailPane slug={slug} orgSlug={org} />
    </LoopsScreen>
  );
}
