// Stands beside the entries of a list. When they change their order, the browser takes some of them out for a moment, and
// the caret in them goes back to the beginning of the text: this puts it where it was.

import { Component } from 'react';
import { BLOCK_FIELD, selectIn, selectionIn, type TextSelection } from './block-fields.ts';

export interface RestoreCaretProps {
  /** Names of the entries. */
  order: readonly string[];
}

interface Caret {
  field: HTMLElement;
  selection: TextSelection;
}

/** Entries that only come or go move no others. */
function isReordered(before: readonly string[], after: readonly string[]): boolean {
  if (before === after) return false;
  const places = new Map(before.map((entry, place) => [entry, place]));
  let last = -1;
  return after.some((entry) => {
    const place = places.get(entry);
    if (place === undefined) return false;
    const isBack = place < last;
    last = place;
    return isBack;
  });
}

export class RestoreCaret extends Component<RestoreCaretProps> {
  override getSnapshotBeforeUpdate({ order }: RestoreCaretProps): Caret | null {
    const field = document.activeElement;
    if (!(field instanceof HTMLElement) || !field.hasAttribute(BLOCK_FIELD)) return null;
    const selection = isReordered(order, this.props.order) ? selectionIn(field) : undefined;
    return selection ? { field, selection } : null;
  }

  override componentDidUpdate(_props: RestoreCaretProps, _state: unknown, caret: Caret | null): void {
    if (caret && document.activeElement === caret.field) selectIn(caret.field, caret.selection);
  }

  override render() {
    return null;
  }
}
