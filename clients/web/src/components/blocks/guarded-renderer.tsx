// A block that can't be drawn, or whose code can't be loaded, says so in its place. The page around it works.

import type { Block } from '@corvantile/state/blocks/block-records.ts';
import type { ComponentType } from 'react';
import { ErrorBoundary, RetryLink } from '@/components/ui/ErrorBoundary.tsx';
import { getErrorMessageOr } from '@/lib/errors/api-error.ts';
import { BlockChrome } from './BlockChrome.tsx';
import { BlockNotice } from './BlockNotice.tsx';

/** The same renderer, whose failures stay in its own block. */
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
