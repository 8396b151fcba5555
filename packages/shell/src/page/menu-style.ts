// How the application menu looks: quiet, of the system's typeface, light or dark as the page is.

export const MENU_STYLE = `
:host {
  --back: #ffffff; --text: #1f2328; --faint: #59636e; --line: #d1d9e0; --over: #eef1f4; --ring: #0969da;
  all: initial;
  position: fixed; inset: 0 0 auto 0; width: 100%; height: 0; margin: 0; border: 0; padding: 0;
  overflow: visible; background: none;
  font: 13px/20px system-ui, sans-serif; color: var(--text);
}
:host([data-dark]) {
  --back: #1c2128; --text: #e6edf3; --faint: #9198a1; --line: #3d444d; --over: #2d333b; --ring: #4493f8;
}
button { all: unset; box-sizing: border-box; cursor: default; user-select: none; }

.handle {
  position: absolute; top: 0; left: 50%; transform: translateX(-50%);
  display: flex; flex-direction: column; align-items: center;
  min-width: 56px; height: 8px; overflow: hidden; border-radius: 0 0 6px 6px; color: var(--faint);
}
.handle .grip { flex: none; width: 28px; height: 3px; margin-top: 2px; border-radius: 2px; background: var(--faint); opacity: 0.45; }
.handle .word { font-size: 12px; line-height: 18px; }
.handle:hover { height: 28px; background: var(--back); color: var(--text); box-shadow: 0 0 0 1px var(--line); }

.bar {
  display: flex; height: 30px; align-items: center; padding: 0 4px;
  background: var(--back); box-shadow: 0 1px 0 var(--line);
}
.menu { position: relative; }
.title { padding: 2px 10px; border-radius: 6px; }
.title.active, .item:hover, .item.active-item { background: var(--over); }
.title:focus-visible, .item:focus-visible { outline: 2px solid var(--ring); outline-offset: -2px; }
.list {
  position: absolute; top: 27px; left: 0; min-width: 224px; padding: 4px;
  background: var(--back); border: 1px solid var(--line); border-radius: 6px;
}
.item { display: flex; width: 100%; justify-content: space-between; gap: 32px; padding: 4px 8px; border-radius: 4px; white-space: nowrap; }
.keys { color: var(--faint); }
.line { height: 1px; margin: 4px 8px; background: var(--line); }

@media (forced-colors: active) {
  .handle .grip, .line { background: CanvasText; opacity: 1; forced-color-adjust: none; }
  .handle:hover, .bar { outline: 1px solid; }
  .title.active, .item:hover, .item.active-item {
    background: Highlight; color: HighlightText; forced-color-adjust: none;
  }
  .keys { color: inherit; }
}
`;
