// Promotion codes for an organisation's plan. Calls resolve also for a refused code.

import {
  PromoCodeService,
  type RedeemPromoCodeResponse,
  type ValidatePromoCodeResponse,
} from '@corvantile/schema/promocode';
import { call } from '@/lib/requests/service-call.ts';

export function validatePromoCode(orgSlug: string, code: string): Promise<ValidatePromoCodeResponse> {
  return call(PromoCodeService.method.validatePromoCode, { orgSlug, code });
}

export function redeemPromoCode(orgSlug: string, code: string): Promise<RedeemPromoCodeResponse> {
  return call(PromoCodeService.method.redeemPromoCode, { orgSlug, code });
}
