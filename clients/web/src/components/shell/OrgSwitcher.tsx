// Shows the current organisation, and switches to another one by navigating to it: the address decides which one is current.
import { Check, Plus, Settings } from 'lucide-react';
import { Avatar } from '@/components/ui/Avatar.tsx';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '@/components/ui/DropdownMenu.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useIDEStore } from '@/lib/layout/ide-store.ts';
import { activityRoute } from '@/lib/navigation/activity-routes.ts';
import { useRouter } from '@/lib/navigation/navigation.ts';
import { useAuthOrganizations, useCurrentOrg } from '@/lib/session/auth-store.ts';

/**
 * Also works without a current organisation: the trigger is then labelled 'Organization', the name
 * in the menu stays empty, no row has a check mark, and the item that leads to the organisation's
 * settings does nothing. The list and the item to create one can still be used.
 */
export function OrgSwitcher() {
  const t = useTranslations();
  const router = useRouter();
  const current = useCurrentOrg();
  const organizations = useAuthOrganizations();

  // Keeps the activity across the switch: whoever is in the channels of one organisation lands in
  // the channels of the other. The activity is read when the row is chosen, so the switcher needs
  // no subscription and isn't rendered again with each change of activity.
  const open = (slug: string) =>
    router.push(activityRoute(useIDEStore.getState().activeActivity, slug), { flushSync: true });

  // The check mark compares ids, so two organisations of the same name aren't both marked. The
  // current one can be chosen like the others, and then leads to the route of the active activity.
  return (
    <DropdownMenu modal={false}>
      <DropdownMenuTrigger
        aria-label={current?.name ?? 'Organization'}
        className="focus-ring rounded-md hover:opacity-90"
      >
        <Avatar
          kind="organization"
          name={current?.name}
          className="size-8 bg-primary text-primary-foreground"
        />
      </DropdownMenuTrigger>
      <DropdownMenuContent side="right" align="start" sideOffset={8} className="w-64">
        <div className="px-2 pt-1 pb-2">
          <p className="text-muted-foreground text-xs">{t('ide.orgSwitcher.title')}</p>
          <p className="truncate font-medium">{current?.name}</p>
        </div>
        <DropdownMenuSeparator />
        <div className="max-h-60 overflow-y-auto">
          {organizations.length === 0 && (
            <p className="px-2 py-1.5 text-muted-foreground">{t('ide.orgSwitcher.empty')}</p>
          )}
          {organizations.map((organization) => (
            <DropdownMenuItem key={organization.id} className="h-8" onSelect={() => open(organization.slug)}>
              <Avatar kind="organization" name={organization.name} className="size-5" />
              <span className="min-w-0 flex-1 truncate">{organization.name}</span>
              {organization.id === current?.id && <Check />}
            </DropdownMenuItem>
          ))}
        </div>
        <DropdownMenuSeparator />
        <DropdownMenuItem onSelect={() => router.push('/onboarding/create-org')}>
          <Plus className="mx-0.5" />
          {t('ide.orgSwitcher.create')}
        </DropdownMenuItem>
        <DropdownMenuItem
          onSelect={() => current && router.push(`/${current.slug}/settings?scope=organization`)}
        >
          <Settings className="mx-0.5" />
          {t('ide.orgSwitcher.manage')}
        </DropdownMenuItem>
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
