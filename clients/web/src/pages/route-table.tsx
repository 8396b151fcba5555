// The table of routes. Pages are loaded when their route is first opened. Add further ones here.
import { ensurePlatformReady } from '@corvantile/desktop-adapter/service-registry.ts';
import { type ComponentType, isValidElement, type ReactNode } from 'react';
import { matchRoutes, Navigate, Outlet, type RouteObject } from 'react-router';
import { type OnDemand, onDemand } from '@/components/ui/on-demand.tsx';
import { CenteredSpinner } from '@/components/ui/Spinner.tsx';
import { asScreen } from '@/lib/drafts/screen-context.tsx';
import type { ActivityId } from '@/lib/layout/activities.ts';
import { useParams } from '@/lib/navigation/navigation.ts';
import { useAuthStore, useCurrentUser } from '@/lib/session/auth-store.ts';
import LoginPage from './LoginPage.tsx';
import { RequireAuth } from './RequireAuth.tsx';
import { RootRedirect } from './RootRedirect.tsx';
import { RouteErrorBoundary } from './RouteErrorBoundary.tsx';

/** Loads a page together with the services, which all pages but the sign-in page may use at once. */
function pageOnDemand<Props extends object>(
  load: () => Promise<{ default: ComponentType<Props> }>,
  waiting = <CenteredSpinner />,
) {
  return onDemand(async () => {
    const [module] = await Promise.all([load(), ensurePlatformReady()]);
    return { default: asScreen(module.default) };
  }, waiting);
}

const DashboardShell = pageOnDemand(
  () => import('./DashboardShell.tsx'),
  <CenteredSpinner className="bg-background" />,
);

/** The element of a page that is loaded on demand. */
function page(load: () => Promise<{ default: ComponentType }>): ReactNode {
  const Page = pageOnDemand(load);
  return <Page />;
}

/** Redirects former addresses of runners and repositories to the infrastructure page. */
function InfraRedirect({ tab }: { tab: 'runners' | 'repositories' }) {
  const { org, id } = useParams();
  const detail = id ? `&id=${encodeURIComponent(id)}` : '';
  return <Navigate replace to={`/${org}/infra?tab=${tab}${detail}`} />;
}

/** Always the same element, so that a new address renders only the page again, not the shell around it. */
const routedPage = <Outlet />;

/** The same element for all its routes, so that the page keeps its state between them. */
const channelsPage = page(() => import('./ChannelsPage.tsx'));

/** The page of each activity, at the organisation's address with the activity's id behind it. */
const ACTIVITY_PAGES: Record<ActivityId, ReactNode> = {
  workspace: page(() => import('./WorkspacePage.tsx')),
  tickets: page(() => import('./TicketsPage.tsx')),
  channels: channelsPage,
  loops: page(() => import('./LoopsPage.tsx')),
  mesh: page(() => import('./MeshPage.tsx')),
  blocks: page(() => import('./BlocksPage.tsx')),
  infra: page(() => import('./InfraPage.tsx')),
  runners: <InfraRedirect tab="runners" />,
  repositories: <InfraRedirect tab="repositories" />,
  settings: page(() => import('./SettingsPage.tsx')),
};

/** Checks the session first, so that signed-out users don't wait for the code of the shell. */
function InsideShell() {
  const hydrated = useAuthStore((state) => state._hasHydrated);
  const user = useCurrentUser();
  if (hydrated && !user) return <Navigate replace to="/login" />;
  return <DashboardShell>{routedPage}</DashboardShell>;
}
InsideShell.load = DashboardShell.load;

const routes: RouteObject[] = [
  { path: '/login', element: <LoginPage /> },
  { path: '/register', element: page(() => import('./RegisterPage.tsx')) },
  { path: '/forgot-password', element: page(() => import('./ForgotPasswordPage.tsx')) },
  { path: '/reset-password', element: page(() => import('./ResetPasswordPage.tsx')) },
  { path: '/verify-email', element: page(() => import('./VerifyEmailPage.tsx')) },
  { path: '/verify-email/callback', element: page(() => import('./VerifyEmailCallbackPage.tsx')) },
  { path: '/auth/callback', element: page(() => import('./OAuthCallbackPage.tsx')) },
  { path: '/auth/sso/callback', element: page(() => import('./SSOCallbackPage.tsx')) },
  { path: '/invite/:token', element: page(() => import('./InvitePage.tsx')) },
  { path: '/runners/authorize', element: page(() => import('./RunnerAuthorizePage.tsx')) },
  { path: '/onboarding', element: page(() => import('./OnboardingPage.tsx')) },
  { path: '/onboarding/create-org', element: page(() => import('./CreateOrgPage.tsx')) },
  { path: '/onboarding/setup-runner', element: page(() => import('./SetupRunnerPage.tsx')) },
  { path: '/onboarding/setup-runner/local', element: page(() => import('./LocalRunnerSetupPage.tsx')) },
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
    element: <InsideShell />,
    children: [
      { index: true, element: <Navigate replace to="workspace" /> },
      ...Object.entries(ACTIVITY_PAGES).map(([path, element]) => ({ path, element })),
      { path: 'tickets/:slug', element: page(() => import('./TicketDetailPage.tsx')) },
      { path: 'channels/:id', element: channelsPage },
      { path: 'runners/:id', element: page(() => import('./RunnerDetailPage.tsx')) },
      { path: 'loops/:slug', element: page(() => import('./LoopDetailPage.tsx')) },
      { path: 'repositories/:id', element: <InfraRedirect tab="repositories" /> },
    ],
  },
  {
    path: '/settings',
    element: <InsideShell />,
    children: [
      { index: true, element: <Navigate replace to="general" /> },
      { path: 'general', element: page(() => import('./GeneralSettingsPage.tsx')) },
      { path: 'git', element: page(() => import('./GitSettingsPage.tsx')) },
      { path: 'notifications', element: page(() => import('./PersonalNotificationsPage.tsx')) },
    ],
  },
  {
    path: '/support',
    element: <InsideShell />,
    children: [
      { index: true, element: page(() => import('./SupportPage.tsx')) },
      { path: ':id', element: page(() => import('./SupportTicketDetailPage.tsx')) },
    ],
  },
  { path: '/', element: <RootRedirect /> },
  { path: '*', element: <RouteErrorBoundary /> },
];

/** The outermost route catches every failure to load or to render. */
export const routeTable: RouteObject[] = [{ errorElement: <RouteErrorBoundary />, children: routes }];

/** Loads the code of the screen at an address in advance, so that it can be rendered at once. */
export async function loadScreen(address: string): Promise<void> {
  const matches = matchRoutes(routeTable, address) ?? [];
  await Promise.all(matches.map(({ route }) => loadCode(route.element)));
}

/** Loads the code of a page, or of the page inside a guard. */
function loadCode(element: ReactNode): Promise<unknown> | undefined {
  if (!isValidElement<{ children?: ReactNode }>(element)) return undefined;
  const { load } = element.type as Partial<OnDemand<never>>;
  return load ? load() : loadCode(element.props.children);
}
