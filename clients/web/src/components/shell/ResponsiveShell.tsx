// Chooses the shell for the window's width. It is rendered again only for another page or width, not with every address.
import { memo, type ReactNode } from 'react';
import { onDemand } from '@/components/ui/on-demand.tsx';
import { CenteredSpinner } from '@/components/ui/Spinner.tsx';
import { useBreakpoint } from '@/lib/navigation/use-breakpoint.ts';
import { CreatePodFromAnywhere } from './CreatePodFromAnywhere.tsx';
import { IDEShell } from './IDEShell.tsx';

const MobileShell = onDemand(
  () => import('./mobile/MobileShell.tsx'),
  <CenteredSpinner className="bg-background" />,
);

export interface ResponsiveShellProps {
  children?: ReactNode;
  sidebarContent?: ReactNode;
  mobileTitle?: string;
  mobileHeaderActions?: ReactNode;
  hideMobileTabBar?: boolean;
}

export const ResponsiveShell = memo(function ResponsiveShell({
  children,
  sidebarContent,
  mobileTitle,
  mobileHeaderActions,
  hideMobileTabBar = false,
}: ResponsiveShellProps) {
  const { isMobile } = useBreakpoint();
  return (
    <>
      {isMobile ? (
        <MobileShell title={mobileTitle} headerActions={mobileHeaderActions} hideTabBar={hideMobileTabBar}>
          {children}
        </MobileShell>
      ) : (
        <IDEShell sidebarContent={sidebarContent}>{children}</IDEShell>
      )}
      <CreatePodFromAnywhere />
    </>
  );
});
