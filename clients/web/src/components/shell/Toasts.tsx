// The toast area at the window's top right. Screens raise a toast with `toast` of "sonner".
import type { CSSProperties } from 'react';
import { Toaster, type ToasterProps } from 'sonner';
import { useTranslations } from '@/lib/i18n/translations.tsx';

/** Tints toasts with the colour of their state. */
function kind(name: string, colour: string): Record<string, string> {
  return {
    [`--${name}-bg`]: `color-mix(in srgb, var(${colour}) 10%, var(--popover))`,
    [`--${name}-border`]: `color-mix(in srgb, var(${colour}) 35%, var(--popover))`,
    [`--${name}-text`]: 'var(--foreground)',
  };
}

const style = {
  fontFamily: 'inherit',
  '--width': '320px',
  '--border-radius': '6px',
  '--normal-bg': 'var(--popover)',
  '--normal-border': 'var(--border)',
  '--normal-text': 'var(--foreground)',
  '--toast-close-button-start': 'auto',
  '--toast-close-button-end': '8px',
  '--toast-close-button-transform': 'none',
  ...kind('success', '--success'),
  ...kind('error', '--destructive'),
  ...kind('warning', '--warning'),
  ...kind('info', '--info'),
} as CSSProperties;

const toastOptions: ToasterProps['toastOptions'] = {
  style: { padding: '8px 36px 8px 12px' },
  classNames: {
    success: '[&_[data-icon]]:text-success',
    error: '[&_[data-icon]]:text-destructive',
    warning: '[&_[data-icon]]:text-warning',
    info: '[&_[data-icon]]:text-info',
    description: 'text-muted-foreground!',
    actionButton: 'border! border-boundary! bg-transparent! text-foreground! hover:bg-accent!',
    closeButton:
      'top-2! rounded-sm! border-0! bg-transparent! text-muted-foreground! hover:bg-accent! hover:text-foreground!',
  },
};

/** Below the header of a page, so that toasts don't cover its buttons. A narrow window has fewer of them. */
const offset = { top: 104, right: 12 };
const mobileOffset = 56;

export function Toasts() {
  const t = useTranslations('common');
  return (
    <Toaster
      containerAriaLabel={t('regions.notifications')}
      position="top-right"
      richColors
      closeButton
      offset={offset}
      mobileOffset={mobileOffset}
      gap={8}
      style={style}
      toastOptions={{ ...toastOptions, closeButtonAriaLabel: t('close') }}
    />
  );
}
