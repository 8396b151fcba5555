// Switches between monthly and yearly billing, from the next period on. It asks for a confirmation first.
import { useState } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { Card } from '@/components/ui/Card.tsx';
import { StateTag } from '@/components/ui/StateTag.tsx';
import { type BillingCycle, changeBillingCycleConnect } from '@/lib/billing/billing-client.ts';
import { getLocalizedErrorMessage } from '@/lib/errors/api-error.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { currentOrgSlug } from '@/lib/session/auth-store.ts';

/**
 * `satisfies` checks each entry against BillingCycle while `as const` keeps the literal types, so
 * an entry can go to `setTarget` without a cast. The order here is the order of the buttons.
 */
const CYCLES = ['monthly', 'yearly'] as const satisfies readonly BillingCycle[];

/**
 * `currentCycle` is only compared with the entries of CYCLES and used in a translation key. The
 * component never changes it: after a success the parent has to load the subscription again and
 * pass the new value.
 */
export interface BillingCycleSwitchProps {
  currentCycle: string;
  onCycleChanged: (cycle: BillingCycle, effectiveDate: string) => void;
  onError: (text: string) => void;
  t: Translator;
}

export function BillingCycleSwitch({ currentCycle, onCycleChanged, onError, t }: BillingCycleSwitchProps) {
  const [loading, setLoading] = useState(false);
  /** The cycle that waits for a confirmation. */
  const [target, setTarget] = useState<BillingCycle>();
  /** The confirmation has replaced the buttons: they take the focus back. */
  const [wasAsked, setWasAsked] = useState(false);
  const text = (key: string) => t(`settings.billing.cycleSwitch.${key}`);

  // Success clears the target first, which brings the buttons back, and then tells the parent. A
  // failure leaves the target set, so the confirmation stays open and the same change can be tried
  // again.
  const confirm = async (cycle: BillingCycle) => {
    setLoading(true);
    try {
      const { effective_date } = await changeBillingCycleConnect(currentOrgSlug(), cycle);
      setTarget(undefined);
      onCycleChanged(cycle, effective_date);
    } catch (error) {
      onError(getLocalizedErrorMessage(error, t, text('failed')));
    }
    // Reached after success and failure alike, since the catch block doesn't throw the error on.
    // Without it the buttons of the confirmation would stay blocked after a failure.
    setLoading(false);
  };

  // A target turns the whole card into the question. With `currentCycle` 'monthly' and a press on
  // yearly, `from` is the translated word for monthly and `to` the one for yearly.
  if (target) {
    const values = { from: text(currentCycle), to: text(target) };
    return (
      <Card
        title={text('confirmTitle')}
        description={t('settings.billing.cycleSwitch.confirmDescription', values)}
      >
        <div className="flex justify-end gap-2">
          <Button
            type="button"
            size="sm"
            variant="outline"
            disabled={loading}
            onClick={() => setTarget(undefined)}
          >
            {text('cancel')}
          </Button>
          <Button type="button" size="sm" autoFocus loading={loading} onClick={() => confirm(target)}>
            {text(loading ? 'switching' : 'confirm')}
          </Button>
        </div>
      </Card>
    );
  }
  // On the first display `wasAsked` is false and nothing takes the focus from the page. After a
  // confirmation or a cancel the buttons are mounted anew, and the one that isn't the current
  // cycle gets the focus, because the current one is disabled and can't hold it.
  return (
    <Card title={text('title')} description={text('description')}>
      <div className="flex flex-wrap gap-2">
        {CYCLES.map((cycle) => (
          <Button
            key={cycle}
            type="button"
            size="sm"
            variant={cycle === currentCycle ? 'secondary' : 'outline'}
            disabled={cycle === currentCycle}
            aria-pressed={cycle === currentCycle}
            className="disabled:opacity-100"
            autoFocus={wasAsked && cycle !== currentCycle}
            onClick={() => {
              setTarget(cycle);
              setWasAsked(true);
            }}
          >
            {text(cycle)}
            {cycle === 'yearly' && currentCycle === 'monthly' && (
              <StateTag tone="success">{text('saveNote')}</StateTag>
            )}
          </Button>
        ))}
      </div>
    </Card>
  );
}
