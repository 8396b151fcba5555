// Shows a notice in place of a block that fails to render or to load its code. The rest of the page keeps working.

import type { Block } from '@corvantile/state/blocks/block-records.ts';
import type { ComponentType } from 'react';
import { ErrorBoundary, RetryLink } from '@/components/ui/ErrorBoundary.tsx';
import { getErrorMessageOr } from '@/lib/errors/api-error.ts';
import { BlockChrome } from './BlockChrome.tsx';
import { BlockNotice } from './BlockNotice.tsx';

/** Wraps a renderer so that its failures stay within its block. */
export function guarded<Props extends { block: Block }>(
  Renderer: ComponentType<Props>,
): ComponentType<Props> {
  return function GuardedRenderer(props: Props) {
    const { block } = props;
    return (
      <ErrorBoundary
        of={block}
        fallback={(reason, retry) => (
          <BlockChrome block={block}>
            <BlockNotice>
              This block could not be drawn: {getErrorMessageOr(reason, 'unknown error')}{' '}
              <RetryLink onClick={retry}>Retry</RetryLink>
            </BlockNotice>
          </BlockChrome>
        )}
      >
        <Renderer {...props} />
      </ErrorBoundary>
    );
  };
}
