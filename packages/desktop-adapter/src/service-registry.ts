// The window's one service provider, and the way in which everything else reaches its members.
import type { AccountServices } from './account-services.ts';
import type { ServiceProvider } from './service-provider.ts';

let accounts: AccountServices | undefined;
let provider: ServiceProvider | undefined;
let platformInit: (() => Promise<void>) | undefined;
let platformReady: Promise<void> | undefined;
let services = Promise.withResolvers<void>();

/** Keeps the window's initialiser, which `ensurePlatformReady` runs. */
export function setPlatformInit(init: () => Promise<void>): void {
  platformInit = init;
  platformReady = undefined;
  services = Promise.withResolvers();
}

/**
 * Settles when the platform's initialiser has run to its end and the services are ready. It runs once, however many
 * callers wait; one that failed runs again for the next caller.
 */
export function ensurePlatformReady(): Promise<void> {
  platformReady ??= startPlatform().catch((failure: unknown) => {
    platformReady = undefined;
    throw failure;
  });
  return platformReady;
}

/** Settles once the user can sign in, which may be long before the other services are ready. */
export async function ensureAccountsReady(): Promise<void> {
  if (!accounts) await ensurePlatformReady();
}

async function startPlatform(): Promise<void> {
  await platformInit?.();
  await services.promise;
}

/** What the first screen needs, ahead of the whole provider, which has to hold the same objects. */
export function registerAccountServices(registered: AccountServices): void {
  accounts = registered;
}

export function registerServiceProvider(registered: ServiceProvider): void {
  provider = registered;
}

export function markServiceReady(): void {
  services.resolve();
}

function member<Name extends keyof ServiceProvider>(name: Name): () => ServiceProvider[Name] {
  return () => {
    const services: Partial<ServiceProvider> | undefined = provider ?? accounts;
    const service = services?.[name];
    if (!service) throw new Error(`${name} is not available yet: wait for ensurePlatformReady() first.`);
    return service;
  };
}

export const getApiClient = member('apiClient');
export const getAuthManager = member('authManager');

export const getPodService = member('podService');
export const getRunnerService = member('runnerService');
export const getTicketService = member('ticketService');
export const getChannelService = member('channelService');
export const getLoopService = member('loopService');
export const getAutopilotService = member('autopilotService');
export const getMeshService = member('meshService');
export const getBillingService = member('billingService');
export const getExtensionService = member('extensionService');
export const getRepositoryService = member('repositoryService');
export const getInvitationService = member('invitationService');
export const getApiKeyService = member('apiKeyService');
export const getNotificationService = member('notificationService');
export const getOrgApiService = member('orgApiService');
export const getUserApiService = member('userApiService');
export const getUserCredentialService = member('userCredentialService');
export const getEnvBundleService = member('envBundleService');
export const getAgentService = member('agentService');
export const getSSOService = member('ssoService');
export const getFileService = member('fileService');
export const getGrantService = member('grantService');
export const getSupportTicketService = member('supportTicketService');
export const getTicketRelationsService = member('ticketRelationsService');
export const getTokenUsageService = member('tokenUsageService');
export const getPromoCodeService = member('promoCodeService');
export const getAuthConnectService = member('authConnectService');
export const getBlockstoreService = member('blockstoreService');
export const getLocalRunnerService = member('localRunnerService');

export const getPodState = member('podState');
export const getRunnerState = member('runnerState');
export const getMeshState = member('meshState');
export const getTicketState = member('ticketState');
export const getChannelState = member('channelState');
export const getLoopState = member('loopState');
export const getAutopilotState = member('autopilotState');
export const getRepoState = member('repoState');

export const getAcpManager = member('acpManager');
export const getQuenbyManager = member('quenbyManager');
export const getRelayManager = member('relayManager');
