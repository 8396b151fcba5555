// Tickets, their labels and the board, which shows every column's first page.
import { create } from '@bufbuild/protobuf';
import { TicketSchema, TicketService } from '@corvantile/schema/ticket';
import type { Service } from '../backend.ts';
import { holds } from '../frame/access.ts';
import { type PageRequest, page } from '../frame/paging.ts';
import { invalid, notFound, problem } from '../frame/problem.ts';
import type { Store } from '../frame/store.ts';
import { memberships, type OrganizationRecord } from '../records/accounts.ts';
import { visibleRepository } from '../records/repositories.ts';
import { comments, commits, relations } from '../records/ticket-relations.ts';
import {
  labels,
  nextTicketNumber,
  type TicketRecord,
  ticketMessage,
  ticketNamed,
  tickets,
} from '../records/tickets.ts';
import { seedTickets } from '../seed/tickets.ts';

/**
 * Both the statuses that are accepted and the columns of the board, in this order from left to
 * right. A status added here gets a column, and statusFields treats it as begun work.
 */
const STATUSES = ['backlog', 'todo', 'in_progress', 'in_review', 'done'];
const PRIORITIES = ['none', 'low', 'medium', 'high', 'urgent'];
/**
 * Tickets sent per column; totalCount tells how many there are in all.
 */
const BOARD_PAGE = 20;

/**
 * The methods check a request with the helpers at the end and write through a few shared
 * functions: changed stamps and stores an edit, and published announces the result and turns it
 * into the message for the client. Changes that go straight to the store instead, as in
 * deleteLabel, announce nothing.
 */
export const ticketService: Service = {
  routes(router, { store, access, events }) {
    // Meant as the last step of a method, once the store is up to date, because windows may load
    // the ticket as soon as they hear of it.
    const published = (type: TicketEvent, ticket: TicketRecord, previousStatus?: string) => {
      events.publish(ticket.orgId, type, { slug: ticket.slug, status: ticket.status, previousStatus });
      return ticketMessage(store, ticket);
    };
    // Cuts the page first and builds messages only for the tickets on it. Whatever else page
    // returns is passed on as it is.
    const shownPage = (found: readonly TicketRecord[], request: PageRequest) => {
      const { items, ...rest } = page(found, request);
      return { ...rest, items: items.map((ticket) => ticketMessage(store, ticket)) };
    };
    // Compares the status before and after, so a request that sets the status a ticket already has
    // counts as a plain update. This relies on the record in "before" keeping its old status when
    // the store changes it.
    const changed = (before: TicketRecord, fields: Partial<Omit<TicketRecord, 'id'>>) => {
      const after = tickets(store).change(before.id, { ...fields, updatedAt: new Date().toISOString() });
      return before.status === after.status
        ? published('ticket:updated', after)
        : published('ticket:status_changed', after, before.status);
    };

    router.service(TicketService, {
      listTickets(request, context) {
        const { org } = access.member(context, request.orgSlug);
        // A label that does not exist ends the request with "not found" and not with an empty
        // list.
        const wanted = labelIdsNamed(store, org, request.labels);
        const query = request.query?.trim().toLowerCase();
        // A filter that is empty or absent lets everything through, and those given must all fit,
        // including every label. The line break before the content keeps a one-line query from
        // matching across the end of the title, while slug and title can be searched together.
        const found = newestFirst(store, org, request.repositoryId).filter(
          (ticket) =>
            (!request.status || ticket.status === request.status) &&
            (!request.priority || ticket.priority === request.priority) &&
            (!request.assigneeId || ticket.assigneeIds.includes(request.assigneeId)) &&
            wanted.every((id) => ticket.labelIds.includes(id)) &&
            (!query || `${ticket.slug} ${ticket.title}\n${ticket.content}`.toLowerCase().includes(query)),
        );
        return shownPage(found, request);
      },

      getTicket(request, context) {
        const { org } = access.member(context, request.orgSlug);
        return ticketMessage(store, ticketNamed(store, org.id, request.ticketSlug));
      },

      createTicket(request, context) {
        const { org, user } = access.member(context, request.orgSlug);
        const repository = request.repositoryId
          ? visibleRepository(store, org.id, user.id, request.repositoryId)
          : undefined;
        const parent = request.parentTicketSlug
          ? ticketNamed(store, org.id, request.parentTicketSlug)
          : undefined;
        // All checks stand before nextTicketNumber, so a refused request never gets as far as
        // asking for a number.
        const fields = {
          title: checkedTitle(request.title),
          priority: oneOf(PRIORITIES, request.priority || 'none', 'priority'),
          ...statusFields(request.status || 'backlog'),
          assigneeIds: checkedMembers(store, org, request.assigneeIds),
          labelIds: labelIdsNamed(store, org, request.labels),
        };
        const { number, slug } = nextTicketNumber(store, org, repository);
        const now = new Date().toISOString();
        // assigneeIds and labelIds are set once more after the spread, so the record holds the
        // checked lists whatever create makes of them. The fields after the message, such as
        // orgId, are what the record keeps besides.
        const ticket = tickets(store).add({
          ...create(TicketSchema, {
            ...fields,
            number,
            slug,
            content: request.content,
            dueDate: request.dueDate || undefined,
            repositoryId: repository?.id,
            createdAt: now,
            updatedAt: now,
          }),
          orgId: org.id,
          createdById: user.id,
          assigneeIds: fields.assigneeIds,
          labelIds: fields.labelIds,
          parentId: parent?.id,
        });
        return published('ticket:created', ticket);
      },

      updateTicket(request, context) {
        const { org, user } = access.member(context, request.orgSlug);
        const ticket = ticketNamed(store, org.id, request.ticketSlug);
        // Holds only what the request wants to change, so everything else stays as it is.
        const fields: Partial<Omit<TicketRecord, 'id'>> = {};
        if (request.title !== undefined) fields.title = checkedTitle(request.title);
        if (request.content !== undefined) fields.content = request.content;
        // An empty priority or status means no change, as neither can be cleared.
        if (request.priority) fields.priority = oneOf(PRIORITIES, request.priority, 'priority');
        if (request.status) Object.assign(fields, statusFields(request.status, ticket));
        // Absent leaves the date alone, while an empty text removes it.
        if (request.dueDate !== undefined) fields.dueDate = request.dueDate || undefined;
        // Absent leaves the repository alone, and 0 takes the ticket out of it. Any other id must
        // pass visibleRepository for this user.
        if (request.repositoryId !== undefined) {
          fields.repositoryId = request.repositoryId
            ? visibleRepository(store, org.id, user.id, request.repositoryId).id
            : undefined;
        }
        // A list cannot be told apart as empty or left out, so an empty one changes nothing. The
        // last assignee goes through removeAssignee, and the last label through removeLabel.
        if (request.assigneeIds.length) {
          fields.assigneeIds = checkedMembers(store, org, request.assigneeIds);
        }
        if (request.labels.length) fields.labelIds = labelIdsNamed(store, org, request.labels);
        return changed(ticket, fields);
      },

      deleteTicket(request, context) {
        const { org, user, role } = access.member(context, request.orgSlug);
        const ticket = ticketNamed(store, org.id, request.ticketSlug);
        if (ticket.createdById !== user.id && !holds(role, 'admin')) {
          throw problem('INSUFFICIENT_PERMISSIONS', 'Only its author and admins may delete a ticket');
        }
        tickets(store).remove(ticket.id);
        // What hangs on the ticket goes with it, so no relation, commit or comment is left
        // pointing to a missing ticket.
        relations(store).removeWhere(
          (relation) => relation.sourceTicketId === ticket.id || relation.targetTicketId === ticket.id,
        );
        commits(store).removeWhere(({ ticketId }) => ticketId === ticket.id);
        comments(store).removeWhere(({ ticketId }) => ticketId === ticket.id);
        // Sub-tickets outlive their parent and become tickets of their own. This skips changed, so
        // their updatedAt stays and no event is sent for them.
        for (const child of tickets(store).filter(({ parentId }) => parentId === ticket.id)) {
          tickets(store).change(child.id, { parentId: undefined });
        }
        // Works after the removal because the record is still at hand here; the message it returns
        // is not needed.
        published('ticket:deleted', ticket);
        return {};
      },

      updateTicketStatus(request, context) {
        const { org } = access.member(context, request.orgSlug);
        const ticket = ticketNamed(store, org.id, request.ticketSlug);
        // Here the status is required: an empty one is refused, whereas updateTicket takes it as
        // no change.
        return changed(ticket, statusFields(request.status, ticket));
      },

      getActiveTickets(request, context) {
        const { org } = access.member(context, request.orgSlug);
        const active = newestFirst(store, org).filter(
          ({ status }) => status === 'in_progress' || status === 'in_review',
        );
        return shownPage(active, request);
      },

      getBoard(request, context) {
        const { org } = access.member(context, request.orgSlug);
        const all = newestFirst(store, org, request.repositoryId);
        const columns = STATUSES.map((status) => {
          const column = all.filter((ticket) => ticket.status === status);
          return {
            status,
            tickets: column.slice(0, BOARD_PAGE).map((ticket) => ticketMessage(store, ticket)),
            totalCount: BigInt(column.length),
          };
        });
        return { columns };
      },

      getSubTickets(request, context) {
        const { org } = access.member(context, request.orgSlug);
        const parent = ticketNamed(store, org.id, request.ticketSlug);
        // The request is not used for paging: EVERYTHING asks for up to 500 at once, in the
        // store's order.
        return shownPage(
          tickets(store).filter(({ parentId }) => parentId === parent.id),
          EVERYTHING,
        );
      },

      addAssignee(request, context) {
        const { org } = access.member(context, request.orgSlug);
        const ticket = ticketNamed(store, org.id, request.ticketSlug);
        // One id goes in, and checkedMembers either throws or gives that one back, which is why
        // the cast to a single entry holds.
        const [userId] = checkedMembers(store, org, [request.userId]) as [bigint];
        // Assigning somebody twice does nothing: no second entry, no new updatedAt and no event.
        if (!ticket.assigneeIds.includes(userId)) {
          changed(ticket, { assigneeIds: [...ticket.assigneeIds, userId] });
        }
        return {};
      },

      removeAssignee(request, context) {
        const { org } = access.member(context, request.orgSlug);
        const ticket = ticketNamed(store, org.id, request.ticketSlug);
        changed(ticket, { assigneeIds: ticket.assigneeIds.filter((id) => id !== request.userId) });
        return {};
      },

      listLabels(request, context) {
        const { org } = access.member(context, request.orgSlug);
        const { repositoryId } = request;
        // A label without a repository belongs to the whole organization, so it is listed for each
        // repository. Asking for repository 4 gives its own labels and the general ones, but none
        // of repository 5.
        return {
          items: labels(store).filter(
            (label) =>
              label.orgId === org.id &&
              (!repositoryId || !label.repositoryId || label.repositoryId === repositoryId),
          ),
        };
      },

      createLabel(request, context) {
        const { org, user } = access.member(context, request.orgSlug);
        const name = checkedLabelName(store, org, request.name);
        const repositoryId = request.repositoryId
          ? visibleRepository(store, org.id, user.id, request.repositoryId).id
          : undefined;
        return labels(store).add({ orgId: org.id, name, color: checkedColor(request.color), repositoryId });
      },

      updateLabel(request, context) {
        const { org } = access.member(context, request.orgSlug);
        const label = labelWithId(store, org, request.id);
        // Only fields that were sent are put into the change. The label's own id goes along to the
        // check of the name, so it does not collide with itself.
        return labels(store).change(label.id, {
          ...(request.name === undefined
            ? {}
            : { name: checkedLabelName(store, org, request.name, label.id) }),
          ...(request.color === undefined ? {} : { color: checkedColor(request.color) }),
        });
      },

      deleteLabel(request, context) {
        const { org } = access.member(context, request.orgSlug);
        const label = labelWithId(store, org, request.id);
        labels(store).remove(label.id);
        // Takes the id out of every ticket that carries it, so none refers to a missing label. It
        // goes straight to the store, so the tickets keep their updatedAt.
        for (const ticket of tickets(store).filter(({ labelIds }) => labelIds.includes(label.id))) {
          tickets(store).change(ticket.id, { labelIds: ticket.labelIds.filter((id) => id !== label.id) });
        }
        return {};
      },

      addLabel(request, context) {
        const { org } = access.member(context, request.orgSlug);
        const ticket = ticketNamed(store, org.id, request.ticketSlug);
        const label = labelWithId(store, org, request.labelId);
        if (!ticket.labelIds.includes(label.id))
          changed(ticket, { labelIds: [...ticket.labelIds, label.id] });
        return {};
      },

      removeLabel(request, context) {
        const { org } = access.member(context, request.orgSlug);
        const ticket = ticketNamed(store, org.id, request.ticketSlug);
        changed(ticket, { labelIds: ticket.labelIds.filter((id) => id !== request.labelId) });
        return {};
      },
    });
  },

  seed: seedTickets,
};

type TicketEvent = 'ticket:created' | 'ticket:updated' | 'ticket:status_changed' | 'ticket:deleted';

/**
 * Declared below the service that uses it, which works because getSubTickets reads it only when
 * called, after the module has loaded.
 */
const EVERYTHING: PageRequest = { limit: 500 };

function newestFirst(store: Store, org: OrganizationRecord, repositoryId?: bigint): TicketRecord[] {
  // The times are ISO texts in UTC with the same length, so their order as text is their order in
  // time. Without a repositoryId, all tickets of the organization count.
  return tickets(store)
    .filter((ticket) => ticket.orgId === org.id && (!repositoryId || ticket.repositoryId === repositoryId))
    .sort((a, b) => b.createdAt.localeCompare(a.createdAt));
}

/** A new status, with the moments at which work began and ended. */
function statusFields(
  status: string,
  before?: TicketRecord,
): Pick<TicketRecord, 'status' | 'startedAt' | 'completedAt'> {
  // One moment for both fields: a ticket created as "done" gets equal times for its start and its
  // end.
  const now = new Date().toISOString();
  const isUnderWay = status !== 'backlog' && status !== 'todo';
  return {
    status: oneOf(STATUSES, status, 'status'),
    startedAt: before?.startedAt ?? (isUnderWay ? now : undefined),
    completedAt: status === 'done' ? (before?.completedAt ?? now) : undefined,
  };
}

/**
 * Returns the value it checked, so it can stand right where a field is filled in.
 */
function oneOf(known: readonly string[], value: string, what: string): string {
  if (!known.includes(value)) throw invalid(`"${value}" is no ${what}: use ${known.join(', ')}`);
  return value;
}

function checkedTitle(title: string): string {
  if (!title.trim()) throw invalid('A ticket needs a title');
  return title.trim();
}

/**
 * Throws at the first id outside the organization, so the list is taken whole or not at all.
 * Repeated ids are dropped and the order stays: 3, 5, 3 gives 3, 5.
 */
function checkedMembers(store: Store, org: OrganizationRecord, userIds: readonly bigint[]): bigint[] {
  const members = new Set(
    memberships(store)
      .filter(({ orgId }) => orgId === org.id)
      .map(({ userId }) => userId),
  );
  for (const userId of userIds) {
    if (!members.has(userId)) throw invalid(`Somebody who is not in ${org.name} cannot be assigned`);
  }
  return [...new Set(userIds)];
}

function labelIdsNamed(store: Store, org: OrganizationRecord, names: readonly string[]): bigint[] {
  return names.map((name) => {
    // The name has to match exactly, capitals included, although checkedLabelName ignores them
    // when it looks for duplicates.
    const label = labels(store).find((candidate) => candidate.orgId === org.id && candidate.name === name);
    if (!label) throw notFound(`Label "${name}"`);
    return label.id;
  });
}

function labelWithId(store: Store, org: OrganizationRecord, id: bigint) {
  const label = labels(store).get(id);
  // Covers an unknown id as well, for which orgId is undefined, so labels of other organizations
  // look as if they did not exist.
  if (label?.orgId !== org.id) throw notFound('Label');
  return label;
}

function checkedLabelName(store: Store, org: OrganizationRecord, name: string, exceptId?: bigint): string {
  const wanted = name.trim();
  if (!wanted) throw invalid('A label needs a name');
  // Names are unique within the organization regardless of capitals and across its repositories:
  // with "Bug" there, "bug" is refused. On creation exceptId is undefined and excludes nothing; on
  // renaming it lets a label change "bug" to "Bug".
  const taken = labels(store).find(
    (label) =>
      label.orgId === org.id && label.id !== exceptId && label.name.toLowerCase() === wanted.toLowerCase(),
  );
  if (taken) throw problem('ALREADY_EXISTS', `There is a label "${taken.name}" already`);
  return wanted;
}

function checkedColor(color: string): string {
  // Exactly six digits after the #, in either case and stored as written; the short form #fff is
  // refused.
  if (!/^#[0-9a-f]{6}$/i.test(color)) throw invalid('A colour is written like #3b82f6');
  return color;
}
