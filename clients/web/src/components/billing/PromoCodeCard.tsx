// A promotion code: looked up first, then redeemed for time on a plan.
import type { RedeemPromoCodeResponse, ValidatePromoCodeResponse } from '@corvantile/schema/promocode';
import { CircleX, Gift } from 'lucide-react';
import { type FormEvent, useId, useState } from 'react';
import { toast } from 'sonner';
import { Button } from '@/components/ui/Button.tsx';
import { CapitalsInput } from '@/components/ui/CapitalsInput.tsx';
import { Card } from '@/components/ui/Card.tsx';
import { Notice } from '@/components/ui/Notice.tsx';
import { useSave } from '@/components/ui/use-save.ts';
import { redeemPromoCode, validatePromoCode } from '@/lib/account/promocode-client.ts';
import { type Translator, useTranslations } from '@/lib/i18n/translations.tsx';

export interface PromoCodeCardProps {
  orgSlug: string;
  onRedeemSuccess: () => void;
  t: Translator;
}

export function PromoCodeCard({ orgSlug, onRedeemSuccess, t }: PromoCodeCardProps) {
  // The input below looks its texts up by bare keys such as 'success' or 'errors.…', so it needs
  // this translator bound to the group; the card's own t takes full keys.
  const tCode = useTranslations('settings.billingPage.promoCode');
  return (
    <Card
      title={t('settings.billingPage.promoCode.title')}
      description={t('settings.billingPage.promoCode.description')}
    >
      <PromoCodeInput orgSlug={orgSlug} onRedeemSuccess={onRedeemSuccess} t={tCode} />
    </Card>
  );
}

export interface PromoCodeInputProps {
  orgSlug: string;
  onRedeemSuccess: (reply: RedeemPromoCodeResponse) => void;
  /**
   * Called for a code that the service accepts, not for a refused one.
   */
  onValidate?: (reply: ValidatePromoCodeResponse) => void;
  disabled?: boolean;
  /** Translates within the promotion code's own group of texts. */
  t: Translator;
}

export function PromoCodeInput({
  orgSlug,
  onRedeemSuccess,
  onValidate,
  disabled = false,
  t,
}: PromoCodeInputProps) {
  const errorId = useId();
  const [code, setCode] = useState('');
  const { saving, failure, setFailure, save } = useSave();
  // Decides what the next submit does: empty means look up, filled means redeem. It must belong to
  // the code in the field, so each edit clears it.
  const [validated, setValidated] = useState<ValidatePromoCodeResponse>();
  // Trimming serves this test alone. The code is sent as it stands in the field, a leading space
  // included.
  const isBlank = code.trim() === '';
  /** The catalog's text for the service's message code, where it has one. */
  const refusal = (messageCode: string, otherwise: string) =>
    t(messageCode && t.has(`errors.${messageCode}`) ? `errors.${messageCode}` : otherwise);

  // The request runs first, and the state changes wait in the returned function. That lets submit
  // drop a reply that is no longer wanted before it touches the form.
  const validate = async () => {
    const reply = await validatePromoCode(orgSlug, code);
    return () => {
      // A refusal arrives as an ordinary reply, not as an exception, so it is turned into a
      // message here. A message code without a text of its own ends up as 'invalid'.
      if (!reply.valid) return setFailure(refusal(reply.messageCode, 'invalid'));
      setValidated(reply);
      onValidate?.(reply);
    };
  };
  const redeem = async () => {
    const reply = await redeemPromoCode(orgSlug, code);
    return () => {
      if (!reply.success) return setFailure(refusal(reply.messageCode, 'redeemError'));
      // Both are reset together: the empty field blocks another submit, and without a validated
      // reply the button goes back to looking codes up.
      setCode('');
      setValidated(undefined);
      toast.success(t('success'));
      onRedeemSuccess(reply);
    };
  };

  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (disabled || isBlank) return;
    void save(
      async (turn) => {
        // The choice rests on the state at the moment of submitting. The field is read-only while
        // saving, so the code can't change under a running request.
        const apply = await (validated ? redeem() : validate());
        if (turn.wanted()) apply();
      },
      (error, turn) => {
        console.error('Failed to use a promotion code:', error);
        // The failure is logged in either case, but a text is returned only while the turn is
        // still wanted. It names the step that failed, redeeming or looking up.
        return turn.wanted() ? t(validated ? 'redeemError' : 'validateError') : undefined;
      },
    );
  };

  return (
    <form noValidate onSubmit={submit}>
      <div className="flex gap-2">
        <div className="relative min-w-0 flex-1">
          <Gift className="pointer-events-none absolute top-2.5 left-3 size-4 text-muted-foreground" />
          <CapitalsInput
            aria-label={t('title')}
            aria-invalid={failure ? true : undefined}
            aria-describedby={failure ? errorId : undefined}
            placeholder={t('placeholder')}
            autoComplete="off"
            spellCheck={false}
            className="pl-9"
            value={code}
            // Reading only, so that the field keeps the focus.
            readOnly={saving}
            disabled={disabled}
            onValueChange={(typed) => {
              // Typing after a successful lookup takes the confirmation away, so an altered code
              // has to be looked up again before it can be redeemed.
              setCode(typed);
              setFailure(undefined);
              setValidated(undefined);
            }}
          />
        </div>
        <Button
          type="submit"
          variant={validated ? 'default' : 'secondary'}
          loading={saving}
          disabled={disabled || isBlank}
        >
          {validated ? t(saving ? 'redeeming' : 'redeem') : t(saving ? 'validating' : 'validate')}
        </Button>
      </div>
      {failure && (
        <p ref={reveal} id={errorId} role="alert" className="mt-2 flex items-center gap-1.5 text-destructive">
          <CircleX className="size-4 shrink-0" />
          {failure}
        </p>
      )}
      {validated && !failure && (
        <Notice tone="success" className="mt-3">
          <p className="font-medium">{t('valid')}</p>
          <p>
            {t('plan')}: {validated.planDisplayName} · {t('duration')}: {validated.durationMonths}{' '}
            {t('months')}
          </p>
          <p ref={reveal}>{t('confirmRedeem')}</p>
        </Notice>
      )}
    </form>
  );
}

/** The card is the last of its page: a message under the field would be out of sight. */
function reveal(line: HTMLElement | null): void {
  // React calls this ref with the element when the line appears and with null when it goes. As a
  // module-level function it keeps its identity, so rendering again doesn't scroll again. The
  // second optional call covers environments without scrollIntoView, such as jsdom.
  line?.scrollIntoView?.({ block: 'center' });
}
