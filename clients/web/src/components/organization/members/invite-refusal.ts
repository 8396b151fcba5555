// The text for a refused invitation, and whether the organisation's plan is the reason.
import { getErrorMessage } from '@corvantile/state/service-error/service-error.ts';
import { isApiErrorCode } from '@/lib/errors/api-error.ts';

export interface MembersFailure {
  /** The text, under `settings.members`. */
  text: string;
  /** For failures that the billing page solves: the text of a button that leads there, likewise. */
  wayToBilling?: 'manageSeats' | 'renewSubscription';
  /** The service's error, where the text alone gives no reason. */
  cause?: unknown;
}

export function inviteRefusal(error: unknown): MembersFailure {
  if (isApiErrorCode(error, 'NO_AVAILABLE_SEATS')) return { text: 'noSeats', wayToBilling: 'manageSeats' };
  if (isApiErrorCode(error, 'SUBSCRIPTION_FROZEN')) {
    return { text: 'subscriptionFrozen', wayToBilling: 'renewSubscription' };
  }
  if (isApiErrorCode(error, 'ALREADY_EXISTS')) {
    const isInvited = getErrorMessage(error).toLowerCase().includes('pending invitation');
    return { text: isInvited ? 'pendingExists' : 'alreadyMember' };
  }
  return { text: 'failedToInvite', cause: error };
}
