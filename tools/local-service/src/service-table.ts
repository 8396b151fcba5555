// Every service of this process. Data is seeded in this order, so a service comes after those it builds on.
import type { Service } from './backend.ts';
import { agentService } from './services/agent.ts';
import { agentCredentialService } from './services/agent-credential.ts';
import { apiKeyService } from './services/apikey.ts';
import { authService } from './services/auth.ts';
import { autopilotService } from './services/autopilot.ts';
import { billingService } from './services/billing.ts';
import { bindingService } from './services/binding.ts';
import { blockstoreService } from './services/blockstore.ts';
import { browserSignIn } from './services/browser-sign-in.ts';
import { channelService } from './services/channel.ts';
import { controlService } from './services/control.ts';
import { envBundleService } from './services/env-bundle.ts';
import { fileService } from './services/file.ts';
import { gitCredentialService } from './services/git-credential.ts';
import { grantService } from './services/grant.ts';
import { invitationService } from './services/invitation.ts';
import { loopService } from './services/loop.ts';
import { marketService } from './services/market.ts';
import { meshService } from './services/mesh.ts';
import { notificationService } from './services/notification.ts';
import { orgService } from './services/org.ts';
import { podService } from './services/pod.ts';
import { promoCodeService } from './services/promocode.ts';
import { repositoryService } from './services/repository.ts';
import { repositoryMcpService } from './services/repository-mcp.ts';
import { repositoryProviderService } from './services/repository-provider.ts';
import { repositorySkillService } from './services/repository-skill.ts';
import { runnerService } from './services/runner.ts';
import { runnerProgramService } from './services/runner-program.ts';
import { siteService } from './services/site.ts';
import { skillRegistryService } from './services/skill-registry.ts';
import { ssoService } from './services/sso.ts';
import { supportTicketService } from './services/support-ticket.ts';
import { ticketService } from './services/ticket.ts';
import { ticketRelationsService } from './services/ticket-relations.ts';
import { tokenUsageService } from './services/token-usage.ts';
import { userService } from './services/user.ts';

/**
 * Seeds find earlier records by prefix, slug or title, so a wrong order does not always fail
 * loudly. seedTickets without repositories would store tickets that belong to none and link no
 * merge request, whereas seedTicketRelations depends on tickets with exactly the slugs it names.
 * Hence repositories, tickets and ticket relations stand in this sequence. A service without a
 * seed, such as agentCredentialService, has no such need of its own. Put a new service after those
 * whose records its seed reads. The readonly type keeps other modules from adding or sorting
 * entries at compile time; nothing enforces it at run time.
 */
export const SERVICES: readonly Service[] = [
  authService,
  ssoService,
  browserSignIn,
  userService,
  orgService,
  fileService,
  repositoryProviderService,
  gitCredentialService,
  agentService,
  envBundleService,
  agentCredentialService,
  repositoryService,
  ticketService,
  ticketRelationsService,
  invitationService,
  runnerService,
  runnerProgramService,
  podService,
  notificationService,
  apiKeyService,
  tokenUsageService,
  billingService,
  promoCodeService,
  supportTicketService,
  skillRegistryService,
  marketService,
  repositorySkillService,
  repositoryMcpService,
  grantService,
  bindingService,
  autopilotService,
  loopService,
  channelService,
  meshService,
  blockstoreService,
  controlService,
  siteService,
];
