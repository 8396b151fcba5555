// Everything through which a window reaches the service, the core and its own caches, built once a page. It holds most
// of the application's data model, so the first screen does without it: see `account-services.ts`.
import { type AccountServices, createAccountServices } from './account-services.ts';
import { DesktopAcpManager } from './acp-manager.ts';
import type { DesktopAuthService } from './auth-service.ts';
import { DesktopAutopilotService } from './autopilot-service.ts';
import { DesktopBlockstoreService } from './blockstore-service.ts';
import { DesktopChannelService } from './channel-service.ts';
import { withConnectFallback } from './connect-fallback.ts';
import { DesktopQuenbyManager } from './console-manager.ts';
import { DesktopEventsManager } from './events-manager.ts';
import { DesktopFileService } from './file-service.ts';
import { DesktopLocalRunnerService } from './local-runner-service.ts';
import { DesktopLoopService } from './loop-service.ts';
import { DesktopMeshService } from './mesh-service.ts';
import {
  createExtensionService,
  createPromoCodeService,
  createSupportTicketService,
  createTicketRelationsService,
} from './pass-through-services.ts';
import { DesktopPodService } from './pod-service.ts';
import { DesktopRelayManager } from './relay-manager.ts';
import { DesktopRepositoryService } from './repository-service.ts';
import { DesktopRunnerService } from './runner-service.ts';
import { createTicketService } from './ticket-service.ts';
import { DesktopTicketState } from './ticket-state.ts';

// Where a verb goes when it isn't its service object's own service, or isn't named like its method. ----------------

const GIT_CREDENTIALS = 'proto.user_credential.v1.UserGitCredentialService';
const AGENT_CREDENTIALS = 'proto.user_credential.v1.UserAgentCredentialService';

/**
 * Chooses the service by method. Anything not listed goes to `UserRepositoryProviderService`, the
 * default given for `userCredentialService` below, so a new Git or agent credential method needs
 * an entry here.
 */
const USER_CREDENTIAL_METHOD_OVERRIDES = {
  listGitCredentials: GIT_CREDENTIALS,
  getGitCredential: GIT_CREDENTIALS,
  createGitCredential: GIT_CREDENTIALS,
  updateGitCredential: GIT_CREDENTIALS,
  deleteGitCredential: GIT_CREDENTIALS,
  getDefaultGitCredential: GIT_CREDENTIALS,
  setDefaultGitCredential: GIT_CREDENTIALS,
  clearDefaultGitCredential: GIT_CREDENTIALS,
  listAgentCredentials: AGENT_CREDENTIALS,
  listAgentCredentialsForAgent: AGENT_CREDENTIALS,
  getAgentCredential: AGENT_CREDENTIALS,
  createAgentCredential: AGENT_CREDENTIALS,
  updateAgentCredential: AGENT_CREDENTIALS,
  deleteAgentCredential: AGENT_CREDENTIALS,
  setDefaultAgentCredential: AGENT_CREDENTIALS,
};

/**
 * Each agent method needs an entry in both maps: `listAgentCredentials` goes to
 * `UserAgentCredentialService` by the map above and is called `ListAgentCredentialProfiles` there
 * by this one. The Git methods keep their own names and so are absent.
 */
const USER_CREDENTIAL_NAME_OVERRIDES = {
  listAgentCredentials: 'ListAgentCredentialProfiles',
  listAgentCredentialsForAgent: 'ListAgentCredentialProfilesForAgent',
  getAgentCredential: 'GetAgentCredentialProfile',
  createAgentCredential: 'CreateAgentCredentialProfile',
  updateAgentCredential: 'UpdateAgentCredentialProfile',
  deleteAgentCredential: 'DeleteAgentCredentialProfile',
  setDefaultAgentCredential: 'SetDefaultAgentCredentialProfile',
};

/**
 * These two leave `BillingService`, where the other billing methods go; their names stay as they
 * are.
 */
const BILLING_SERVICE_OVERRIDES = {
  getPublicPricing: 'proto.billing.v1.BillingPublicService',
  getPublicDeploymentInfo: 'proto.billing.v1.BillingPublicService',
};

/**
 * Changes only the name, not the service: `upgrade` becomes `UpgradeSubscription` on
 * `BillingService`.
 */
const BILLING_NAME_OVERRIDES = {
  reactivate: 'ReactivateSubscription',
  requestCancel: 'RequestCancelSubscription',
  upgrade: 'UpgradeSubscription',
  changeCycle: 'ChangeBillingCycle',
};

/**
 * The window's methods leave out the word `Controller` that the service's have. All of them stay
 * on `AutopilotControllerService`, which is why an empty service map is passed before this one.
 */
const AUTOPILOT_METHOD_NAMES = {
  listAutopilots: 'ListAutopilotControllers',
  getAutopilot: 'GetAutopilotController',
  createAutopilot: 'CreateAutopilotController',
  pauseAutopilot: 'PauseAutopilotController',
  resumeAutopilot: 'ResumeAutopilotController',
  stopAutopilot: 'StopAutopilotController',
  takeoverAutopilot: 'TakeoverAutopilotController',
  handbackAutopilot: 'HandbackAutopilotController',
  approveAutopilot: 'ApproveAutopilotController',
};

const USER_AGENT_CONFIG = 'proto.agent.v1.UserAgentConfigService';

/**
 * Moves only the service. No name map is passed for `agentService`, so each of these must match
 * the remote method's name.
 */
const AGENT_USER_CONFIG_OVERRIDES = {
  listUserAgentConfigs: USER_AGENT_CONFIG,
  getUserAgentConfig: USER_AGENT_CONFIG,
  setUserAgentConfig: USER_AGENT_CONFIG,
  deleteUserAgentConfig: USER_AGENT_CONFIG,
};

const MARKET = 'proto.extension.v1.MarketService';
const REPOSITORY_MCP = 'proto.extension.v1.RepoMcpService';
const REPOSITORY_SKILLS = 'proto.extension.v1.RepoSkillService';

/**
 * The default here is `SkillRegistryService`. Listing the market goes to `MarketService`, but
 * installing from it goes to the repository's services: `installMcpFromMarket` belongs to
 * `RepoMcpService` despite its name.
 */
const EXTENSION_SERVICE_OVERRIDES = {
  listMarketMcpServers: MARKET,
  listMarketSkills: MARKET,
  installCustomMcpServer: REPOSITORY_MCP,
  installMcpFromMarket: REPOSITORY_MCP,
  listRepoMcpServers: REPOSITORY_MCP,
  uninstallMcpServer: REPOSITORY_MCP,
  updateMcpServer: REPOSITORY_MCP,
  installSkillFromGithub: REPOSITORY_SKILLS,
  installSkillFromMarket: REPOSITORY_SKILLS,
  listRepoSkills: REPOSITORY_SKILLS,
  uninstallSkill: REPOSITORY_SKILLS,
  updateSkill: REPOSITORY_SKILLS,
};

/**
 * Differs from the method's own name only in the capital H, which matters because remote method
 * names are case-sensitive. The same method also needs its entry in the service map above.
 */
const EXTENSION_NAME_OVERRIDES = { installSkillFromGithub: 'InstallSkillFromGitHub' };

/** Makes the window's events managers. */
export class DesktopApiClientProxy {
  /**
   * The provider passes the `authManager` of its account services, so both places give the same
   * object.
   */
  readonly authManager: DesktopAuthService;

  constructor(authManager: DesktopAuthService) {
    this.authManager = authManager;
  }

  /**
   * Each call makes a separate manager and keeps no reference to it; the caller has to hold on to
   * it.
   */
  create_events_manager(): DesktopEventsManager {
    return new DesktopEventsManager();
  }
}

/**
 * Derived from the object returned below, so a property added or removed there changes this type
 * with it.
 */
export type ServiceProvider = ReturnType<typeof createDesktopServiceProvider>;

/** The state of a domain and its service are one object: what is written through one is read through the other. */
export function createDesktopServiceProvider(
  baseUrl = '',
  accounts: AccountServices = createAccountServices(baseUrl),
) {
  // These seven are created before the returned object because each appears in it twice: wrapped
  // with the fallback as a service, and bare as a state. With a second `new
  // DesktopRunnerService()` for `runnerState`, its cache would be separate, and runners written
  // there would not show through `runnerService`. Tickets differ: `ticketService` and
  // `ticketState` are created separately.
  const pods = new DesktopPodService();
  const runners = new DesktopRunnerService();
  const channels = new DesktopChannelService();
  const loops = new DesktopLoopService();
  const autopilot = new DesktopAutopilotService();
  const mesh = new DesktopMeshService();
  const repositories = new DesktopRepositoryService();
  // Account services are spread first, so a property of the same name further down would replace
  // theirs. Where `{}` is wrapped, the window has no methods of its own and everything relies on
  // the fallback. Building the provider also has effects: `DesktopRelayManager` registers host
  // listeners in its constructor and numbers its attempts from 1, so a second provider in the same
  // page would repeat attempt ids such as `renderer:1`.
  return {
    ...accounts,
    apiClient: new DesktopApiClientProxy(accounts.authManager),

    podService: withConnectFallback(pods, 'proto.pod.v1.PodService'),
    runnerService: withConnectFallback(runners, 'proto.runner_api.v1.RunnerService'),
    ticketService: withConnectFallback(createTicketService(), 'proto.ticket.v1.TicketService'),
    channelService: withConnectFallback(channels, 'proto.channel.v1.ChannelService'),
    loopService: withConnectFallback(loops, 'proto.loop.v1.LoopService'),
    autopilotService: withConnectFallback(
      autopilot,
      'proto.autopilot.v1.AutopilotControllerService',
      {},
      AUTOPILOT_METHOD_NAMES,
    ),
    meshService: withConnectFallback(mesh, 'proto.mesh.v1.MeshService'),
    billingService: withConnectFallback(
      {},
      'proto.billing.v1.BillingService',
      BILLING_SERVICE_OVERRIDES,
      BILLING_NAME_OVERRIDES,
    ),
    extensionService: withConnectFallback(
      createExtensionService(),
      'proto.extension.v1.SkillRegistryService',
      EXTENSION_SERVICE_OVERRIDES,
      EXTENSION_NAME_OVERRIDES,
    ),
    repositoryService: withConnectFallback(repositories, 'proto.repository.v1.RepositoryService'),
    apiKeyService: withConnectFallback({}, 'proto.apikey.v1.ApiKeyService'),
    bindingService: withConnectFallback({}, 'proto.binding.v1.BindingService'),
    notificationService: withConnectFallback({}, 'proto.notification.v1.NotificationService'),
    userCredentialService: withConnectFallback(
      {},
      'proto.user_credential.v1.UserRepositoryProviderService',
      USER_CREDENTIAL_METHOD_OVERRIDES,
      USER_CREDENTIAL_NAME_OVERRIDES,
    ),
    envBundleService: withConnectFallback({}, 'proto.env_bundle.v1.EnvBundleService'),
    agentService: withConnectFallback({}, 'proto.agent.v1.AgentService', AGENT_USER_CONFIG_OVERRIDES),
    fileService: withConnectFallback(new DesktopFileService(), 'proto.file.v1.FileService'),
    grantService: withConnectFallback({}, 'proto.grant.v1.GrantService'),
    supportTicketService: withConnectFallback(
      createSupportTicketService(),
      'proto.support_ticket.v1.SupportTicketService',
    ),
    ticketRelationsService: withConnectFallback(
      createTicketRelationsService(),
      'proto.ticket_relations.v1.TicketRelationsService',
    ),
    tokenUsageService: withConnectFallback({}, 'proto.token_usage.v1.TokenUsageService'),
    promoCodeService: withConnectFallback(createPromoCodeService(), 'proto.promocode.v1.PromoCodeService'),
    blockstoreService: withConnectFallback(
      new DesktopBlockstoreService(),
      'proto.blockstore.v1.BlockstoreService',
    ),
    localRunnerService: new DesktopLocalRunnerService(),

    podState: pods,
    runnerState: runners,
    meshState: mesh,
    ticketState: new DesktopTicketState(),
    channelState: channels,
    loopState: loops,
    autopilotState: autopilot,
    repoState: repositories,

    acpManager: new DesktopAcpManager(),
    quenbyManager: new DesktopQuenbyManager(),
    relayManager: new DesktopRelayManager(),
  };
}
