// Runs before each test file; prepares the page of those that have one (`// @vitest-environment jsdom`).
export {};

if (globalThis.document) {
  const { configure } = await import('@testing-library/react');
  // By itself it waits for one second, which a busy machine may exceed.
  configure({ asyncUtilTimeout: 10_000 });

  /** Switches and tooltips measure themselves, but the simulated page has no layout. */
  globalThis.ResizeObserver = class {
    observe() {}
    unobserve() {}
    disconnect() {}
  };
}
