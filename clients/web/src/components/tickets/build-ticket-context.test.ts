/*
 * Runs a nested block document through buildTicketContext and compares the plain text, in which a
 * child block is indented by two spaces. It also covers a ticket without a repository and one
 * without an id.
 */
import type { CachedTicket } from '@corvantile/state/ticket/ticket-records.ts';
import { expect, it } from 'vitest';
import { buildTicketContext } from './build-ticket-context.ts';

it('gives an agent the text of a ticket, not the editor’s JSON', () => {
  const text = (words: string) => [{ type: 'text', text: words, styles: {} }];
  const content = JSON.stringify([
    { type: 'heading', props: { level: 2 }, content: text('Why') },
    {
      type: 'bulletListItem',
      content: text('Login fails'),
      children: [{ type: 'bulletListItem', content: text('on phones') }],
    },
  ]);
  const ticket = { id: 5, slug: 'WEB-1', title: 'Login', content, repository_id: null } as CachedTicket;
  expect(buildTicketContext(ticket, 'WEB-1')).toMatchObject({
    description: '## Why\n- Login fails\n  - on phones',
    repositoryId: undefined,
  });
  // The id 0 is falsy, so it counts as none.
  expect(buildTicketContext({ ...ticket, id: 0 }, 'WEB-1')).toBeUndefined();
});
