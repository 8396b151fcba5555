// The shell of a narrow window: a top bar, the page, a tab bar, and three panels that slide in.
import type { ReactNode } from 'react';
import { cn } from '@/components/ui/class-names.ts';
import { CenteredSpinner } from '@/components/ui/Spinner.tsx';
import { useIDEStore } from '@/lib/layout/ide-store.ts';
import { ActivityOfAddress } from '../ActivityOfAddress.tsx';
import { LeftoverTexts } from '../LeftoverTexts.tsx';
import { PageName } from '../PageName.tsx';
import { MobileDrawer } from './MobileDrawer.tsx';
import { MobileHeader } from './MobileHeader.tsx';
import { MobileMoreMenu } from './MobileMoreMenu.tsx';
import { MobileSidebar } from './MobileSidebar.tsx';
import { MobileTabBar } from './MobileTabBar.tsx';

export interface MobileShellProps {
  children?: ReactNode;
  /** Shown in the top bar instead of the active activity's name. */
  title?: string;
  headerActions?: ReactNode;
  hideTabBar?: boolean;
  className?: string;
}

export default function MobileShell({
  children,
  title,
  headerActions,
  hideTabBar = false,
  className,
}: MobileShellProps) {
  const hydrated = useIDEStore((state) => state._hasHydrated);
  if (!hydrated) return <CenteredSpinner className="bg-background" />;
  return (
    <div className={cn('flex h-full flex-col bg-background', className)}>
      <ActivityOfAddress />
      <MobileHeader title={title} actions={headerActions} />
      <main className="min-h-0 flex-1 overflow-auto">
        <PageName />
        {children}
      </main>
      <LeftoverTexts />
      {!hideTabBar && <MobileTabBar />}
      <MobileDrawer />
      <MobileSidebar />
      <MobileMoreMenu />
    </div>
  );
}
