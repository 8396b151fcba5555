// One runner on a page of its own.
import { ArrowLeft } from 'lucide-react';
import { InfraRunnerDetail } from '@/components/runners/detail/InfraRunnerDetail.tsx';
import { buttonLook } from '@/components/ui/button-look.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { Link } from '@/lib/navigation/Link.tsx';
import { useParams, useRouter } from '@/lib/navigation/navigation.ts';

/**
 * Shows the runner whose id is in the route, below a link to the list of runners. The link and the
 * detail's `onBack` share one address; for the organisation `acme` it is
 * `/acme/infra?tab=runners`. The id doubles as the React key, so another runner starts with fresh
 * state.
 */
export default function RunnerDetailPage() {
  const t = useTranslations('common');
  const router = useRouter();
  const { org, id } = useParams();
  const runners = `/${org}/infra?tab=runners`;
  return (
    <div className="mx-auto flex w-full max-w-[1400px] flex-col items-start gap-3 p-6">
      <Link href={runners} className={buttonLook({ variant: 'ghost', size: 'sm' })}>
        <ArrowLeft />
        {t('back')}
      </Link>
      <div className="w-full">
        <InfraRunnerDetail key={id} runnerId={Number(id)} onBack={() => router.push(runners)} />
      </div>
    </div>
  );
}
