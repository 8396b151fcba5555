// All settings of a user and of an organisation; the address says which tab is on show.
import { readSettingsLocation } from '@/components/settings/settings-location.ts';
import { SettingsTabContent } from '@/components/settings/settings-tabs.tsx';
import { usePathname, useSearchParams } from '@/lib/navigation/navigation.ts';

export default function SettingsPage() {
  const location = readSettingsLocation(usePathname(), useSearchParams());
  return (
    // A tab with charts and tables side by side takes more room than forms do.
    <div data-column className="mx-auto w-full max-w-3xl p-6 has-[[data-wide-page]]:max-w-6xl">
      <SettingsTabContent key={`${location.scope}/${location.tab}`} {...location} />
    </div>
  );
}
