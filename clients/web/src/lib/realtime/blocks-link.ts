// The blocks workspace follows operations of other people only while it is loaded. When it loads, it hands in here
// how it draws again and how it catches up; its offline queue must be loaded before the events are routed.

export interface BlocksLink {
  /** Blocks have changed: read them again. */
  redraw(): void;
  /** Fetches the operations that this window has missed. */
  catchUp(workspaceId: string): void;
}

let link: BlocksLink | undefined;

export function linkBlocks(blocks: BlocksLink): void {
  link = blocks;
}

/** Nothing until the blocks workspace has loaded. */
export function linkedBlocks(): BlocksLink | undefined {
  return link;
}
