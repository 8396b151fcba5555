// The public pages of a service that the application links to.
import type { Service } from '../backend.ts';
import { htmlPage } from '../frame/web-route.ts';

/**
 * Each entry holds path, title and body. The body is HTML and is inserted as it stands, which the
 * link in the first one needs.
 */
const PAGES = [
  [
    '/help',
    'Help and feedback',
    'Questions of customers are answered under <a href="/support">support tickets</a>.',
  ],
  ['/terms', 'Terms of service', 'Use it on this machine as you like.'],
  ['/privacy', 'Privacy policy', 'Everything stays on this machine.'],
] as const;

export const siteService: Service = {
  web: () =>
    PAGES.map(([path, title, text]) => ({
      method: 'GET',
      path,
      // No sign-in is asked for on these pages.
      answer: () => htmlPage(title, `<p>${text}</p><p>This is the page of your local service.</p>`),
    })),
};
