// How the line of a binding shows its state and its scopes.
import type { BindingCanvasEdge } from './mesh-layout.ts';

export interface BindingLook {
  lineWidth: number;
  dashes: string | undefined;
  opacity: number;
  /** Empty without scopes. */
  label: string;
}

/**
 * Width, opacity and letter follow the granted rights, while the dash pattern shows first whether
 * the binding is still pending.
 */
export function bindingLook(
  { status = 'active', grantedScopes = [], pendingScopes = [] }: NonNullable<BindingCanvasEdge['data']>,
  selected = false,
): BindingLook {
  // A pending write scope does not count here: until it is granted, the line stays thin and faint
  // and keeps its "R".
  const mayWrite = grantedScopes.some((scope) => scope.endsWith(':write'));
  const scopes = grantedScopes.length + pendingScopes.length;
  const steadyDashes = mayWrite ? undefined : '4 4';
  return {
    lineWidth: selected ? 3 : mayWrite ? 2 : 1,
    dashes: status === 'pending' ? '5 5' : steadyDashes,
    opacity: mayWrite ? 1 : 0.6,
    label: scopes > 0 ? `${mayWrite ? 'W' : 'R'} · ${scopes}` : '',
  };
}
