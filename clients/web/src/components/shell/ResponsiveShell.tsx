// Chooses the shell for the window's width. It is rendered again only for another page or width, not with every address.
import { memo, type ReactNode } from 'react';
import { useLeftoverPrompts } from '@/components/agent/use-leftover-prompts.ts';
import { useLeftoverTicketTexts } from '@/components/tickets/leftover-ticket-texts.ts';
import { onDemand } from '@/components/ui/on-demand.tsx';
import { CenteredSpinner } from '@/components/ui/Spinner.tsx';
import { asScreen } from '@/lib/drafts/screen-context.tsx';
import { useBreakpoint } from '@/lib/navigation/use-breakpoint.ts';
import { CreatePodFromAnywhere } from './CreatePodFromAnywhere.tsx';
import { IDEShell } from './IDEShell.tsx';

// The forms in their dialogs are kept when another organisation or another width of the window replaces them.
const WideShell = asScreen(IDEShell);
const PodCreation = asScreen(CreatePodFromAnywhere);
const MobileShell = onDemand(
  async () => ({ default: asScreen((await import('./mobile/MobileShell.tsx')).default) }),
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
  useLeftoverPrompts();
  useLeftoverTicketTexts();
  return (
    <>
      {isMobile ? (
        <MobileShell title={mobileTitle} headerActions={mobileHeaderActions} hideTabBar={hideMobileTabBar}>
          {children}
        </MobileShell>
      ) : (
        <WideShell sidebarContent={sidebarContent}>{children}</WideShell>
      )}
      <PodCreation />
    </>
  );
});
