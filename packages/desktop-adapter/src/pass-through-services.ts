// Services without state in the window. Most have no operation of their own: the Connect fallback serves them. Some
// operations go through the core method of the same meaning instead.
import { type ConnectOperation, capitalized, connectVerb } from './connect-fallback.ts';
import { invokeForBytes } from './invoke.ts';

/** An object with these operations, each sent to the core method "<prefix><Verb>Connect". */
export function bridgedService<const Operation extends string>(
  prefix: string,
  operations: readonly Operation[],
): Readonly<Record<Operation, ConnectOperation>> {
  // The name is reduced to its verb before the channel is built, so both spellings lead to the
  // same form. A name with neither ending is used whole: `connectVerb` gives undefined and the
  // operation itself is capitalised.
  const entries = operations.map((operation) => {
    const channel = `${prefix}${capitalized(connectVerb(operation) ?? operation)}Connect`;
    // `request` is the whole argument list, so a draft id travels along when the caller gives one.
    // The reply comes through `invokeForBytes` and thus carries the time it was asked for.
    const call: ConnectOperation = (...request) => invokeForBytes(channel, ...request);
    return [operation, call] as const;
  });
  // The keys stay as they were listed, in camelCase or with underscores; just the channel is
  // normalised. The cast restores the key names that `Object.fromEntries` loses.
  return Object.fromEntries(entries) as Record<Operation, ConnectOperation>;
}

export const createInvitationService = () =>
  bridgedService('invitation', [
    'listInvitationsConnect',
    'createInvitationConnect',
    'revokeInvitationConnect',
    'resendInvitationConnect',
    'acceptInvitationConnect',
    'listPendingInvitationsConnect',
    'getInvitationByTokenConnect',
  ]);

export const createUserService = () =>
  bridgedService('user', [
    'getMeConnect',
    'updateMeConnect',
    'changePasswordConnect',
    'listIdentitiesConnect',
    'deleteIdentityConnect',
    'searchUsersConnect',
  ]);

export const createSSOService = () => bridgedService('sso', ['discoverConnect', 'ldapAuthConnect']);

export const createSupportTicketService = () =>
  bridgedService('supportTicket', [
    'listSupportTicketsConnect',
    'getSupportTicketConnect',
    'getAttachmentUrlConnect',
  ]);

/**
 * With underscores, `list_relations_connect` gives the verb `listRelations` and the channel
 * `ticketRelationsListRelationsConnect`.
 */
export const createTicketRelationsService = () =>
  bridgedService('ticketRelations', [
    'list_relations_connect',
    'list_commits_connect',
    'list_comments_connect',
    'create_comment_connect',
    'update_comment_connect',
    'delete_comment_connect',
  ]);

export const createPromoCodeService = () =>
  bridgedService('promocode', ['validatePromoCodeConnect', 'redeemPromoCodeConnect']);

/**
 * The prefix itself ends in "Connect", so the word stands twice in these channels:
 * `registerConnect` is sent to `authConnectRegisterConnect`.
 */
export const createAuthConnectService = () =>
  bridgedService('authConnect', [
    'registerConnect',
    'verifyEmailConnect',
    'resendVerificationConnect',
    'forgotPasswordConnect',
    'resetPasswordConnect',
  ]);

export const createExtensionService = () =>
  bridgedService('extension', ['presignSkillUploadConnect', 'installSkillFromUploadedFileConnect']);
