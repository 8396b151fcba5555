// The billing cycle of an order, with what each one costs.
import { ChoiceTiles } from '@/components/ui/ChoiceTiles.tsx';
import { StateTag } from '@/components/ui/StateTag.tsx';
import type { BillingCycle, PlanRecord } from '@/lib/billing/billing-client.ts';
import { annualSaving } from '@/lib/billing/checkout-price.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';

/**
 * The parent owns the choice: a press on a tile only reports through `onCycleChange`, and the
 * selection follows once the new `cycle` comes back as a prop. `seats` is used for the saving
 * alone, since both prices are shown per seat.
 */
export interface BillingCycleSelectorProps {
  plan: PlanRecord;
  seats: number;
  cycle: BillingCycle;
  onCycleChange: (cycle: BillingCycle) => void;
  t: Translator;
}

export function BillingCycleSelector({ plan, seats, cycle, onCycleChange, t }: BillingCycleSelectorProps) {
  // Computed again on each render, so the tag on the yearly tile follows the seat count that the
  // checkout passes in. A saving of zero or less shows no tag. The amount is rounded to a whole
  // number: 47.6 reads as 48.
  const saving = annualSaving(plan, seats);
  const label = t('settings.billing.checkout.billingCycle');
  return (
    <div className="flex flex-col gap-2">
      <p className="text-muted-foreground">{label}</p>
      <ChoiceTiles
        className="sm:grid-cols-2"
        label={label}
        value={cycle}
        onValueChange={onCycleChange}
        options={[
          {
            value: 'monthly',
            label: t('settings.billing.checkout.monthly'),
            description: t('settings.billing.checkout.monthlyPrice', { price: plan.price_per_seat_monthly }),
          },
          {
            value: 'yearly',
            label: t('settings.billing.checkout.yearly'),
            after: saving > 0 && (
              <StateTag tone="success">
                {t('settings.billing.checkout.save', { amount: Math.round(saving) })}
              </StateTag>
            ),
            description: t('settings.billing.checkout.yearlyPrice', { price: plan.price_per_seat_yearly }),
          },
        ]}
      />
    </div>
  );
}
