// Limits a rendering error to its part of the screen, such as a message, a pane or a document.
import { Component, type ReactNode } from 'react';
import { useTranslations } from '@/lib/i18n/translations.tsx';

export interface ErrorBoundaryProps {
  /** What is rendered. When it changes, rendering is tried again. */
  of: unknown;
  /** Shown instead. */
  fallback: (reason: unknown, retry: () => void) => ReactNode;
  children?: ReactNode;
}

interface ErrorBoundaryState {
  failure?: { reason: unknown } | undefined;
}

export class ErrorBoundary extends Component<ErrorBoundaryProps, ErrorBoundaryState> {
  override state: ErrorBoundaryState = {};

  static getDerivedStateFromError(reason: unknown): ErrorBoundaryState {
    return { failure: { reason } };
  }

  override componentDidUpdate(before: ErrorBoundaryProps): void {
    if (this.state.failure && before.of !== this.props.of) this.#retry();
  }

  readonly #retry = () => this.setState({ failure: undefined });

  override render(): ReactNode {
    const { failure } = this.state;
    return failure ? this.props.fallback(failure.reason, this.#retry) : this.props.children;
  }
}

export interface TextBoundaryProps extends Pick<ErrorBoundaryProps, 'of'> {
  /** The plain text, shown when it can't be rendered with its formatting. */
  text: string | (() => string);
  children: ReactNode;
}

export function TextBoundary({ text, of, children }: TextBoundaryProps) {
  return (
    <ErrorBoundary
      of={of}
      fallback={(_reason, retry) => (
        <PlainText text={typeof text === 'string' ? text : text()} onRetry={retry} />
      )}
    >
      {children}
    </ErrorBoundary>
  );
}

function PlainText({ text, onRetry }: { text: string; onRetry: () => void }) {
  const t = useTranslations('common.notDrawn');
  return (
    <div className="min-w-0">
      <p className="whitespace-pre-wrap break-words">{text}</p>
      <p className="text-muted-foreground text-xs">
        {t('asMeant')} <RetryLink onClick={onRetry}>{t('retry')}</RetryLink>
      </p>
    </div>
  );
}

/** A button within a sentence. */
export function RetryLink({ onClick, children }: { onClick: () => void; children: ReactNode }) {
  return (
    <button type="button" onClick={onClick} className="focus-ring rounded-sm text-primary hover:underline">
      {children}
    </button>
  );
}
