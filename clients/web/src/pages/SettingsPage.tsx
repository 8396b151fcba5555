// All settings of a user and of an organisation. The address contains the open tab.
import { useRef } from 'react';
import { SettingsTabContent } from '@/components/settings/SettingsTabContent.tsx';
import { readSettingsLocation } from '@/components/settings/settings-location.ts';
import { useKeptFocus } from '@/components/ui/use-kept-focus.ts';
import { usePathname, useSearchParams } from '@/lib/navigation/navigation.ts';

export default function SettingsPage() {
  const location = readSettingsLocation(usePathname(), useSearchParams());
  const page = useRef<HTMLDivElement>(null);
  // A link in a tab may open another tab.
  useKeptFocus(page);
  return (
    <div
      ref={page}
      tabIndex={-1}
      data-column
      // Tabs with charts and tables side by side are wider than forms.
      className="mx-auto w-full max-w-3xl p-6 outline-none has-[[data-wide-page]]:max-w-6xl"
    >
      <SettingsTabContent key={`${location.scope}/${location.tab}`} {...location} />
    </div>
  );
}
