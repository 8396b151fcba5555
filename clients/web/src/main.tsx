// The window's start-up module: everything that a window does before its first screen, in this order.

import { createAccountServices } from '@corvantile/desktop-adapter/account-services.ts';
import { registerAccountServices, setPlatformInit } from '@corvantile/desktop-adapter/service-registry.ts';
import { followWriting } from '@/lib/focus/writing.ts';
import { followOtherWindows } from '@/lib/session/follow-other-windows.ts';
import { receiveSignInLink } from '@/lib/session/sign-in-link.ts';
import { installConsoleCapture } from '@/lib/window/console-capture.ts';
import { drawInto } from '@/lib/window/draw-into.ts';
import { markDesktopPlatform } from '@/lib/window/platform-classes.ts';
import { prepareFirstScreen } from '@/pages/first-screen.ts';
import { router } from '@/pages/router.tsx';
import { WindowRoot } from '@/pages/WindowRoot.tsx';
// Only here: while sources are edited, modules that import styles are loaded anew together with them.
import '@/theme/theme.css';

installConsoleCapture();
followWriting();
markDesktopPlatform();

const accounts = createAccountServices();
registerAccountServices(accounts);
// Most of the application's code. The sign-in page does without it; every other screen waits for it.
setPlatformInit(async () => {
  const { startPlatform } = await import('@/lib/window/start-platform.ts');
  startPlatform(accounts);
});
followOtherWindows();

window.desktopApi?.onOAuthCallback?.((link) => {
  const route = receiveSignInLink(link);
  if (route) void router.navigate(route, { replace: router.state.location.pathname === route });
  // Its query may carry a token, which has no place in the log.
  else console.error('[oauth] invalid deep link:', link.split('?', 1)[0]);
});

const root = document.getElementById('root');
if (!root) throw new Error('The page has no element "root" to draw into.');
void prepareFirstScreen().then(() => drawInto(root, <WindowRoot />));
