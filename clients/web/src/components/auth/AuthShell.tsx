// The frame of the sign-in page: in a wide window the product beside the form, in a narrow one the form alone.
import type { ReactNode } from 'react';
import { HeroPanel } from './HeroPanel.tsx';
import { ServerSettingsButton } from './server/ServerSettingsButton.tsx';

export function AuthShell({ children }: { children?: ReactNode }) {
  return (
    <div className="flex h-full">
      <aside className="relative hidden flex-1 bg-chrome lg:block">
        <HeroPanel />
        <ServerSettingsButton className="absolute bottom-4 left-4" />
      </aside>
      <main className="h-full w-full overflow-y-auto [scrollbar-gutter:stable_both-edges] lg:w-[480px] lg:border-l">
        {/* Centred by the usual height of the form, so that nothing moves when it gets higher or lower. */}
        <div className="mx-auto max-w-[340px] pt-[max(40px,calc(50vh-250px))] pb-10 max-[388px]:px-6">
          {children}
        </div>
      </main>
    </div>
  );
}
