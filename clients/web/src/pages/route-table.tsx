// One table of routes. Every page is loaded when its route is first opened; owners of a page put it here.
import { type ComponentType, lazy, type ReactNode, Suspense } from 'react';
import { Navigate, Outlet, type RouteObject } from 'react-router';
import { CenteredSpinner } from '@/components/ui/Spinner.tsx';
import { useParams } from '@/lib/navigation/navigation.ts';
import { NotYetPage } from './NotYetPage.tsx';
import { RequireAuth } from './RequireAuth.tsx';
import { RootRedirect } from './RootRedirect.tsx';
import { RouteErrorBoundary } from './RouteErrorBoundary.tsx';

/** Holds most of the application; the sign-in page does without it. */
const DashboardShell = lazy(() => import('./DashboardShell.tsx'));

/** The element of a page that is loaded on demand. */
function page(load: () => Promise<{ default: ComponentType }>): ReactNode {
  const Page = lazy(load);
  return (
    <Suspense fallback={<CenteredSpinner />}>
      <Page />
    </Suspense>
  );
}

function notYet(titleKey: string): ReactNode {
  return <NotYetPage titleKey={titleKey} />;
}

/** The infrastructure page shows runners and repositories; they once had addresses of their own. */
function InfraRedirect({ tab }: { tab: 'runners' | 'repositories' }) {
  const { org, id } = useParams();
  const detail = id ? `&id=${encodeURIComponent(id)}` : '';
  return <Navigate replace to={`/${org}/infra?tab=${tab}${detail}`} />;
}

const insideShell = (
  <Suspense fallback={<CenteredSpinner className="bg-background" />}>
    <DashboardShell>
      <Outlet />
    </DashboardShell>
  </Suspense>
);

export const routeTable: RouteObject[] = [
  { path: '/login', element: notYet('Sign in') },
  { path: '/register', element: notYet('Register') },
  { path: '/forgot-password', element: notYet('Forgot password') },
  { path: '/reset-password', element: notYet('Reset password') },
  { path: '/verify-email', element: notYet('Verify e-mail') },
  { path: '/verify-email/callback', element: notYet('Verify e-mail') },
  { path: '/auth/callback', element: notYet('Sign in') },
  { path: '/auth/sso/callback', element: notYet('Sign in') },
  { path: '/invite/:token', element: notYet('Invitation') },
  { path: '/runners/authorize', element: notYet('Authorize runner') },
  { path: '/onboarding', element: notYet('Welcome') },
  { path: '/onboarding/create-org', element: notYet('Create organization') },
  { path: '/onboarding/setup-runner', element: notYet('Set up a runner') },
  { path: '/onboarding/setup-runner/local', element: notYet('Set up a runner') },
  {
    path: '/popout/terminal/:podKey',
    element: <RequireAuth>{page(() => import('./PopoutTerminalPage.tsx'))}</RequireAuth>,
  },
  {
    path: '/popout/channel/:id',
    element: <RequireAuth>{page(() => import('./PopoutChannelPage.tsx'))}</RequireAuth>,
  },
  {
    path: '/:org',
    element: insideShell,
    errorElement: <RouteErrorBoundary />,
    children: [
      { index: true, element: <Navigate replace to="workspace" /> },
      { path: 'workspace', element: page(() => import('./WorkspacePage.tsx')) },
      { path: 'tickets', element: notYet('ide.activities.tickets') },
      { path: 'tickets/:slug', element: notYet('ide.activities.tickets') },
      { path: 'channels', element: notYet('ide.activities.channels') },
      { path: 'channels/:id', element: notYet('ide.activities.channels') },
      { path: 'runners', element: <InfraRedirect tab="runners" /> },
      { path: 'runners/:id', element: notYet('ide.activities.runners') },
      { path: 'loops', element: notYet('ide.activities.loops') },
      { path: 'loops/:slug', element: notYet('ide.activities.loops') },
      { path: 'mesh', element: notYet('ide.activities.mesh') },
      { path: 'blocks', element: notYet('ide.activities.blocks') },
      { path: 'infra', element: notYet('ide.activities.infra') },
      { path: 'repositories', element: <InfraRedirect tab="repositories" /> },
      { path: 'repositories/:id', element: <InfraRedirect tab="repositories" /> },
      { path: 'settings', element: page(() => import('./SettingsPage.tsx')) },
    ],
  },
  {
    path: '/settings',
    element: insideShell,
    errorElement: <RouteErrorBoundary />,
    children: [
      { index: true, element: <Navigate replace to="general" /> },
      { path: 'general', element: page(() => import('./GeneralSettingsPage.tsx')) },
      { path: 'git', element: page(() => import('./GitSettingsPage.tsx')) },
      { path: 'notifications', element: page(() => import('./PersonalNotificationsPage.tsx')) },
    ],
  },
  {
    path: '/support',
    element: insideShell,
    errorElement: <RouteErrorBoundary />,
    children: [
      { index: true, element: notYet('support.title') },
      { path: ':id', element: notYet('support.title') },
    ],
  },
  { path: '/', element: <RootRedirect />, errorElement: <RouteErrorBoundary /> },
  { path: '*', element: <RouteErrorBoundary /> },
];
