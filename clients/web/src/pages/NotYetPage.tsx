// Stands for a page that this version doesn't have yet: says what belongs there, and leads to what is there already.
import { LifeBuoy, SquareTerminal } from 'lucide-react';
import { ACTIVITY_ICONS } from '@/components/shell/activity-icons.ts';
import { NOT_YET } from '@/components/shell/NotYetPanel.tsx';
import { useOrganizationSlug } from '@/components/shell/use-organization-slug.ts';
import { buttonLook } from '@/components/ui/Button.tsx';
import { EmptyState } from '@/components/ui/EmptyState.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { activityRoute } from '@/lib/navigation/activity-routes.ts';
import { Link } from '@/lib/navigation/Link.tsx';

/**
 * `title` is a translation key and `icon` a key of `ACTIVITY_ICONS`, whereas `about` is shown as
 * it stands, without translation.
 */
const SCREENS = {
  support: {
    title: 'support.title',
    icon: 'support',
    about: 'Your questions to the people who run the service.',
  },
};

/**
 * Follows the keys of `SCREENS`, so a new entry there is at once a valid `screen`. For now
 * 'support' is the only one.
 */
export type MissingScreen = keyof typeof SCREENS;

export default function NotYetPage({ screen }: { screen: MissingScreen }) {
  const t = useTranslations();
  const slug = useOrganizationSlug();
  const { title, icon, about } = SCREENS[screen];
  // Falls back to the life buoy if the icon table has no entry. The name needs its capital letter:
  // JSX would take a lower-case one for an HTML element.
  const Icon = ACTIVITY_ICONS[icon] ?? LifeBuoy;
  return (
    <div className="grid h-full place-items-center">
      <EmptyState
        size="full"
        icon={<Icon strokeWidth={1.25} />}
        title={t(title)}
        description={
          <>
            {about}
            <br />
            {NOT_YET}
          </>
        }
        actions={
          <Link href={activityRoute('workspace', slug)} className={buttonLook({ variant: 'outline' })}>
            <SquareTerminal />
            {t('commandPalette.goToWorkspace')}
          </Link>
        }
      />
    </div>
  );
}
