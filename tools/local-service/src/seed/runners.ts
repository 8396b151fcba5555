// Demonstration data: machines in several states.
import { create } from '@bufbuild/protobuf';
import { AgentVersionSchema, RunnerSchema } from '@corvantile/schema/runner_api';
import type { Backend } from '../backend.ts';
import { BUILTIN_AGENTS } from '../records/agents.ts';
import { LATEST_RUNNER_VERSION, runners } from '../records/runners.ts';
import type { DemoWorld } from './demo-world.ts';

/**
 * Memory is given in bytes. Even 128 times this value is far below the largest exact integer of a
 * number, so it goes into the JSON without rounding.
 */
const GIB = 1024 ** 3;

export function seedRunners(
  { store }: Backend,
  { org, otherOrg, owner, people, colleague, minutesAgo }: DemoWorld,
) {
  // Keeps the order of BUILTIN_AGENTS, and harbor-build-02 takes the first four of it. Reordering
  // the built-in agents therefore changes what that machine offers.
  const everyAgent = BUILTIN_AGENTS.map((agent) => agent.slug);
  // The position of a machine sets its dates, its agent versions and who registered it, so moving
  // an entry changes more than the order of the list.
  const machines = [
    {
      nodeId: 'harbor-build-01',
      description: 'The big one in the rack',
      status: 'online',
      maxConcurrentPods: 16,
      runnerVersion: LATEST_RUNNER_VERSION,
      host: { os: 'linux', arch: 'amd64', cpu_cores: 32, memory: 128 * GIB },
      agents: everyAgent,
      tags: ['linux', 'fast'],
    },
    {
      nodeId: 'mira-laptop',
      description: "Mira's own machine",
      status: 'online',
      maxConcurrentPods: 4,
      runnerVersion: '1.7.0',
      host: { os: 'darwin', arch: 'arm64', cpu_cores: 12, memory: 36 * GIB },
      agents: ['claude-code', 'codex-cli', 'quenby'],
      tags: ['laptop'],
    },
    {
      nodeId: 'harbor-build-02',
      description: '',
      status: 'offline',
      maxConcurrentPods: 8,
      runnerVersion: '1.6.4',
      host: { os: 'linux', arch: 'arm64', cpu_cores: 16, memory: 64 * GIB },
      agents: everyAgent.slice(0, 4),
      tags: ['linux', 'arm'],
    },
    {
      nodeId: 'windows-ci',
      description: 'For installers and everything that only breaks there',
      status: 'maintenance',
      maxConcurrentPods: 2,
      runnerVersion: LATEST_RUNNER_VERSION,
      host: { os: 'windows', arch: 'amd64', cpu_cores: 8, memory: 32 * GIB },
      agents: ['claude-code', 'aider'],
      tags: ['windows'],
    },
  ];
  // Host and agents are taken out because they need another form, JSON text and a list with
  // versions; the rest goes into the message as it stands. With index 2, the second agent of
  // harbor-build-02 gets version 1.3.0. Registration alternates between the first two people, with
  // the owner as fallback. The offline machine was last heard of 2880 minutes ago, which is two
  // days, while the others, the one in maintenance included, report right now. Creation lies 200,
  // 160, 120 and 80 days back.
  for (const [index, { host, agents, ...machine }] of machines.entries()) {
    runners(store).add(
      create(RunnerSchema, {
        ...machine,
        isEnabled: true,
        visibility: 'organization',
        hostInfoJson: JSON.stringify(host),
        availableAgents: agents,
        agentVersions: agents.map((slug, position) =>
          create(AgentVersionSchema, {
            slug,
            version: `1.${index + position}.0`,
            path: `/usr/local/bin/${slug}`,
          }),
        ),
        lastHeartbeat: minutesAgo(machine.status === 'offline' ? 2880 : 0),
        registeredByUserId: people[index % 2]?.id ?? owner.id,
        organizationId: org.id,
        createdAt: minutesAgo((200 - index * 40) * 1440),
        updatedAt: minutesAgo(index * 600),
      }),
    );
  }
  // Stands outside the loop because it belongs to the other organisation and its colleague. It
  // gives no description, tags or agent versions, so these keep the empty defaults of the message.
  runners(store).add(
    create(RunnerSchema, {
      nodeId: 'paper-boats-vm',
      status: 'online',
      maxConcurrentPods: 3,
      runnerVersion: LATEST_RUNNER_VERSION,
      isEnabled: true,
      visibility: 'organization',
      hostInfoJson: JSON.stringify({ os: 'linux', arch: 'amd64', cpu_cores: 4, memory: 8 * GIB }),
      availableAgents: everyAgent,
      lastHeartbeat: minutesAgo(0),
      registeredByUserId: colleague.id,
      organizationId: otherOrg.id,
      createdAt: minutesAgo(50 * 1440),
      updatedAt: minutesAgo(50),
    }),
  );
}
