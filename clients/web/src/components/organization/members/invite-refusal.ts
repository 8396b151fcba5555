// What to say when somebody could not be invited, and whether the organisation's plan is in the way.
import { getErrorMessage } from '@corvantile/state/service-error/service-error.ts';
import { isApiErrorCode } from '@/lib/errors/api-error.ts';

export interface MembersFailure {
  /** The text, under `settings.members`. */
  text: string;
  /** The billing page helps; the text of the button that leads there, likewise. */
  wayToBilling?: 'manageSeats' | 'renewSubscription';
  /** What the service has against it, where the text says only that it failed. */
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
