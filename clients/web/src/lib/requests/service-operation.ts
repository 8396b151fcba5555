// Finds the operation of a service object through which a method of the service is called.

import type { DescMethod } from '@bufbuild/protobuf';
import * as registry from '@corvantile/desktop-adapter/service-registry.ts';

/** By package: all services that a package of `packages/schema/proto` defines share one object. */
const SERVICE_OBJECTS: Readonly<Record<string, () => object>> = {
  'proto.agent.v1': registry.getAgentService,
  'proto.apikey.v1': registry.getApiKeyService,
  'proto.auth.v1': registry.getAuthConnectService,
  'proto.autopilot.v1': registry.getAutopilotService,
  'proto.billing.v1': registry.getBillingService,
  'proto.blockstore.v1': registry.getBlockstoreService,
  'proto.channel.v1': registry.getChannelService,
  'proto.env_bundle.v1': registry.getEnvBundleService,
  'proto.extension.v1': registry.getExtensionService,
  'proto.grant.v1': registry.getGrantService,
  'proto.invitation.v1': registry.getInvitationService,
  'proto.loop.v1': registry.getLoopService,
  'proto.notification.v1': registry.getNotificationService,
  'proto.org.v1': registry.getOrgApiService,
  'proto.pod.v1': registry.getPodService,
  'proto.promocode.v1': registry.getPromoCodeService,
  'proto.repository.v1': registry.getRepositoryService,
  'proto.runner_api.v1': registry.getRunnerService,
  'proto.sso.v1': registry.getSSOService,
  'proto.support_ticket.v1': registry.getSupportTicketService,
  'proto.ticket.v1': registry.getTicketService,
  'proto.ticket_relations.v1': registry.getTicketRelationsService,
  'proto.token_usage.v1': registry.getTokenUsageService,
  'proto.user.v1': registry.getUserApiService,
  'proto.user_credential.v1': registry.getUserCredentialService,
};

/** Operations that aren't named like their method. */
const IRREGULAR_NAMES: Readonly<Record<string, string>> = {
  approveAutopilotController: 'approveAutopilotConnect',
  createAutopilotController: 'createAutopilotConnect',
  getAutopilotController: 'getAutopilotConnect',
  handbackAutopilotController: 'handbackAutopilotConnect',
  listAutopilotControllers: 'listAutopilotsConnect',
  pauseAutopilotController: 'pauseAutopilotConnect',
  resumeAutopilotController: 'resumeAutopilotConnect',
  stopAutopilotController: 'stopAutopilotConnect',
  takeoverAutopilotController: 'takeoverAutopilotConnect',

  changeBillingCycle: 'change_cycle_connect',
  reactivateSubscription: 'reactivate_connect',
  requestCancelSubscription: 'request_cancel_connect',
  upgradeSubscription: 'upgrade_connect',

  authorizeRunner: 'authorize_runner',
  getRunnerAuthStatus: 'get_auth_status',
  installSkillFromGitHub: 'installSkillFromGithubConnect',
};

/**
 * The draft id is a rest element so that leaving it out differs from passing `undefined`: the
 * function returned below hands on exactly as many arguments as it was given.
 */
type Operation = (request: Uint8Array, ...draftId: [string?]) => Promise<unknown>;

/**
 * "listTickets" is `list_tickets_connect` or `listTicketsConnect`, whichever the object defines itself. If it defines
 * neither, it creates the operation on demand.
 */
export function serviceOperation({ localName, parent }: DescMethod): Operation {
  // The getter is called at each lookup and not at import, so the object is the one that the
  // registry returns at that moment. A package that isn't in the table gives `undefined` here, and
  // ends in the error below.
  const service = SERVICE_OBJECTS[parent.file.proto.package]?.() as Record<string, Operation> | undefined;
  // Thrown at once, before there is an operation to call. In `send`, which is async, it reaches
  // the caller as a rejected promise.
  if (!service) throw new Error(`No service object is known for "${parent.typeName}".`);
  // Each capital gets its own underscore, so `getSSOConfig` would become
  // `get_s_s_o_config_connect`.
  const inSnakeCase = `${localName.replace(/[A-Z]/g, (letter) => `_${letter.toLowerCase()}`)}_connect`;
  // The order matters. Irregular names come first and are used as they stand, without a suffix:
  // `authorizeRunner` gives `authorize_runner`. The snake case name is taken only if `in` finds
  // it, which includes inherited methods. The camel case name comes last and unchecked, since the
  // object may create that operation only when it is read.
  const name = IRREGULAR_NAMES[localName] ?? (inSnakeCase in service ? inSnakeCase : `${localName}Connect`);
  // Called as a member of `service`, so that `this` is the service object inside the operation; a
  // function taken out of it beforehand would lose that.
  return (...request) => service[name]!(...request);
}
