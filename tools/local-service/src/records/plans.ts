// The plans on offer and what they allow; -1 means without limit.
import { create } from '@bufbuild/protobuf';
import { type Plan, PlanSchema } from '@corvantile/schema/billing';
import type { OrganizationRecord } from './accounts.ts';

export const PLANS: readonly Plan[] = [
  create(PlanSchema, {
    id: 1n,
    name: 'free',
    displayName: 'Free',
    includedPodMinutes: 600,
    maxUsers: 3,
    maxRunners: 2,
    maxRepositories: 5,
    maxConcurrentPods: 3,
    isActive: true,
  }),
  create(PlanSchema, {
    id: 2n,
    name: 'team',
    displayName: 'Team',
    pricePerSeatMonthly: 24,
    pricePerSeatYearly: 240,
    includedPodMinutes: 20_000,
    pricePerExtraMinute: 0.01,
    maxUsers: 50,
    maxRunners: 20,
    maxRepositories: 100,
    maxConcurrentPods: 40,
    isActive: true,
  }),
  create(PlanSchema, {
    id: 3n,
    name: 'business',
    displayName: 'Business',
    pricePerSeatMonthly: 49,
    pricePerSeatYearly: 490,
    includedPodMinutes: 100_000,
    pricePerExtraMinute: 0.008,
    maxUsers: -1,
    maxRunners: -1,
    maxRepositories: -1,
    maxConcurrentPods: -1,
    isActive: true,
  }),
];

export function planOf(org: OrganizationRecord): Plan {
  return PLANS.find((plan) => plan.name === org.subscriptionPlan) ?? PLANS[0]!;
}

/** Whether one more would go beyond a plan's maximum. */
export function isFull(maximum: number, used: number): boolean {
  return maximum >= 0 && used >= maximum;
}
