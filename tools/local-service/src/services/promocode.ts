// Promotion codes that give an organisation a plan for some months. There is one for every answer.
import { PromoCodeService } from '@corvantile/schema/promocode';
import type { Service } from '../backend.ts';
import type { Store, StoredRecord } from '../frame/store.ts';
import type { OrganizationRecord } from '../records/accounts.ts';
import { PLANS, planOf } from '../records/plans.ts';
import { afterMonths, changePlan, subscriptionOf, subscriptions } from '../records/subscriptions.ts';

/**
 * A code with a refusal is known but can't be redeemed; the refusal is the message code that the
 * client gets.
 */
interface PromoCode {
  planName: string;
  months: number;
  refusal?: 'promo_code_expired' | 'promo_code_disabled' | 'promo_code_max_used';
}

const CODES: ReadonlyMap<string, PromoCode> = new Map([
  ['HARBOR3', { planName: 'team', months: 3 }],
  ['LIGHTHOUSE', { planName: 'business', months: 1 }],
  ['LASTYEAR', { planName: 'team', months: 1, refusal: 'promo_code_expired' }],
  ['WITHDRAWN', { planName: 'team', months: 1, refusal: 'promo_code_disabled' }],
  ['FIRST100', { planName: 'team', months: 12, refusal: 'promo_code_max_used' }],
]);

/**
 * One redemption by one organisation. Plan and months aren't copied into it; described looks them
 * up again from the code.
 */
interface RedemptionRecord extends StoredRecord {
  orgId: bigint;
  code: string;
  redeemedAt: string;
}
const redemptions = (store: Store) => store.collection<RedemptionRecord>('promo_code_redemptions');

/**
 * Checks and redeems codes. Both methods ask refusalOf, so a code that validates is judged by the
 * same rules when redeemed, with the added condition that only an owner may redeem. Redeeming
 * changes the plan if that helps, extends the period and then records the use, which is what stops
 * the same organisation from using the code again.
 */
export const promoCodeService: Service = {
  routes(router, { store, access }) {
    // Gives the message code of the refusal, or '' if the code may be used, so callers can test it
    // as a condition. A code's own refusal goes before "already used". Case matters, surrounding
    // white space doesn't, and a use by another organisation is no obstacle.
    const refusalOf = (org: OrganizationRecord, text: string) => {
      const code = CODES.get(text.trim());
      if (!code) return 'promo_code_not_found';
      const isUsed = redemptions(store).find(
        ({ orgId, code: used }) => orgId === org.id && used === text.trim(),
      );
      return code.refusal ?? (isUsed ? 'promo_code_already_used' : '');
    };

    router.service(PromoCodeService, {
      validatePromoCode({ orgSlug, code }, context) {
        const { org } = access.member(context, orgSlug);
        const messageCode = refusalOf(org, code);
        return messageCode ? { messageCode } : { valid: true, ...described(code.trim()) };
      },

      redeemPromoCode({ orgSlug, code }, context) {
        const { org, role } = access.member(context, orgSlug);
        const messageCode = role === 'owner' ? refusalOf(org, code) : 'promo_code_not_owner';
        if (messageCode) return { messageCode };
        // The lookup can't fail here: refusalOf has already answered for codes that aren't in the
        // map, using the same trimmed text.
        const { planName, months } = CODES.get(code.trim())!;
        const rank = (name: string) => PLANS.findIndex((plan) => plan.name === name);
        // Plans rank by their position in PLANS. An active organisation on an equal or higher plan
        // keeps it and gains only the months; one that isn't active takes the code's plan even if
        // it ranks lower.
        const isBetter = rank(planName) > rank(planOf(org).name) || org.subscriptionStatus !== 'active';
        // Taken after the plan change, so the period extended below belongs to the organisation as
        // it is now.
        const subscription = subscriptionOf(store, isBetter ? changePlan(store, org, planName) : org);
        // The months are added to the end of the current period and not to today, so time that is
        // left isn't lost: HARBOR3 moves that end by 3 months.
        subscriptions(store).change(subscription.id, {
          currentPeriodEnd: afterMonths(subscription.currentPeriodEnd, months),
        });
        redemptions(store).add({ orgId: org.id, code: code.trim(), redeemedAt: new Date().toISOString() });
        return { success: true };
      },

      getRedemptionHistory({ orgSlug }, context) {
        const { org } = access.member(context, orgSlug);
        const own = redemptions(store).filter(({ orgId }) => orgId === org.id);
        return {
          items: own.reverse().map((redemption) => ({ ...redemption, ...described(redemption.code) })),
        };
      },
    });
  },
};

/**
 * Expects the trimmed code. For one that isn't in the map it gives an empty name and 0 months
 * instead of failing, so a history entry can still be listed.
 */
function described(text: string): { planDisplayName: string; durationMonths: number } {
  const code = CODES.get(text);
  return {
    planDisplayName: PLANS.find(({ name }) => name === code?.planName)?.displayName ?? '',
    durationMonths: code?.months ?? 0,
  };
}
