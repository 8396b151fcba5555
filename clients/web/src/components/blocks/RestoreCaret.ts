// Rendered beside the items of a list. When items change their order, the browser detaches some of them for a moment,
// which moves a caret inside to the beginning of its text. This component puts it back.

import { Component } from 'react';
import { BLOCK_FIELD, selectIn, selectionIn, type TextSelection } from './block-fields.ts';

export interface RestoreCaretProps {
  /** The ids of the items. */
  order: readonly string[];
}

interface Caret {
  field: HTMLElement;
  selection: TextSelection;
}

/** Items that are only added or removed don't detach others. */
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
