// A block that can't be drawn, or whose code can't be loaded, says so in its place. The page around it works.

import type { Block } from '@corvantile/state/blocks/block-records.ts';
import { Component, type ComponentType, type ReactNode } from 'react';
import { getErrorMessageOr } from '@/lib/errors/api-error.ts';
import { BlockChrome } from './BlockChrome.tsx';
import { BlockNotice } from './BlockNotice.tsx';

interface GuardProps {
  block: Block;
  children: ReactNode;
}

interface GuardState {
  failure?: { reason: unknown } | undefined;
}

class Guard extends Component<GuardProps, GuardState> {
  override state: GuardState = {};

  static getDerivedStateFromError(reason: unknown): Partial<GuardState> {
    return { failure: { reason } };
  }

  override componentDidUpdate(before: GuardProps): void {
    // Another version of the block may do better.
    if (this.state.failure && before.block !== this.props.block) this.setState({ failure: undefined });
  }

  override render(): ReactNode {
    const { failure } = this.state;
    const { block, children } = this.props;
    if (!failure) return children;
    return (
      <BlockChrome block={block}>
        <BlockNotice>
          This block could not be drawn: {getErrorMessageOr(failure.reason, 'unknown error')}{' '}
          <button
            type="button"
            onClick={() => this.setState({ failure: undefined })}
            className="focus-ring rounded-sm text-primary hover:underline"
          >
            Retry
          </button>
        </BlockNotice>
      </BlockChrome>
    );
  }
}

/** The same renderer, whose failures stay in its own block. */
export function guarded<Props extends { block: Block }>(
  Renderer: ComponentType<Props>,
): ComponentType<Props> {
  return function GuardedRenderer(props: Props) {
    return (
      <Guard block={props.block}>
        <Renderer {...props} />
      </Guard>
    );
  };
}
