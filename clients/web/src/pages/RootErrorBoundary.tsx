// Shown when an error was caught by no other boundary. It uses neither theme, style sheet nor catalogs, since any of them
// may have failed.
import { Component, type CSSProperties, type ErrorInfo, type ReactNode } from 'react';

/**
 * Catches errors thrown while the tree below it renders and replaces that tree with a plain
 * screen. React first calls `getDerivedStateFromError`, whose state makes `render` choose the
 * screen, and then `componentDidCatch`, which logs the error. Nothing resets the state, so the way
 * out is the button that reloads the window.
 */
interface RootErrorState {
  error?: unknown;
  /**
   * A flag of its own, because code may throw any value: after `throw undefined`, `error` alone
   * would look like no failure.
   */
  failed: boolean;
}

export class RootErrorBoundary extends Component<{ children?: ReactNode }, RootErrorState> {
  override state: RootErrorState = { failed: false };

  static getDerivedStateFromError(error: unknown): RootErrorState {
    return { error, failed: true };
  }

  /**
   * Logging belongs here and not in the static method, which has to be free of side effects. The
   * component stack is also available only here.
   */
  override componentDidCatch(error: unknown, info: ErrorInfo) {
    console.error('[root-error-boundary]', error, info.componentStack);
  }

  override render() {
    return this.state.failed ? <RootErrorScreen error={this.state.error} /> : this.props.children;
  }
}

const FONT = 'system-ui, -apple-system, "Segoe UI", sans-serif';

const styles = {
  page: {
    position: 'fixed',
    inset: 0,
    display: 'grid',
    placeItems: 'center',
    padding: 16,
    background: '#191d23',
    color: '#dde2e9',
    font: `13px/20px ${FONT}`,
  },
  card: {
    boxSizing: 'border-box',
    width: '100%',
    maxWidth: 420,
    padding: 24,
    border: '1px solid #2b313a',
    borderRadius: 6,
    background: '#20252c',
    textAlign: 'center',
  },
  title: { margin: 0, fontSize: 18, lineHeight: '24px', fontWeight: 600 },
  message: { margin: '8px 0 20px', color: '#97a1b0', overflowWrap: 'anywhere' },
  button: {
    height: 32,
    padding: '0 16px',
    border: 0,
    borderRadius: 6,
    background: '#3673bb',
    color: '#fff',
    font: `500 13px ${FONT}`,
  },
} satisfies Record<string, CSSProperties>;

/**
 * Accepts any thrown value. An `Error` shows its message, and others are turned into text, so
 * `throw 'offline'` shows "offline".
 */
export function RootErrorScreen({ error }: { error: unknown }) {
  return (
    <div role="alert" style={styles.page}>
      <div style={styles.card}>
        <h1 style={styles.title}>Something went wrong</h1>
        <p style={styles.message}>{error instanceof Error ? error.message : String(error)}</p>
        <button type="button" style={styles.button} onClick={() => window.location.reload()}>
          Reload
        </button>
      </div>
    </div>
  );
}
