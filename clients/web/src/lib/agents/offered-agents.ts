// The agents that an organisation offers.
import { type AgentRecord, listAgents } from './agent-client.ts';

/** Those of the platform come first. Each agent is listed once. */
export async function listOfferedAgents(orgSlug: string): Promise<AgentRecord[]> {
  const { builtin_agents, custom_agents, agents } = await listAgents(orgSlug);
  const all = [...builtin_agents, ...custom_agents, ...agents];
  return all.filter(({ slug }, index) => all.findIndex((agent) => agent.slug === slug) === index);
}
